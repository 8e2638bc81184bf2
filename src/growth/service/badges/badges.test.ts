/*
 * Tests growth, medal, week and attendance badges through the client against a running test
 * service. Each test starts with a new class of two students, books praise or roll calls, confirms
 * the badges and compares the tiers of a family. Progress is computed at each reading, while a
 * tier shows as earned only after a sync.
 */
import { beforeEach, expect, test } from 'vitest';
import { attendanceRecords } from '#attendance/service/tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, calendarDaysUpTo, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchAchievementBook, syncAchievements } from '../../client/achievements.ts';
import { listGrowthTransactions, reverseGrowthEvaluation } from '../../client/growth-ledger.ts';
import { badgeWarning } from '../../model/badge-gallery.ts';
import { bookEntries } from '../ledger/book-entries.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentId: string;
let otherId: string;
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  classId = await buildClass(db, teacher.accountId, teacher);
  studentId = await buildStudent(db, teacher.accountId, classId, { fullName: '陈思远' });
  otherId = await buildStudent(db, teacher.accountId, classId, { fullName: '孙逸', studentNo: '2' });
  signInAs(service, teacher);
});

/**
 * A given day is booked at nine in the morning, Shanghai time; without one, `occurredAt` is left
 * undefined.
 */
const give = (growthValueDelta: number, day?: string, studentIds = [studentId]) =>
  bookEntries(
    service.db,
    { user: { id: teacher.userId } },
    {
      ...{ classId, studentIds, ruleName: '帮助同学', dimensionKey: 'MORAL', growthValueDelta, beanDelta: 0 },
      occurredAt: day ? new Date(`${day}T09:00:00+08:00`) : undefined,
    },
  );

/** The tiers of a family, as "EARNED 2" for one earned twice, "IN_PROGRESS 5/10" or "SEALED". */
async function tiersOf(family: string, student?: string) {
  const { badges } = await fetchAchievementBook(classId, student);
  return badges
    .filter((badge) => badge.family === family)
    .map(({ status, earnedCount, progress, target }) => {
      // Tiers keep the order of the book, so the position in the result tells which tier is meant.
      if (status === 'EARNED') return `EARNED ${earnedCount}`;
      return status === 'IN_PROGRESS' ? `IN_PROGRESS ${progress}/${target}` : status;
    });
}

const SEALED = (count: number) => Array(count).fill('SEALED');

test('a badge is earned once it is confirmed, and a reversal takes it back, a reprimand never', async () => {
  await give(70);
  // The 70 points already exceed the first target, but progress is capped at it, and the tier is
  // not earned before a sync.
  expect(await tiersOf('growth', studentId)).toEqual(['IN_PROGRESS 20/20', ...SEALED(5)]);
  // Two confirmations at once, one naming the other student, must still leave each award stored
  // once. Both cover the whole class.
  await Promise.all([syncAchievements(classId), syncAchievements(classId, otherId)]);
  expect(await tiersOf('growth', studentId)).toEqual(['EARNED 1', 'EARNED 1', 'IN_PROGRESS 70/150', ...SEALED(3)]);
  expect(await tiersOf('growth', otherId)).toEqual(['IN_PROGRESS 0/20', ...SEALED(5)]);
  // The two tiers just earned by the first student are the class's two medals.
  expect(await tiersOf('medals')).toEqual(['IN_PROGRESS 2/10', ...SEALED(5)]);

  // The balance falls to 10, below the first target of 20, yet the second tier stays: deductions
  // do not lower what the badge measures.
  await give(-60);
  await syncAchievements(classId);
  expect((await tiersOf('growth', studentId))[1]).toBe('EARNED 1');

  // Finds the booking of 70 by its amount. Reversing it leaves no praise at all, so the tiers and
  // the medals they gave both disappear.
  const praise = (await listGrowthTransactions(classId, studentId)).find((entry) => entry.growthValueDelta === 70);
  await reverseGrowthEvaluation(praise?.evaluationId ?? '', 1, '点错了人');
  await syncAchievements(classId);
  expect(await tiersOf('growth', studentId)).toEqual(['IN_PROGRESS 0/20', ...SEALED(5)]);
  expect(await tiersOf('medals')).toEqual(['IN_PROGRESS 0/10', ...SEALED(5)]);
});

test('weeks count in a row; holidays and the week that has just begun break none', async () => {
  const monday = mondayOf(shanghaiToday());
  const weeksAgo = (weeks: number) => addCalendarDays(monday, -7 * weeks);
  // Two weeks, one without, then two more around a holiday.
  for (const weeks of [9, 8, 6, 4]) await give(1, weeksAgo(weeks));
  // Praise for the other student makes week 7 a school week, so it breaks the run. Nobody has
  // praise in week 5, so it is skipped. The result is two runs of 2: the first tier twice, and 2
  // of 4 towards the next.
  await give(1, weeksAgo(7), [otherId]);
  await syncAchievements(classId);
  expect(await tiersOf('weeks', studentId)).toEqual(['EARNED 2', 'IN_PROGRESS 2/4', ...SEALED(4)]);
  // This makes the current week a school week in which the first student has nothing yet. If it
  // counted already, the run of 2 would drop to 0.
  await give(1, monday, [otherId]);
  expect(await tiersOf('weeks', studentId)).toEqual(['EARNED 2', 'IN_PROGRESS 2/4', ...SEALED(4)]);
});

test('days on time count in a row, for each student and for the class; leave breaks none', async () => {
  // Without any roll call the first tier is unavailable, which is not the same as progress of 0.
  expect(await tiersOf('attendance', studentId)).toEqual(['UNAVAILABLE', ...SEALED(5)]);
  const { badges: unknown } = await fetchAchievementBook(classId, studentId);
  expect(unknown.flatMap((badge) => badgeWarning(badge) ?? [])).toEqual(['还没有点名记录，第一次点名后开始统计。']);
  const days = calendarDaysUpTo(shanghaiToday(), 8);
  // Takes one letter for each day, oldest first, the last being today.
  const call = (student: string, marks: string) =>
    service.db.insert(attendanceRecords).values(
      [...marks].map((mark, index) => ({
        ...{ classId, studentId: student, sessionKey: 'morning', recordedBy: teacher.userId },
        date: days[index] as string,
        status: ({ '1': 'PRESENT', L: 'LATE', H: 'LEAVE', V: 'VOID' } as const)[mark as 'L'],
      })),
    );
  // Leave is passed over, so this is a run of five, ended by the late mark; the void mark adds
  // nothing. For the class, the other student's late mark spoils the first day and this one's the
  // seventh, which leaves runs of 5 and 1.
  await call(studentId, '11H111LV');
  await call(otherId, 'L1111111');
  await syncAchievements(classId);
  const { badges } = await fetchAchievementBook(classId, studentId);
  expect(badges.filter(({ family }) => family === 'attendance')).toMatchObject([
    { status: 'EARNED', earnedCount: 1, currentProgress: 0, unavailableReason: null },
    { status: 'IN_PROGRESS', progress: 0, target: 20 },
    ...Array(4).fill({ status: 'SEALED' }),
  ]);
  // Late on the first day, then seven days in a row.
  expect(await tiersOf('attendance', otherId)).toEqual(['EARNED 1', 'IN_PROGRESS 7/20', ...SEALED(4)]);
  // Five days with everybody on time, one late, and today again.
  expect(await tiersOf('attendance')).toEqual(['EARNED 2', 'EARNED 1', 'EARNED 1', 'IN_PROGRESS 1/10', ...SEALED(2)]);
});

test('a student of another class has no book here', async () => {
  // The same teacher owns both classes, so the refusal comes from the missing membership and not
  // from a lack of rights.
  const elsewhere = await buildClass(service.db, teacher.accountId, teacher, { name: '初二5班' });
  await expect(fetchAchievementBook(elsewhere, studentId)).rejects.toMatchObject({ status: 404 });
});
