/*
 * Turns a student's school type and today's attendance into a dash, plain coloured text or a
 * badge, by the tone that the label functions return.
 */
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { attendanceDayBadge, sectionStateLabel } from '../../../model/cockpit-labels.ts';
import { schoolTypeLabel } from '../../../model/student-labels.ts';

// What is normal is plain text, so that only an exception catches the eye.

export function SchoolType({ student }: { student: Parameters<typeof schoolTypeLabel>[0] }) {
  const { label, tone } = schoolTypeLabel(student);
  // The dash means there is nothing to tell and is returned bare, before its tone could make a
  // badge of it.
  if (label === '—') return label;
  if (tone === 'success') return <span className="text-good">{label}</span>;
  return <StatusBadge tone={tone}>{label}</StatusBadge>;
}

export function TodayAttendanceChip({ student, todayDate }: { student: CockpitStudentRow; todayDate?: string }) {
  if (student.attendanceState === 'EMPTY') return <span className="text-ink-3">—</span>;
  // A label here explains why there are no days to show, and it takes their place.
  const reason = sectionStateLabel(student.attendanceState);
  if (reason) return <span className="whitespace-nowrap text-ink-3">{reason}</span>;
  // Looks for the given day first. If it is absent, or no day was given, the last entry counts;
  // with no entries at all the status is undefined and attendanceDayBadge chooses the label.
  const today = student.attendanceDays.find(({ date }) => date === todayDate) ?? student.attendanceDays.at(-1);
  const { label, tone } = attendanceDayBadge(today?.status);
  const text = (
    <>
      <span className="sr-only">今日出勤：</span>
      {label}
    </>
  );
  if (tone === 'success') return <span className="text-good">{text}</span>;
  if (tone === 'muted') return <span className="text-ink-3">{text}</span>;
  return <StatusBadge tone={tone}>{text}</StatusBadge>;
}
