/*
 * Shows a student's recent attendance as a small calendar, one row per week and one column per
 * weekday. The days come from the attendance query of useStudentPage and are arranged into week
 * cells by the attendance model. A separate set of dates tells which cells were really read. Each
 * of those is then reduced to one mark, one colour and one spoken label.
 */
import type { AttendanceHealthDay } from '#attendance/contract/insights.ts';
import {
  type AttendanceHealthCell,
  buildAttendanceHealthWeeks,
  formatAttendanceDateLabel,
} from '#attendance/model/attendance-health.ts';
import { countedExceptions, EXCEPTION_WEIGHTS, type ExceptionStatus } from '#attendance/model/attendance-status.ts';
import { classNames } from '#core/kit/class-names.ts';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { mondayFirstWeekdayNames, monthAndDay, todayIsoDate } from '#core/time/school-dates.ts';
import { attendanceStripEndDate, toAttendanceHealthDays } from '../../../model/attendance-strip.ts';
import { ProfileCard } from '../ProfileCard.tsx';
import { useStudentPage } from '../student-page.ts';

const WEEKS = 2;

export function AttendanceStripCard() {
  // The order of the checks below matters. An error wins even if data is there, undefined means
  // still reading, and only then are the days looked at. An empty list also passes the NO_RECORD
  // test, since every holds for no elements, and shows the same text as days without records.
  const { data: days, isError, error } = useStudentPage().attendance;
  const today = todayIsoDate();
  return (
    <ProfileCard title="个人考勤热力图" description="最近 7 个教学日的正式考勤">
      {isError ? (
        <StatusPanel compact {...failureOf(error)} />
      ) : days === undefined ? (
        <p role="status">正在读取考勤记录…</p>
      ) : days.every(({ status }) => status === 'NO_RECORD') ? (
        <p className="text-ink-3">暂无正式考勤记录</p>
      ) : (
        <AttendanceWeeks
          weeks={buildAttendanceHealthWeeks(toAttendanceHealthDays(days), attendanceStripEndDate(days, today), WEEKS)}
          known={new Set(days.map(({ date }) => date))}
          today={today}
        />
      )}
    </ProfileCard>
  );
}

function failureOf(error: unknown) {
  // Only the tone and the status are used from the description. A 403 is told apart because it
  // means a missing permission and not a passing failure.
  const { tone, status } = describeServiceError(error, '');
  return { tone, title: status === 403 ? '无权查看考勤记录' : '暂时无法读取考勤记录' };
}

interface AttendanceWeeksProps {
  weeks: AttendanceHealthCell[][];
  /** Of other days nothing was read: they stay blank. */
  known: ReadonlySet<string>;
  today: string;
}

/** A line for each week. Only what was out of order is filled. */
function AttendanceWeeks({ weeks, known, today }: AttendanceWeeksProps) {
  // Eight columns: a narrow one for the date the week starts with, then seven days. Each week's
  // wrapper uses display: contents, so its cells take part in this grid directly. Weekday names
  // and week dates are hidden from screen readers, as each day's own label speaks its date. Days
  // outside the known set still get an empty span, or later days would slide into the wrong
  // column.
  return (
    <div className="grid max-w-90 grid-cols-[2.25rem_repeat(7,minmax(0,1fr))] items-center gap-1 text-center text-ink-3 text-note">
      <span />
      {mondayFirstWeekdayNames.map((name) => (
        <span key={name} aria-hidden="true">
          {name}
        </span>
      ))}
      {weeks.map((week) => (
        <div key={week[0]?.date} className="contents">
          <span aria-hidden="true" className="text-left">
            {week[0] && monthAndDay(week[0].date)}
          </span>
          {week.map((cell) =>
            known.has(cell.date) ? <DayCell key={cell.date} cell={cell} today={today} /> : <span key={cell.date} />,
          )}
        </div>
      ))}
    </div>
  );
}

/**
 * For a cell without a day record. The dashed outline sets it apart from a normal day, which has a
 * soft fill and no mark either.
 */
const NO_ROLL = { text: '', label: '没有考勤', look: 'border border-line-strong border-dashed' };

const EXCEPTIONS: Record<ExceptionStatus, { text: string; look: string }> = {
  LATE: { text: '迟', look: 'bg-warn text-sheet' },
  LEAVE: { text: '假', look: 'bg-info text-sheet' },
  ABSENT: { text: '缺', look: 'bg-bad text-sheet' },
};

/** A day counts by its gravest mark. */
function stateOf(day: AttendanceHealthDay | null) {
  if (!day) return NO_ROLL;
  // Exceptions with a count of zero are dropped and the heaviest comes first. If a day has one
  // LATE and one ABSENT, the one with the larger weight gives the mark and the other is not shown.
  // Sorting works on the new array made by filter, so the source list keeps its order.
  const [gravest] = countedExceptions(day)
    .filter(({ count }) => count > 0)
    .sort((a, b) => EXCEPTION_WEIGHTS[b.status] - EXCEPTION_WEIGHTS[a.status]);
  return gravest
    ? { label: gravest.label, ...EXCEPTIONS[gravest.status] }
    : { text: '', label: '正常', look: 'bg-good-soft' };
}

function DayCell({ cell: { date, day }, today }: { cell: AttendanceHealthCell; today: string }) {
  const { text, label, look } = stateOf(day);
  // One text serves as both the accessible name and the tooltip, so the single character in the
  // cell need not explain itself. Today is marked by an outline, which leaves the state's colour
  // untouched.
  const spoken = `${formatAttendanceDateLabel(date, today)}，${label}`;
  return (
    <span
      role="img"
      aria-label={spoken}
      data-tooltip={spoken}
      className={classNames(
        'grid h-7.5 place-items-center rounded-stamp font-semibold',
        look,
        date === today && 'outline-1 outline-ink-2 outline-offset-1',
      )}
    >
      {text}
    </span>
  );
}
