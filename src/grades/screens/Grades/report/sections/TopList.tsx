/*
 * Ranks the highest raw scores of the analysed exam, or shows a short notice when no row passes as
 * scored. The analysis is handed on whole to each name button, while the ranking itself is worked
 * out here and only when the scores change.
 */
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { isScored } from '../../../../model/statistics/score-rows.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import type { Analysis } from '../use-analysis.ts';
import { StudentButton } from './StudentButton.tsx';

const LONGEST = 10;
/** Gold, silver, bronze. */
const MEDALS = [
  'border-warn bg-warn-soft text-warn',
  'border-field bg-sunken text-ink-2',
  'border-bad/45 bg-bad-soft text-bad',
];

export function TopList({ analysis }: { analysis: Analysis }) {
  const { scores } = analysis;
  // filter makes a new array, so the sort in place leaves the shared scores in their order. Equal
  // scores keep their incoming order and still get successive places: 95, 95, 90 are numbered 1,
  // 2, 3.
  const best = useMemo(
    () =>
      scores
        .filter(isScored)
        .sort((a, b) => b.rawScore - a.rawScore)
        .slice(0, LONGEST),
    [scores],
  );
  if (best.length === 0) return <NothingToShow>暂无正常成绩。</NothingToShow>;
  return (
    <ol className="border-line border-t py-1.5">
      {best.map((row, index) => (
        <li key={row.id} className="flex min-h-8 items-center gap-3 px-5 max-md:px-4">
          <span
            className={classNames(
              'grid size-5 shrink-0 place-items-center rounded-stamp text-badge',
              MEDALS[index] ? `border font-semibold ${MEDALS[index]}` : 'text-ink-3',
            )}
          >
            {index + 1}
          </span>
          <StudentButton analysis={analysis} student={row} />
          <span className="min-w-0 flex-1 truncate text-ink-3 text-note">{row.className}</span>
          <span className="font-semibold text-ink">{row.rawScore}</span>
        </li>
      ))}
    </ol>
  );
}
