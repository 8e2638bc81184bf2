/*
 * Shows the organisation chart in a large dialog and connects the canvas to the shared workspace.
 * Selection and layout come from the workspace, while actions, moves and export come from
 * `useChartActions`. Only the full-screen flag is local. Edit errors appear under the chart unless
 * the `node` dialog is open.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { CadreChartCanvas } from '../chart/CadreChartCanvas.tsx';
import { useChartActions } from '../chart/use-chart-actions.ts';
import { EditError } from '../EditError.tsx';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

/** The chart with room to work on it. */
export function CadreNodeEditorDialog({ open: isOpen, about }: CadreDialogProps<'editor'>) {
  const { desk, chart, layout, dialogs, isBusy, selectedNodeId, selectNode, selectRole, open, close } =
    useCadreWorkspace();
  const { act, moveRole, exportChart } = useChartActions();
  // `about` supplies only the starting value; later toggles stay in this component.
  const [isFullScreen, setFullScreen] = useState(about.isFullScreen);
  const toggleFullScreen = () => setFullScreen(!isFullScreen);

  function finish() {
    // When flushing returns a falsy value, both dialogs stay open. Otherwise `node` is closed
    // along with the editor, so it doesn't remain without the chart it belongs to.
    if (!desk.flush()) return;
    close('node');
    close('editor');
  }

  return (
    <Dialog
      open={isOpen}
      width={isFullScreen ? 'full' : 'xxl'}
      // Escape leaves the full screen first.
      onClose={isFullScreen ? toggleFullScreen : finish}
      title="编辑组织架构"
      description="右键打开全部工具，双击部门改名，滚轮缩放，拖动架构图。修改后保存到当前浏览器的当前班级。"
      footer={<Button onClick={finish}>完成</Button>}
    >
      <div className={isFullScreen ? 'h-full' : 'overflow-clip rounded-control border border-line'}>
        <CadreChartCanvas
          store={chart.store}
          layout={layout}
          selectedNodeId={selectedNodeId}
          busy={isBusy}
          fullScreen={isFullScreen}
          onSelectNode={selectNode}
          onSelectRole={(role) => {
            // The position is selected before its appointment dialog opens, and the editor is not
            // closed, so the chart is still there afterwards.
            selectRole(role);
            open('appointment', { role });
          }}
          onAction={act}
          onMoveRole={moveRole}
          onExport={exportChart}
          onFullScreen={toggleFullScreen}
        />
      </div>
      {dialogs.node?.isOpen ? null : <EditError />}
    </Dialog>
  );
}
