/*
 * Confirms the start of a new term. It holds no state: `isTermChanging` from the shared
 * appointments marks the dialog busy and the button loading. The button only calls `startNewTerm`;
 * closing from here happens through `onClose` alone.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

export function TermDialog({ open }: CadreDialogProps<'term'>) {
  const { close, appointments } = useCadreWorkspace();
  const { isTermChanging, startNewTerm } = appointments;
  return (
    <Dialog
      open={open}
      width="sm"
      busy={isTermChanging}
      onClose={() => close('term')}
      title="开始新一届班干部任命？"
      description="系统会先保存当前届次快照，再解除当前干部任命。学生档案不会删除，只会结束本届班级职务关系。"
      cancellable
      footer={
        <Button loading={isTermChanging} loadingText="处理中…" onClick={startNewTerm}>
          确认换届
        </Button>
      }
    />
  );
}
