/*
 * Shows the proposals of a run as a list of toggle buttons, one of them pressed. The list and the
 * index of the chosen one come from the shared draft, and a click hands the clicked index back
 * through chooseCandidate, so no choice is kept here. Each row works out its own comparison
 * figures from its result. The order is that of the draft's array: nothing is sorted here.
 */
import { classNames } from '#core/kit/class-names.ts';
import type { SeatingResult } from '../../../model/solver-records.ts';
import { useGeneration } from '../page/use-generation.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useComparison } from './use-comparison.ts';

/** The proposals of the last run, the best first; nothing for a single one. */
export function CandidateList() {
  const { candidates, candidateIndex } = useSeatingWorkbench().draft;
  const { chooseCandidate } = useGeneration();
  // Stands below the hook calls because React needs the same hooks in the same order on every
  // render, also when nothing is shown.
  if (candidates.length < 2) return null;
  return (
    <section aria-label="候选座位方案" className="border-line border-t px-4 py-3 first:border-t-0">
      <h3 className="flex items-baseline justify-between font-semibold text-body text-ink">
        候选方案
        <span className="font-normal text-ink-3 text-note">{candidates.length} 个</span>
      </h3>
      <p className="text-note">已按综合评分排序，可先比较再保存。</p>
      <div className="-mx-2 mt-1 flex flex-col">
        {candidates.map((result, index) => (
          <Candidate
            // biome-ignore lint/suspicious/noArrayIndexKey: proposals come and go together
            key={index}
            number={index + 1}
            result={result}
            isChosen={index === candidateIndex}
            onChoose={() => chooseCandidate(index)}
          />
        ))}
      </div>
    </section>
  );
}

/**
 * Needs an entry for every status other than 'feasible', since the row looks up the text by status
 * once 'feasible' is ruled out.
 */
const FAILURES = { infeasible: '硬约束冲突', 'budget-exhausted': '计算预算用尽 · 尚未判定' };

function Candidate({
  number,
  result,
  isChosen,
  onChoose,
}: {
  number: number;
  result: SeatingResult;
  isChosen: boolean;
  onChoose: () => void;
}) {
  const { status, score = 0 } = result;
  const { softSatisfied, softTotal, movedStudents, changedDeskMates, fairnessScore } = useComparison(result);
  // A null figure turns into false and is filtered out before joining. A zero stays, because the
  // test is on null: 0 moved students give "换座 0 人", while null drops that part and its separator.
  const figures = [
    `软规则 ${softSatisfied}/${softTotal}`,
    movedStudents !== null && `换座 ${movedStudents} 人`,
    changedDeskMates !== null && `同桌变化 ${changedDeskMates} 人`,
    fairnessScore !== null && `历史公平 ${fairnessScore} 分`,
  ];
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className={classNames(
        'rounded-control px-2 py-1.5 text-left text-small transition-colors focus-visible:-outline-offset-2',
        isChosen ? 'bg-primary-soft' : 'hover:bg-sunken',
      )}
    >
      <span className="flex justify-between gap-3">
        <span className={classNames('text-ink', isChosen && 'font-semibold')}>方案 {number}</span>
        {status === 'feasible' ? `${score} 分 · 硬约束可行` : FAILURES[status]}
      </span>
      {status === 'feasible' && <span className="block text-note">{figures.filter(Boolean).join(' · ')}</span>}
    </button>
  );
}
