/*
 * Lists the rotation plans of the class with a form for new ones, and lets each round be moved to
 * another date, previewed and saved. The panel sums up all open rounds in one status line,
 * PlanRounds puts one plan in order and finds its next round, and Round draws a single row. Plans
 * and the running preview come from the shared workbench draft, while changes go out through
 * useRotation. A round counts as open as long as it has no completedSnapshotId. A save is on offer
 * only for the round being previewed, so preview comes before save.
 */
import { Trash2 } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useToday } from '#core/time/use-today.ts';
import type { RotationPlan } from '#shell/preferences/model/seating-rules.ts';
import {
  formatRoundDate,
  type RotationRound,
  rotationRoundStatusLabel,
  roundsInOrder,
} from '../../../model/rotation-plans.ts';
import { isBusy } from '../../../model/seating-draft.ts';
import { RotationAnalysis } from '../panel/RotationAnalysis.tsx';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { NewRotationPlan } from './NewRotationPlan.tsx';
import { useRotation } from './use-rotation.ts';

/** Series of new seats, planned ahead round by round. */
export function RotationPlansPanel() {
  const { rotationPlans } = useSeatingWorkbench().draft;
  const today = useToday();
  // Rounds of all plans together, since the status line speaks for the class and not for one plan.
  const open = rotationPlans.flatMap(({ rounds }) => rounds).filter(({ completedSnapshotId }) => !completedSnapshotId);
  // Sorted and compared as text, which gives calendar order only while dates are written year
  // first and padded with zeros.
  const dates = open.map(({ scheduledFor }) => scheduledFor).sort();
  // Today counts as due. With open rounds on the 3rd, 10th and 17th and today the 10th, dueCount
  // is 2 and next is the 17th.
  const dueCount = dates.filter((date) => date <= today).length;
  // The first match is the nearest one because dates is sorted. It is shown only when nothing is
  // due.
  const next = dates.find((date) => date > today);
  return (
    <section aria-label="未来轮换计划" className="flex flex-col gap-3 text-small">
      <p className="text-ink-3 text-note">
        创建计划不会更改当前座位表。计划只是待执行草稿，不计入座位公平历史，也不会扣减临时锁次数。保存某一轮会立即应用并保存该轮座位；只有成功保存后才进入历史。
      </p>
      {(dueCount > 0 || next) && (
        <p role="status" className={classNames(dueCount > 0 && 'text-warn')}>
          {dueCount > 0
            ? `${dueCount} 轮到期或已过计划日期，等待教师预览并应用。`
            : `下一轮计划：${formatRoundDate(next ?? '')}。`}
        </p>
      )}
      <NewRotationPlan today={today} />
      {rotationPlans.length === 0 ? (
        <p className="text-ink-3">还没有轮换计划。创建计划后，可以逐轮预览并选择何时应用。</p>
      ) : (
        [...rotationPlans]
          .sort((a, b) => b.createdAt.localeCompare(a.createdAt))
          .map((plan) => <PlanRounds key={plan.id} plan={plan} today={today} />)
      )}
    </section>
  );
}

function PlanRounds({ plan, today }: { plan: RotationPlan; today: string }) {
  const { draft } = useSeatingWorkbench();
  const { deletePlan } = useRotation();
  // Numbers and date limits below are taken from the position in this list, so they hold only for
  // the sorted rounds, not for the order in which the plan stores them.
  const rounds = roundsInOrder(plan);
  const open = rounds.filter(({ completedSnapshotId }) => !completedSnapshotId);
  // The first open round from today on, or else the earliest overdue one. With open rounds on the
  // 3rd and 17th and today the 10th it is the 17th; on the 20th it is the 3rd. When every round is
  // completed it is undefined and matches no row. The comparison with round further down works by
  // identity, as filter hands on the same objects.
  const next = open.find(({ scheduledFor }) => scheduledFor >= today) ?? open[0];
  return (
    <div className="border-line border-t pt-3">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h4 className="font-semibold text-body text-ink">{plan.name}</h4>
          <p className="text-ink-3 text-note">
            {rounds.length} 轮 · 创建于 {formatRoundDate(plan.createdAt.slice(0, 10))}
          </p>
        </div>
        <IconButton
          once
          size="icon-sm"
          label={`删除轮换计划：${plan.name}`}
          data-tooltip="删除计划"
          disabled={isBusy(draft)}
          onClick={() => deletePlan(plan.id)}
        >
          <Trash2 />
        </IconButton>
      </div>
      {rounds.length === 0 ? (
        <p className="text-ink-3">计划还没有轮次。</p>
      ) : (
        <ol className="-mx-2 mt-1">
          {rounds.map((round, index) => (
            <Round
              key={round.id}
              planId={plan.id}
              round={round}
              number={index + 1}
              status={rotationRoundStatusLabel(
                round.scheduledFor,
                today,
                round === next,
                Boolean(round.completedSnapshotId),
              )}
              isLate={round.scheduledFor < today}
              earliest={rounds[index - 1]?.scheduledFor}
              latest={rounds[index + 1]?.scheduledFor}
            />
          ))}
        </ol>
      )}
    </div>
  );
}

interface RoundProps {
  planId: string;
  round: RotationRound;
  number: number;
  status: string;
  /**
   * True as well for a completed round whose date has passed, so the badge asks for isCompleted
   * before this.
   */
  isLate: boolean;
  /** It may not pass its neighbours. */
  earliest?: string;
  /**
   * Missing for the last round, just as earliest is for the first, which leaves that side without
   * a limit.
   */
  latest?: string;
}

function Round({ planId, round, number, status, isLate, earliest, latest }: RoundProps) {
  const { draft, mayApply } = useSeatingWorkbench();
  // Each row calls the hook for itself, yet all of them read the same draft, so canSaveRound has
  // the same value in every row.
  const { canSaveRound, previewRound, rescheduleRound, saveRound } = useRotation();
  const { id, scheduledFor, seed, searchBudget, completedSnapshotId } = round;
  // The draft holds one preview at a time. With none, the left side is undefined and no row is
  // marked.
  const isShown = draft.rotationPreview?.roundId === id;
  const isCompleted = Boolean(completedSnapshotId);
  const busy = isBusy(draft);
  const whichOne = `第 ${number} 轮，${formatRoundDate(scheduledFor)}`;
  // Goes from the strongest reason down: a completed round can't be saved again even while it is
  // previewed. The text reaches the tooltip only when canSave is false.
  const whyNot = isCompleted ? '本轮已成功应用' : isShown ? '请先完成前面的轮次' : '先预览本轮';
  // canSaveRound speaks of whichever round is previewed. Without isShown the save button of every
  // row would switch on together.
  const canSave = isShown && canSaveRound;
  return (
    <li
      aria-current={isShown ? 'step' : undefined}
      className={classNames('flex flex-col gap-1.5 rounded-control px-2 py-2.5', isShown && 'bg-primary-soft')}
    >
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1.5">
        <span className="w-4 shrink-0 text-ink-3">{number}</span>
        <DateInput
          value={scheduledFor}
          onChange={(date) => rescheduleRound(planId, id, date)}
          min={earliest}
          max={latest}
          disabled={busy || isCompleted}
          aria-label={`调整第 ${number} 轮计划日期`}
          className="max-w-36"
        />
        <StatusBadge tone={isCompleted ? 'success' : isLate ? 'warning' : 'info'}>{status}</StatusBadge>
      </div>
      <p className="pl-6 text-ink-3 text-note">
        {isShown && <strong className="block text-primary">当前预览</strong>}
        求解预算 {searchBudget.toLocaleString('zh-CN')} · 随机种子 {seed}
      </p>
      <div className="flex gap-2 pl-6">
        <Button
          variant="secondary"
          size="sm"
          aria-label={`预览${whichOne}`}
          disabled={busy}
          onClick={() => void previewRound(planId, id)}
        >
          {isShown ? '重新预览' : '预览'}
        </Button>
        {/* A button that is switched off shows no tooltip of its own. */}
        {mayApply && (
          <span data-tooltip={canSave ? undefined : whyNot}>
            <Button
              variant="secondary"
              size="sm"
              aria-label={`保存并应用${whichOne}`}
              disabled={!canSave}
              onClick={() => void saveRound(id)}
            >
              {isCompleted ? '已应用' : '保存并应用'}
            </Button>
          </span>
        )}
      </div>
      {isShown && <RotationAnalysis className="pl-6" />}
    </li>
  );
}
