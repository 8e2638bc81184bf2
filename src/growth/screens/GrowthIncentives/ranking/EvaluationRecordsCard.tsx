/*
 * Lists the students evaluated most recently, one line each with the time of their last record. It
 * works from the balances, so a student appears once however many records there are.
 */
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { GrowthBalance } from '../../../contract/growth-ledger.ts';
import { formatRecordTime } from '../../../model/ranking.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/**
 * Limits the lines but not the count in the heading: with 9 evaluated students the badge says 9
 * and 6 are listed.
 */
const MOST_SHOWN = 6;

/**
 * Compares the times as text, which matches their order only while they share one sortable format.
 * A missing time counts as the empty string and goes last.
 */
const newestFirst = ({ lastOccurredAt: a }: GrowthBalance, { lastOccurredAt: b }: GrowthBalance) =>
  a === b ? 0 : (a ?? '') < (b ?? '') ? 1 : -1;

/** Who was evaluated last. */
export function EvaluationRecordsCard({ page }: { page: GrowthPage }) {
  // The filter makes a new array, so sorting it leaves the order of page.balances untouched.
  const evaluated = page.balances.filter(({ lastOccurredAt }) => lastOccurredAt).sort(newestFirst);
  const isUsable = !page.isLoading && !page.problem;
  // Becomes false when there is something to list, and that alone brings up the list.
  const words = page.isLoading
    ? '正在加载点评记录…'
    : page.problem
      ? '点评记录暂时不可用，请点击页面上方“重试”。'
      : evaluated.length === 0 && '当前班级还没有点评记录。';
  return (
    <Sheet className="shrink-0">
      <SheetHead title="点评记录" description="按最近一次成长点评查看本班记录。">
        {isUsable && <StatusBadge>已点评 {evaluated.length} 人</StatusBadge>}
      </SheetHead>
      {words ? (
        <p className="border-line border-t px-5 py-4 text-ink-3 text-small max-md:px-4">{words}</p>
      ) : (
        <ul className="border-line border-t py-1.5">
          {evaluated.slice(0, MOST_SHOWN).map(({ studentId, studentNo, fullName, lastOccurredAt }) => (
            <li key={studentId} className="flex items-baseline gap-2 px-5 py-1.5 text-ink-3 text-note max-md:px-4">
              <span className="kit-name text-body text-ink">{nameBesideNumber({ fullName, studentNo })}</span>
              <span className="shrink-0">{studentNo || '暂无学号'}</span>
              <time dateTime={lastOccurredAt ?? ''} className="ml-auto shrink-0">
                {formatRecordTime(lastOccurredAt ?? '')}
              </time>
            </li>
          ))}
        </ul>
      )}
    </Sheet>
  );
}
