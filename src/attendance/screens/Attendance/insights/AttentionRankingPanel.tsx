/*
 * Lists the students whose recent marks call for attention, and opens AttentionDialog for the one
 * clicked. A single query feeds the list, and needsAttention then narrows it, so switching
 * hideLongLeave needs no new request. Nothing is sorted here: the order is that of the answer, and
 * the rank shown is the position left after filtering.
 */
import { memo, useState } from 'react';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useLoad } from '#core/request/load.tsx';
import { fetchAttendanceAttention } from '../../../client/attendance-attention.ts';
import type { AttentionEntry } from '../../../contract/insights.ts';
import { needsAttention } from '../../../model/attendance-attention.ts';
import {
  attendanceStatusLabels,
  countedExceptions,
  EXCEPTION_WEIGHTS,
  exceptionStatuses,
} from '../../../model/attendance-status.ts';
import { AttentionDialog } from './AttentionDialog.tsx';

/**
 * Built once when the module loads, one label and weight for each status: a status labelled 迟到
 * with weight 2 would read 迟到×2. The index shown for a student is read from the entry and not
 * computed from these weights here.
 */
const WEIGHTS = exceptionStatuses
  .map((status) => `${attendanceStatusLabels[status]}×${EXCEPTION_WEIGHTS[status]}`)
  .join('、');

/** Whom to look after: the students with the gravest marks of the last days. */
export const AttentionRankingPanel = memo(function AttentionRankingPanel({
  classId,
  hideLongLeave,
}: {
  classId: string;
  hideLongLeave: boolean;
}) {
  const load = useLoad(['attendance', 'attention', classId], (signal) => fetchAttendanceAttention(classId, signal));
  // Kept apart from the open flag, so that closing leaves the dialog mounted with its student
  // instead of tearing it down at once. Before the first click it is undefined and no dialog
  // exists.
  const [chosen, setChosen] = useState<AttentionEntry>();
  const [isOpen, setOpen] = useState(false);
  // Without data the list is empty and note() says why. If 5 entries arrive and 2 are filtered
  // out, the others are numbered 1 to 3.
  const shown = load.data?.filter((entry) => needsAttention(entry, hideLongLeave)) ?? [];

  // Gives the line above the list, or null if there are students to show. Pending and failed must
  // be ruled out first, since only then is data certain to be defined. The last step tells entries
  // that were all filtered out from an answer with no entries. After a failed reload the message
  // can stand above the older list.
  function note() {
    if (load.isPending) return '正在加载…';
    if (load.isError) return '暂时无法读取关注榜';
    if (shown.length > 0) return null;
    return load.data.length > 0 ? '最近场次暂无异常记录' : '暂无可分析的考勤场次';
  }

  return (
    <Sheet aria-label="考勤关注榜">
      <SheetHead title="考勤关注榜">
        <StatusBadge>近 7 天</StatusBadge>
      </SheetHead>
      {note() && (
        <p role="status" className="border-line border-t px-5 py-4 text-ink-3 text-small max-md:px-4">
          {note()}
        </p>
      )}
      <ol className="max-h-80 overflow-y-auto">
        {shown.map((entry, index) => (
          <li key={entry.studentId}>
            <button
              type="button"
              aria-label={`查看 ${entry.fullName} 的近期异常详情`}
              onClick={() => {
                // React batches both updates, so the dialog never renders open with the student
                // picked before.
                setChosen(entry);
                setOpen(true);
              }}
              className="flex w-full items-center gap-3 border-line border-t px-5 py-2 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:px-4"
            >
              <span className="w-4 shrink-0 font-semibold text-ink-2 text-small">{index + 1}</span>
              <span className="min-w-0 flex-1">
                <span className="block text-ink">{entry.fullName}</span>
                <span className="block text-note">
                  {countedExceptions(entry)
                    .map(({ label, count }) => `${label} ${count}`)
                    .join(' · ')}
                </span>
              </span>
              <span className="text-right">
                <span className="block font-semibold text-ink">{entry.anomalyIndex.toFixed(2)}</span>
                <span className="block text-ink-3 text-note">异常指数</span>
              </span>
            </button>
          </li>
        ))}
      </ol>
      <p className="border-line border-t px-5 py-2.5 text-ink-3 text-note max-md:px-4">
        {WEIGHTS}；数值越高越需要关注。
      </p>
      {chosen && <AttentionDialog classId={classId} student={chosen} open={isOpen} onClose={() => setOpen(false)} />}
    </Sheet>
  );
});
