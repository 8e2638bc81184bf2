/*
 * Stacks the panels for naming, snapshots, seat history, rule templates and rotation plans, and
 * reports on the plan in use. The name typed here goes into the shared draft through useVersions
 * and is not saved by this column. Below the timeline, CurrentPlan follows the loading state of
 * the saved plan and switches the chart between draft and saved view with showSaved. Templates and
 * rotation plans start closed.
 */
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { SEAT_SNAPSHOT_LIMIT } from '../../../model/seat-snapshots.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { RotationPlansPanel } from '../history/RotationPlansPanel.tsx';
import { SnapshotTimeline } from '../history/SnapshotTimeline.tsx';
import { StudentSeatHistoryPanel } from '../history/StudentSeatHistoryPanel.tsx';
import { useVersions } from '../page/use-versions.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { SeatRuleTemplatesPanel } from './SeatRuleTemplatesPanel.tsx';

/** What was saved and what will be: the parts of the column beside the chart. */
export function SavedVersions() {
  // Whoever may not apply a plan gets no field for its name, while the panels below do not depend
  // on this right.
  const { mayApply, draft } = useSeatingWorkbench();
  const { planName, snapshots } = draft;
  const { setPlanName } = useVersions();
  return (
    <>
      {mayApply && (
        <CollapsiblePanel
          title="本次保存名称"
          ariaLabel="本次保存名称"
          description="名称可选。点击座位图上方“保存并应用”，同时更新当前座位表并保留历史。"
        >
          <TextInput
            aria-label="快照名称（可选）"
            placeholder="快照名称（可选）"
            value={planName}
            onChange={({ target }) => setPlanName(target.value)}
          />
        </CollapsiblePanel>
      )}
      <CollapsiblePanel
        title="座位快照"
        ariaLabel="座位快照"
        description={`历史快照 ${snapshots.length}/${SEAT_SNAPSHOT_LIMIT} 份；当前使用的座位表单独保存在班级中，不计入这里的历史数量。`}
      >
        <SnapshotTimeline />
        <CurrentPlan />
      </CollapsiblePanel>
      <StudentSeatHistoryPanel />
      <CollapsiblePanel
        title="座位规则模板"
        ariaLabel="座位规则模板"
        description="保存常用排座规则，复用到其他班级。"
        defaultOpen={false}
      >
        <SeatRuleTemplatesPanel />
      </CollapsiblePanel>
      <CollapsiblePanel
        title="未来轮换计划"
        ariaLabel="未来轮换计划"
        description="逐轮预览座位、同桌变化和历史公平评分；按计划顺序确认应用。"
        defaultOpen={false}
      >
        <RotationPlansPanel />
      </CollapsiblePanel>
    </>
  );
}

/** The plan in use, and the way to it and back. */
function CurrentPlan() {
  // Two separate facts decide what is offered: viewingSaved tells whether the chart shows
  // something saved instead of the draft, and selectedSnapshotId tells whether that is a snapshot
  // from the history. Saved view without a snapshot means the plan in use.
  const { currentPlan, savedPlanName, viewingSaved, selectedSnapshotId } = useSeatingWorkbench().draft;
  const { showSaved, reloadCurrentPlan } = useVersions();
  // A failed read replaces the whole block by the error and a button to read again. Returning here
  // also narrows the type, so that below only the other states remain.
  if (currentPlan.kind === 'error') {
    const { tone, title, description } = describeServiceError(currentPlan, '暂时无法读取当前座位方案。');
    return (
      <StatusPanel
        compact
        tone={tone}
        title={title}
        description={description}
        className="mt-3"
        action={
          <Button variant="secondary" size="sm" onClick={() => void reloadCurrentPlan()}>
            重新读取当前方案
          </Button>
        }
      />
    );
  }
  // A successful read may still find no plan for the class. Then record is null although the state
  // is 'ready', and the sentence about no saved plan appears in place of the version number.
  const record = currentPlan.kind === 'ready' && currentPlan.record.plan ? currentPlan.record : null;
  // The button to the plan in use shows when it would change the view: from the draft, or from a
  // snapshot. With viewingSaved true and no snapshot selected that plan is on the chart already,
  // so only the way back to the draft is left.
  return (
    <div className="mt-3 border-line-strong border-t border-dashed pt-3 text-small">
      {currentPlan.kind === 'loading' && <p role="status">正在读取当前方案…</p>}
      {currentPlan.kind === 'ready' && (
        <div className="flex items-center justify-between gap-3">
          <p className="min-w-0">
            {record
              ? `${savedPlanName ? `${savedPlanName} · ` : ''}当前使用的座位表 v${record.version}`
              : '当前班级尚未保存使用中的座位表。'}
          </p>
          {record && (!viewingSaved || selectedSnapshotId) && (
            <Button variant="secondary" size="sm" onClick={() => showSaved(true)}>
              查看当前使用
            </Button>
          )}
        </div>
      )}
      {viewingSaved && (
        <div role="status" className="mt-2 flex items-center justify-between gap-3">
          <p className="min-w-0 text-ink-3">
            {selectedSnapshotId ? '正在查看历史版本（只读）' : '正在查看当前使用的座位表（已保存）'}
          </p>
          <Button variant="secondary" size="sm" onClick={() => showSaved(false)}>
            返回草稿
          </Button>
        </div>
      )}
    </div>
  );
}
