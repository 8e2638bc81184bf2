/*
 * Checks the attendance figures of one class of four students against rolls written straight into
 * the table. The rolls are laid down once before all tests, and the expected numbers follow from
 * them, so changing a mark there changes several tests. A late mark weighs 1, leave 2 and an
 * absence 5 in these figures.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchAttendanceAttention, fetchStudentAttentionDetail } from '../client/attendance-attention.ts';
import {
  fetchAttendanceExceptions,
  fetchAttendanceHealth,
  fetchAttendanceSessions,
} from '../client/attendance-insights.ts';
import { attendanceRecords } from './tables.ts';

const service = runTestService();
const TODAY = shanghaiToday();
const YESTERDAY = addCalendarDays(TODAY, -1);
/**
 * Lies within the range asked of the health figures but outside the seven days of the ranking, so
 * the marks of that day may show in the first only.
 */
const LAST_MONTH = addCalendarDays(TODAY, -30);
let teacher: BuiltTeacher;
let classId: string;
const ids: Record<string, string> = {};

type Status = 'PRESENT' | 'LATE' | 'LEAVE' | 'ABSENT' | 'VOID';

/** A roll as it stands in the book: each student's name with the mark. */
async function call(date: string, sessionKey: string, marks: Record<string, Status>, minute = 0) {
  // A student missing from the marks gets no record. The enrolment status is stored with the
  // record, and null stands for somebody who attends as usual. The minute sets the time of the
  // last change, so that rolls can be told apart by it.
  await service.db.insert(attendanceRecords).values(
    Object.entries(marks).map(([name, status]) => ({
      classId,
      date,
      sessionKey,
      studentId: ids[name] as string,
      status,
      enrollmentStatus: name === '周休学' ? ('SUSPENDED' as const) : null,
      recordedBy: teacher.userId,
      updatedAt: new Date(Date.UTC(2026, 0, 1, 0, minute)),
    })),
  );
}

beforeAll(async () => {
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  // The student numbers follow this order, 1 to 4, and the lists sorted by number below rely on
  // it.
  for (const [index, fullName] of ['安准时', '陈迟到', '戴请假', '周休学'].entries()) {
    const enrollmentStatus = fullName === '周休学' ? 'SUSPENDED' : 'ATTENDING';
    ids[fullName] = await buildStudent(service.db, teacher.accountId, classId, {
      fullName,
      studentNo: `${index + 1}`,
      enrollmentStatus,
    });
  }
  // The evening roll is written before the morning one, so the right order of sessions can't come
  // from the order of insertion.
  await call(TODAY, '晚自习', { 安准时: 'PRESENT', 陈迟到: 'ABSENT', 戴请假: 'VOID' }, 1);
  await call(TODAY, 'morning', { 安准时: 'PRESENT', 陈迟到: 'LATE', 戴请假: 'LEAVE', 周休学: 'LEAVE' }, 2);
  await call(YESTERDAY, 'evening', { 安准时: 'PRESENT', 陈迟到: 'PRESENT', 戴请假: 'LEAVE' });
  await call(LAST_MONTH, 'morning', { 安准时: 'ABSENT', 陈迟到: 'VOID' });
}, 60_000);

test('a day tells its sessions in their course, and who was missing in each', async () => {
  expect(await fetchAttendanceSessions(classId, TODAY)).toEqual(['morning', '晚自习']);
  const exceptions = await fetchAttendanceExceptions(classId, TODAY);
  // The void mark of 戴请假 in the evening is missing here. Within the morning the students follow
  // their numbers.
  expect(exceptions.map(({ sessionKey, fullName, status }) => [sessionKey, fullName, status])).toEqual([
    ['morning', '陈迟到', 'LATE'],
    ['morning', '戴请假', 'LEAVE'],
    ['morning', '周休学', 'LEAVE'],
    ['晚自习', '陈迟到', 'ABSENT'],
  ]);
});

test('whoever is suspended is counted, but makes no day worse', async () => {
  const days = await fetchAttendanceHealth(classId, LAST_MONTH, TODAY);
  // Last month has one mark that isn't void, an absence: 5 / 1 = 5, and the score stops at 0.
  // Yesterday has one leave among three expected: 2 / 3, and 100 - 66.7 rounds to 33.
  expect(days).toEqual([
    { date: LAST_MONTH, expectedCount: 1, lateCount: 0, leaveCount: 0, absentCount: 1, healthIndex: 5, healthScore: 0 },
    expect.objectContaining({ date: YESTERDAY, expectedCount: 3, leaveCount: 1, healthIndex: 2 / 3, healthScore: 33 }),
    expect.objectContaining({ date: TODAY, expectedCount: 3, lateCount: 1, leaveCount: 2, absentCount: 1 }),
  ]);
  // The leave of 周休学 is in today's leaveCount of 2 but adds no weight, and the student is not
  // among the three expected.
  expect(days[2]?.healthIndex).toBeCloseTo((1 + 2 + 5) / 3);
});

test('the ranking lists the whole class by the last seven days, and nobody before the first roll', async () => {
  const ranking = await fetchAttendanceAttention(classId);
  // Three sessions fall into the seven days, two today and one yesterday. 陈迟到 has 1 + 5 = 6, 戴请假
  // has two leaves and so 4. Unlike in the health of a day, the leave of a suspended student
  // weighs here: 2 / 3.
  expect(ranking.map(({ fullName, anomalyIndex, sessionCount }) => [fullName, anomalyIndex, sessionCount])).toEqual([
    ['陈迟到', 6 / 3, 3],
    ['戴请假', 4 / 3, 3],
    ['周休学', 2 / 3, 3],
    ['安准时', 0, 3],
  ]);
  const detail = await fetchStudentAttentionDetail(classId, ids.陈迟到 as string);
  // The later session of the same day comes first, the reverse of the order in which a day lists
  // its sessions.
  expect(detail.map(({ attendanceDate, sessionKey }) => [attendanceDate, sessionKey])).toEqual([
    [TODAY, '晚自习'],
    [TODAY, 'morning'],
  ]);
  // The new class has a student but no roll, which must give an empty ranking and not a row of
  // zeros.
  const newClass = await buildClass(service.db, teacher.accountId, teacher, { name: '初一1班' });
  await buildStudent(service.db, teacher.accountId, newClass);
  expect(await fetchAttendanceAttention(newClass)).toEqual([]);
});

test('the roster shows the gravest mark of each day, and counts it for everybody', async () => {
  const { summary, todos, students } = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
  expect(summary.attendance).toEqual({ state: 'READY', value: 1, total: 4 });
  expect(todos.items).toMatchObject([{ kind: 'ATTENDANCE', count: 2 }]);
  const [onTime, late, , suspended] = students;
  // 陈迟到 was late in the morning and absent in the evening; the day shows the absence.
  expect(late?.attendanceDays.slice(-2).map(({ status }) => status)).toEqual(['PRESENT', 'ABSENT']);
  // 周休学 has a leave mark today as well, but being suspended is not flagged for it.
  expect([onTime, late, suspended].map((row) => row?.attentionKinds.includes('ATTENDANCE_EXCEPTION'))).toEqual([
    false,
    true,
    false,
  ]);
  // The morning roll carries minute 2 and the evening roll minute 1. The latest change counts, not
  // the latest session.
  expect(onTime).toMatchObject({ recentUpdatedAt: '2026-01-01T00:02:00.000Z', recentUpdatedSource: 'ATTENDANCE' });
});
