/*
 * Shows the seating settings in a dialog, from which the teacher can either just close or start a
 * new generation. Open or closed is kept in the seating view, the rest in the workbench draft.
 * While a saved version is being viewed, generating is switched off and the button says to start
 * editing from that version first.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { isBusy } from '../../../model/seating-draft.ts';
import { SeatingSidePanel } from '../panel/SeatingSidePanel.tsx';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useGeneration } from './use-generation.ts';

/** Rules and room. Nobody changes seats before 生成座位预览. */
export function RulesDialog() {
  const { draft } = useSeatingWorkbench();
  const { isRulesDialogOpen, show } = useSeatingView();
  const { generate } = useGeneration();
  const close = () => show({ isRulesDialogOpen: false });
  return (
    <Dialog
      open={isRulesDialogOpen}
      onClose={close}
      width="xl"
      title="排座规则与布局"
      description="调整策略、权重和座位约束；关闭窗口不会重排座位，生成后可继续在座位图上手动微调。"
      footer={
        <>
          <Button variant="secondary" onClick={close}>
            完成
          </Button>
          <Button
            loading={isBusy(draft)}
            loadingText="正在生成…"
            disabled={draft.viewingSaved}
            onClick={() => {
              // Closes before generating and doesn't wait for the result, so the page is in view
              // while the candidates are computed.
              close();
              void generate();
            }}
          >
            {draft.viewingSaved ? '先基于此版本编辑' : '生成座位预览'}
          </Button>
        </>
      }
    >
      <SeatingSidePanel view="settings" />
    </Dialog>
  );
}
