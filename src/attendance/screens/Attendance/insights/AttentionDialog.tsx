/*
 * Shows what lies behind a student's rank: the counts of each exception on top, the single marks
 * beneath. The counts come with the entry handed in and are there at once, whereas the marks are
 * fetched for this class and student once the dialog is open. Until they arrive, content() fills
 * their place with a notice.
 */
import { Dialog } from '#core/kit/Dialog.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { fetchStudentAttentionDetail } from '../../../client/attendance-attention.ts';
import type { AttentionEntry } from '../../../contract/insights.ts';
import { shortSessionLabel } from '../../../model/attendance-sessions.ts';
import { attendanceStatusLabels, countedExceptions, exceptionTones } from '../../../model/attendance-status.ts';

/** The marks behind a student's place in the ranking. */
export function AttentionDialog({
  classId,
  student,
  open,
  onClose,
}: {
  classId: string;
  /**
   * The entry as it stood when it was picked. Its counts and the fetched marks are separate reads,
   * so they can differ if a roll was saved in between.
   */
  student: AttentionEntry;
  open: boolean;
  onClose: () => void;
}) {
  const { studentId, fullName } = student;
  // The key lies below the ranking's own ['attendance', 'attention', classId], so invalidating
  // that prefix reaches both. The last argument holds the request back while the dialog is closed.
  const load = useLoad(
    ['attendance', 'attention', classId, studentId],
    (signal) => fetchStudentAttentionDetail(classId, studentId, signal),
    open,
  );

  function content() {
    // Tested first, because data from an earlier read can outlive a failed reload and would
    // otherwise pass for current.
    if (load.isError) return <p role="alert">{messageOf(load.error, '近期异常详情加载失败')}</p>;
    if (load.data === undefined) return <p role="status">正在加载近期异常…</p>;
    if (load.data.length === 0) return <p>最近窗口暂无异常明细。</p>;
    // The record id identifies a line; where it is empty, date and session key joined together
    // take over as the React key.
    return (
      <ul aria-label="近期异常明细">
        {load.data.map(({ attendanceDate, sessionKey, status, note, recordId }) => (
          <li
            key={recordId || attendanceDate + sessionKey}
            className="flex items-center gap-3 border-line border-t py-2.5 first:border-t-0"
          >
            <span className="min-w-0 flex-1">
              <span className="block text-ink">
                {attendanceDate} · {shortSessionLabel(sessionKey)}
              </span>
              {note && <span className="block truncate text-note">{note}</span>}
            </span>
            <StatusBadge tone={exceptionTones[status]}>{attendanceStatusLabels[status]}</StatusBadge>
          </li>
        ))}
      </ul>
    );
  }

  return (
    <Dialog open={open} onClose={onClose} title={`${fullName}的近期异常`} description="最近 7 天正式考勤中的异常记录">
      <div className="grid grid-cols-3 divide-x divide-dashed divide-line-strong rounded-sheet border border-line">
        {countedExceptions(student).map(({ label, count }) => (
          <p key={label} className="px-4 py-2">
            <span className="block text-small">{label}</span>
            <span className="block font-semibold text-figure text-ink">{count}</span>
          </p>
        ))}
      </div>
      <div className="mt-3 text-small">{content()}</div>
    </Dialog>
  );
}
