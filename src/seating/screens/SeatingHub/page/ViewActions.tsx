import { PanelRight, SlidersHorizontal, SquarePen } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useVersions } from './use-versions.ts';

/** The buttons before 生成座位 and 保存并应用. In a saved version these two are missing, and editing is the next thing to do. */
export function ViewActions() {
  const { draft } = useSeatingWorkbench();
  const { show } = useSeatingView();
  const { editShownVersion } = useVersions();
  return (
    <>
      <Button variant="ghost" onClick={() => show({ isRulesDialogOpen: true })}>
        <SlidersHorizontal aria-hidden />
        规则与策略
      </Button>
      {draft.viewingSaved && (
        <Button disabled={draft.save.kind === 'saving'} onClick={editShownVersion}>
          <SquarePen aria-hidden />
          基于此版本编辑
        </Button>
      )}
    </>
  );
}

export const SIDE_PANEL_ID = 'seating-controls';

/** Shows and hides the column beside the chart. */
export function SidePanelButton() {
  const { isSidePanelShown, show } = useSeatingView();
  return (
    <IconButton
      label={isSidePanelShown ? '隐藏快照' : '显示快照'}
      aria-expanded={isSidePanelShown}
      aria-controls={SIDE_PANEL_ID}
      onClick={() => show({ isSidePanelShown: !isSidePanelShown })}
    >
      <PanelRight aria-hidden />
    </IconButton>
  );
}
