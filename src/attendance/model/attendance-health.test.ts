/*
 * Follows the service's answers from raw rows to what is shown: the schemas parse them, then the
 * model lays days out in weeks, colours scores, groups exceptions and orders sessions. A row that
 * doesn't fit is dropped without failing the list, which is why some cases expect undefined. Dates
 * and times are given outright, so no result hangs on the day of the run.
 */
import { expect, test } from 'vitest';
import { type AttendanceHealthDay, attendanceExceptions, attendanceHealth } from '../contract/insights.ts';
import { groupAttendanceExceptions } from './attendance-exceptions.ts';
import {
  attendanceHealthColor,
  attendanceTrendRange,
  buildAttendanceHealthWeeks,
  formatAttendanceDateLabel,
} from './attendance-health.ts';
import type { EnrollmentStatus } from './attendance-row.ts';
import { compareSessions, defaultAttendanceSession } from './attendance-sessions.ts';

const raw = { date: '2026-08-07', healthIndex: 0, healthScore: 100 };

// A missing score drops the day, while null counts as 0. Scores are rounded and held to 0 to 100.
// The text '3' is read as a count, but 2.5 and -1 are no counts and become 0.
test.each<[object, Partial<AttendanceHealthDay> | undefined]>([
  [{ date: '2026-8-7' }, undefined],
  [{ healthScore: undefined }, undefined],
  [{ healthScore: null }, { healthScore: 0 }],
  [{ healthScore: 99.5 }, { healthScore: 100 }],
  [
    { healthScore: -3, healthIndex: -1 },
    { healthScore: 0, healthIndex: 0 },
  ],
  [
    { lateCount: '3', leaveCount: 2.5, absentCount: -1 },
    { lateCount: 3, leaveCount: 0, absentCount: 0 },
  ],
])('a day with %o', (fields, expected) => {
  const [day] = attendanceHealth.parse([{ ...raw, ...fields }]);
  if (expected) expect(day).toMatchObject(expected);
  else expect(day).toBeUndefined();
});

test('the trend covers whole weeks from Monday, and nothing that is still to come', () => {
  // Monday and Sunday of one week give the same start: 3 August less seven weeks is 15 June.
  for (const day of ['2026-08-03', '2026-08-09']) expect(attendanceTrendRange(day).startDate).toBe('2026-06-15');
  const days = attendanceHealth.parse(['2026-08-03', '2026-08-08'].map((date) => ({ ...raw, date })));
  // The end is Friday the 7th. The 8th has data but is still to come, so its cell stays empty; the
  // 4th to the 7th are empty for want of data.
  const weeks = buildAttendanceHealthWeeks(days, '2026-08-07');
  expect(weeks.map((week) => week.length)).toEqual(Array(8).fill(7));
  expect(weeks.at(-1)?.map(({ date, day }) => [date.slice(8), day !== null])).toEqual([
    ['03', true],
    ['04', false],
    ['05', false],
    ['06', false],
    ['07', false],
    ['08', false],
    ['09', false],
  ]);
  expect(formatAttendanceDateLabel('2026-08-07', '2026-08-07')).toBe('2026年8月7日（今天）');
});

// 75 lies halfway between the stops at 50 and 100, so its hue is halfway from 90 to 148, which is
// 119. 120 is cut to 100, and NaN counts as 0.
test.each([
  [0, 'oklch(0.630 0.230 29.0)'],
  [50, 'oklch(0.830 0.160 90.0)'],
  [75, 'oklch(0.790 0.165 119.0)'],
  [120, 'oklch(0.750 0.170 148.0)'],
  [Number.NaN, 'oklch(0.630 0.230 29.0)'],
])('the colour of %d', (score, color) => expect(attendanceHealthColor(score)).toBe(color));

/**
 * The status is in lower case on purpose of the cases below: those that keep it still yield a row.
 */
const exception = { studentId: 's1', fullName: '陈思远', status: 'late', recordId: 'r1', version: 1 };

// Undefined means that the row was dropped, null that it was kept with its enrollment unknown. The
// note is consulted only when the field tells nothing, so 'attending' wins over a note of long
// leave.
test.each<[object, EnrollmentStatus | null | undefined]>([
  [{ status: 'PRESENT' }, undefined],
  [{ fullName: '' }, undefined],
  [{ note: '因长期请假' }, 'LONG_LEAVE'],
  [{ note: '休学' }, 'SUSPENDED'],
  [{ note: '长期请假', enrollmentStatus: 'attending' }, 'ATTENDING'],
  [{ enrollment_status: 'SUSPENDED' }, 'SUSPENDED'],
  [{}, null],
])('an exception with %o', (fields, enrollment) => {
  expect(attendanceExceptions.parse([{ ...exception, ...fields }])[0]?.enrollmentStatus).toBe(enrollment);
});

test('the kind of exception that holds a student on long leave comes first, and so does the student', () => {
  const rows = [
    { status: 'LATE', enrollmentStatus: null },
    { status: 'ABSENT', enrollmentStatus: null },
    { status: 'ABSENT', enrollmentStatus: 'LONG_LEAVE' },
  ] as const;
  // ABSENT moves to the front for its student on long leave. The sort is stable, so LATE and LEAVE
  // keep their order, and LEAVE stays though it is empty.
  const groups = groupAttendanceExceptions(rows);
  expect(groups.map(({ status }) => status)).toEqual(['ABSENT', 'LATE', 'LEAVE']);
  expect(groups[0]?.rows[0]).toBe(rows[2]);
});

test('sessions follow the day', () => {
  // The offset matches the zone asked for, so the machine's own zone plays no part.
  const at = (time: string) => defaultAttendanceSession('Asia/Shanghai', new Date(`2026-09-01T${time}:00+08:00`));
  expect(['00:00', '11:59', '12:00', '17:59', '18:00'].map(at)).toEqual([
    'morning',
    'morning',
    'afternoon',
    'afternoon',
    'evening',
  ]);
  // Known sessions come first, in the order of the day. The others follow as in pinyin, chen
  // before zao; plain code-point order would put 早读 first.
  expect(['早读', 'evening', '晨会', 'morning'].sort(compareSessions)).toEqual(['morning', 'evening', '晨会', '早读']);
});
