/*
 * Shows the class total of each behavior as a bar, and below the bars a short list of the single
 * records. The totals come from the `counts` of the page's lines, added up per behavior and sorted
 * in descending order. Pressing a bar selects that behavior and toggles the ranking of the student
 * list through the shared page. Lateness and the other behaviors are read separately, so a total
 * or the number of records can be unknown, which is shown as a dash instead of a number.
 */
import { useId, useMemo } from 'react';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { splitCalendarDate } from '#core/time/school-dates.ts';
import { listBehaviorRecords } from '../../model/behavior-records.ts';
import { sortByCountDesc, toggleRanking } from '../../model/behavior-stats.ts';
import type { BehaviorPage } from './use-behavior-page.ts';

const PERIODS = { DAY: '日', WEEK: '周', MONTH: '月', TERM: '本学期' };

/** Nothing as long as one of them isn't known. */
const sumOf = (counts: (number | null)[]) =>
  counts.reduce((sum, count) => (sum === null || count === null ? null : sum + count), 0);

/** What the class does most. A press ranks the students by it. */
export function BehaviorRanking({ page }: { page: BehaviorPage }) {
  const { behaviors, roster, lines, view, change, rankingId, rankBy, document } = page;
  const countId = useId();
  // `counts` of a line runs parallel to `behaviors`, so the index links the two and their orders
  // must agree. Counts of 2, 0 and 1 give 3, but 2, null and 1 give null, as does a roster that
  // hasn't been read.
  const totals = behaviors.map((behavior, index) => ({
    ...behavior,
    total: roster.data ? sumOf(lines.map(({ counts }) => counts[index] ?? null)) : null,
  }));
  const ranked = sortByCountDesc(totals, ({ total }) => total);
  // The first total after sorting sets the full width of the bars: with 6 and 3 they fill 100% and
  // 50%. The floor of 1 avoids dividing by zero when nothing was counted.
  const most = Math.max(1, ranked[0]?.total ?? 0);

  function toggle(id: string, name: string) {
    // A second press on the ranked behavior is expected to give no ranking, and the message then
    // speaks of the restored order. The behavior stays selected either way.
    const ranking = toggleRanking(rankingId, id);
    change({ behaviorId: id });
    rankBy(ranking);
    document.say(ranking ? `学生名单已按“${name}”次数排行，再点一次恢复原本顺序` : '已恢复学生名单原本顺序');
  }

  return (
    <Sheet aria-label="行为排行图表">
      <SheetHead title="行为排行" description={`按${PERIODS[view.period]}统计 · 点击行为按次数查看学生排行`} />
      <div className="flex flex-col gap-0.5 px-3 pb-3 max-md:px-2">
        {ranked.map(({ id, name, total }) => {
          const isRanking = id === rankingId;
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isRanking}
              aria-label={`${isRanking ? '取消' : '按'}${name}次数排行`}
              aria-describedby={`${countId}-${id}`}
              onClick={() => toggle(id, name)}
              className="rounded-control px-2 py-1.5 text-left text-small transition-colors hover:bg-sunken aria-pressed:bg-primary-soft"
            >
              <span className="flex justify-between gap-3">
                <span className="truncate text-ink">{name}</span>
                <span id={`${countId}-${id}`} className="shrink-0 text-ink-3">
                  {total ?? '—'} 次
                </span>
              </span>
              <span className="mt-1 block h-1.5 rounded-full bg-sunken">
                <span
                  className="block h-full rounded-full bg-chart-1"
                  style={{ width: `${((total ?? 0) / most) * 100}%` }}
                />
              </span>
            </button>
          );
        })}
      </div>
      <RecordSummary page={page} />
    </Sheet>
  );
}

/**
 * Lists who did what on which day within the days in view. Revoked records stay in the list with a
 * mark of their own, and the mark is part of the row's key, so both kinds can stand side by side
 * for one student, day and behavior.
 */
function RecordSummary({ page }: { page: BehaviorPage }) {
  const { state, lateMarks, viewDays, students, behaviors } = page;
  const records = useMemo(
    () => listBehaviorRecords(state, lateMarks, viewDays, students, behaviors),
    [state, lateMarks, viewDays, students, behaviors],
  );
  // This return has to stay below `useMemo`, because hooks must run in the same order on each
  // render.
  if (!page.roster.data) return null;
  const missing = whatIsMissing(page);
  // A failed read goes before the notice that there are no records: an empty list proves nothing
  // while a source is missing. With records and nothing missing this is false, and no panel is
  // drawn.
  const notice = missing ?? (records.length === 0 && '当前范围暂无记录。');
  return (
    <SheetPart>
      <h3 className="flex items-baseline justify-between gap-3 font-semibold text-ink text-small">
        记录简述
        {records.length > 0 && (
          <span className="font-normal text-ink-3 text-note">{missing ? '—' : records.length} 条</span>
        )}
      </h3>
      {page.isReading
        ? records.length === 0 && <TextSkeleton lines={3} />
        : notice && <StatusPanel compact title={notice} className="mt-2" />}
      {records.length > 0 && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that it scrolls by keyboard
        <ul tabIndex={0} aria-label="记录简述" className="-mx-1 mt-1 max-h-64 overflow-y-auto px-1">
          {records.map(({ day, student, behavior, count, isRevoked }) => (
            <li
              key={`${day} ${student.id} ${behavior.id} ${isRevoked}`}
              className="flex gap-3 py-1 text-small [content-visibility:auto]"
            >
              <span className="min-w-0 flex-1 text-ink">
                {shortDay(day)} · {student.fullName}
              </span>
              <span className="shrink-0 text-ink-3">
                {isRevoked && '已撤销 '}
                {count} 次 {behavior.name}
              </span>
            </li>
          ))}
        </ul>
      )}
    </SheetPart>
  );
}

/**
 * Lateness depends on the roll call and the other behaviors on the document, so each can fail
 * alone. The four combinations give no text, only lateness missing, all but lateness missing, or
 * everything missing.
 */
function whatIsMissing({ document, isRollRead }: BehaviorPage): string | undefined {
  if (document.isRead) return isRollRead ? undefined : '迟到记录没有读到。';
  return isRollRead ? '除迟到外，行为记录没有读到。' : '行为记录没有读到。';
}

function shortDay(day: string): string {
  const { month, day: ofMonth } = splitCalendarDate(day);
  return `${month}月${ofMonth}日`;
}
