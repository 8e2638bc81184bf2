/*
 * Explains a shown result that is not feasible and offers to repair it. The first conflict gives
 * the main reason, the explanations add further ones, and all of them pass through
 * `useReadableTexts` before they are shown. In public only the bold headline remains of the
 * explanation.
 */
import { TriangleAlert } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { isBusy } from '../../../model/seating-draft.ts';
import { baselineAssignments } from '../../../model/shown-plan.ts';
import { useSeatMoves } from '../editing/use-seat-moves.ts';
import { useReadableTexts } from '../page/use-readable-texts.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const MOST_REASONS = 7;

/** Why there is no plan, and what can be tried. */
export function PlanConflict({ isPublic }: { isPublic: boolean }) {
  const { draft } = useSeatingWorkbench();
  const { result } = useShownPlan();
  const { repairConflicts } = useSeatMoves();
  const readable = useReadableTexts();
  if (!result || result.status === 'feasible') return null;
  // Here the computation ran out before an answer was found, so no conflict is claimed and no
  // repair is offered.
  const isUndecided = result.status === 'budget-exhausted';
  const reason = result.conflicts?.[0]?.reason;
  // Skips the first explanation and keeps the rest for the list.
  const [, ...explanations] = result.explanations;
  // The main reason is taken out before the list is cut, so it uses up none of the places. Of nine
  // explanations the first is skipped, and if one of the other eight repeats the reason, the
  // remaining seven all fit.
  const others = explanations.filter((text) => text !== reason).slice(0, MOST_REASONS);
  // The repair button needs a plan to start from, so it is disabled while there are no baseline
  // assignments, and it is not drawn at all for a saved plan.
  return (
    <div
      role="alert"
      className="mx-5 mb-2 rounded-control border border-warn/45 bg-warn-soft px-4 py-3 text-small max-md:mx-4 print:hidden"
    >
      <p className="flex items-start gap-1.5">
        <TriangleAlert aria-hidden className="mt-0.5 text-warn" />
        <span>
          <strong className="text-ink">{isUndecided ? '计算预算用尽，尚未判定。' : '硬约束冲突，暂不保存。'}</strong>
          {!isPublic && (reason ? readable(reason) : '请检查容量、不可用座位和固定座位。')}
        </span>
      </p>
      {!isPublic && others.length > 0 && (
        <ul className="mt-1 pl-5.5">
          {others.map((text) => (
            <li key={text}>{readable(text)}</li>
          ))}
        </ul>
      )}
      {!isUndecided && !draft.viewingSaved && (
        <div className="mt-2 flex flex-wrap items-center gap-x-3 gap-y-1 pl-5.5">
          <Button
            variant="secondary"
            size="sm"
            disabled={isBusy(draft) || baselineAssignments(draft).length === 0}
            onClick={repairConflicts}
          >
            尝试最少移动冲突修复
          </Button>
          <span className="text-note">
            先尝试移动冲突学生，仍无解时逐步扩大范围；每次只生成草稿，确认保存后才应用。
          </span>
        </div>
      )}
    </div>
  );
}
