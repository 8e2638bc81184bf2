/*
 * Plays the life of a chore through a test service: the teacher's side with the client functions,
 * the students' side with the routes of the local page. Every test starts from one published
 * chore, an officer and a classmate without an office. The chore is read anew after a step,
 * because versions and statuses move on, and some statuses are worked out only when the list is
 * read.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { growthLedger } from '#growth/service/tables.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createServiceTask,
  fetchServiceTaskStats,
  listServiceTasks,
  verifyServiceSubtask,
} from '../../client/service-tasks.ts';
import { serviceTasks } from '../tables.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let classId: string;
let officer: string;
let classmate: string;

beforeEach(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  classId = await buildClass(db, homeroom.accountId, homeroom);
  officer = await buildStudent(db, homeroom.accountId, classId, { fullName: '班长', studentNo: '1' });
  classmate = await buildStudent(db, homeroom.accountId, classId, { fullName: '孙逸', studentNo: '2' });
  // One position is enough to make an officer; the classmate has none, and a claim by them is
  // refused.
  await db
    .update(classMemberships)
    .set({ classPositions: ['班长'] })
    .where(eq(classMemberships.studentId, officer));
  signInAs(service, homeroom);
  // The first test relies on the blanks and the empty description: it expects a trimmed title and
  // null.
  await createServiceTask(classId, ' 整理图书角 ', '', new Date().toISOString());
});

/** As a student does it in their own program. */
async function act(studentId: string, path: string, body?: unknown) {
  // Only the status comes back, so a refusal does not throw and a test can compare it with 403 or
  // 409.
  const answer = await fetch(`/dev/chores/${studentId}/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body ?? {}),
  });
  return answer.status;
}

const chore = async () =>
  (await listServiceTasks(classId)).tasks[0] as NonNullable<Awaited<ReturnType<typeof listServiceTasks>>['tasks'][0]>;

/** Claimed and handed in, in as many parts. */
async function handInParts(titles: string[]) {
  const { id } = await chore();
  await act(officer, `tasks/${id}/claim`);
  for (const title of titles) await act(officer, `tasks/${id}/parts`, { title, ownerStudentId: classmate });
  // Read again, because act gives back a status and not the id of the new part.
  for (const part of (await chore()).subtasks) await act(classmate, `parts/${part.id}/hand-in`);
  return (await chore()).subtasks;
}

test('a chore goes from hand to hand until all its parts are approved', async () => {
  const { id } = await chore();
  expect(await chore()).toMatchObject({ title: '整理图书角', description: null, status: 'PUBLISHED' });
  expect(await act(classmate, `tasks/${id}/claim`)).toBe(403);
  const [first, second] = await handInParts(['擦书架', '贴标签']);
  // The claimer still holds the office, so the chore is not free, not even for the claimer.
  expect(await act(officer, `tasks/${id}/claim`)).toBe(409);
  // The part belongs to the classmate, and an office gives no right to hand it in for them.
  expect(await act(officer, `parts/${first?.id}/hand-in`)).toBe(403);

  await verifyServiceSubtask(first?.id ?? '', 'REJECTED', first?.version ?? 0);
  // The rejection has raised the version, so the one read before it is out of date. The version is
  // checked before the status, hence this code and not a state conflict.
  await expect(verifyServiceSubtask(first?.id ?? '', 'APPROVED', first?.version ?? 0)).rejects.toMatchObject({
    status: 409,
    code: 'VERSION_CONFLICT',
  });
  await verifyServiceSubtask(second?.id ?? '', 'APPROVED', second?.version ?? 0);
  expect(await chore()).toMatchObject({
    status: 'CLAIMED',
    subtasks: [{ status: 'REJECTED' }, { status: 'APPROVED' }],
  });

  await act(classmate, `parts/${first?.id}/hand-in`);
  const again = (await chore()).subtasks[0];
  await verifyServiceSubtask(again?.id ?? '', 'APPROVED', again?.version ?? 0);
  // One more than the version before the approval is the current one, so this call passes the
  // version check and fails on the status instead.
  await expect(verifyServiceSubtask(again?.id ?? '', 'APPROVED', (again?.version ?? 0) + 1)).rejects.toMatchObject({
    code: 'RESOURCE_STATE_CONFLICT',
  });
  expect(await chore()).toMatchObject({ status: 'COMPLETED', claimedByStudentId: officer });
  expect((await chore()).events.map(({ eventType }) => eventType)).toEqual([
    'PUBLISHED',
    'CLAIMED',
    'SUBTASK_ASSIGNED',
    'SUBTASK_ASSIGNED',
    'SUBMITTED',
    'SUBMITTED',
    'REJECTED',
    'APPROVED',
    'SUBMITTED',
    'APPROVED',
  ]);
  // A completed chore still counts as published and as claimed, so both are 1 after the end.
  expect(await fetchServiceTaskStats(classId)).toEqual({
    publishedTasks: 1,
    claimedTasks: 1,
    submittedSubtasks: 0,
    approvedSubtasks: 2,
  });
});

test('an approved part books one point, once, whoever else approves at the same moment', async () => {
  const parts = await handInParts(Array.from({ length: 5 }, (_, index) => `第${index + 1}组`));
  // Five parts pressed four times each make 20 calls, four with the same version per part. The
  // lock on the chore lets them through one by one, so 5 succeed and 15 meet a raised version.
  const presses = parts.flatMap((part) => [part, part, part, part]);
  const answers = await Promise.allSettled(
    presses.map(({ id, version }) => verifyServiceSubtask(id, 'APPROVED', version)),
  );
  expect(answers.filter(({ status }) => status === 'fulfilled')).toHaveLength(5);
  const booked = await service.db.select().from(growthLedger).where(eq(growthLedger.classId, classId));
  expect(booked).toHaveLength(5);
  expect(booked[0]).toMatchObject({ studentId: classmate, growthValueDelta: 1, beanDelta: 0, dimensionKey: 'LABOR' });
  expect(booked.map(({ ruleName }) => ruleName).sort()[0]).toBe('我为人人 · 第1组');
  expect(await chore()).toMatchObject({ status: 'COMPLETED' });
});

const leave = (studentId: string) =>
  service.db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, studentId));

test('a chore goes on when its claimer loses the office, and is done when nobody has a part of it left', async () => {
  const [first] = await handInParts(['擦书架']);
  const { id } = await chore();
  const other = await buildStudent(service.db, homeroom.accountId, classId, { fullName: '李静', studentNo: '3' });
  await act(officer, `tasks/${id}/parts`, { title: '贴标签', ownerStudentId: other });
  await leave(officer);
  // The stored status is still CLAIMED; the list shows the chore as free because its claimer is no
  // longer an active member.
  expect(await chore()).toMatchObject({ status: 'PUBLISHED', claimedByStudentId: null });
  await service.db
    .update(classMemberships)
    .set({ classPositions: ['副班长'] })
    .where(eq(classMemberships.studentId, classmate));
  expect(await act(classmate, `tasks/${id}/claim`)).toBe(200);
  expect(await chore()).toMatchObject({ status: 'CLAIMED', claimedByStudentId: classmate });

  expect(await verifyServiceSubtask(first?.id ?? '', 'APPROVED', first?.version ?? 0)).toEqual({ isSettled: true });
  // The part of the third student is still ASSIGNED, so one approval does not finish the chore.
  expect((await chore()).status).toBe('CLAIMED');
  await leave(other);
  // No approval follows here: once its owner has left, the open part reads as CANCELLED, and one
  // approved and one cancelled part make a completed chore.
  expect(await chore()).toMatchObject({ status: 'COMPLETED', subtasks: [{}, { status: 'CANCELLED' }] });
});

test('whoever left the class after the work gets no point, and nobody is told so', async () => {
  const [part] = await handInParts(['擦书架']);
  await leave(classmate);
  // The approval itself stands; only the point is missing.
  expect(await verifyServiceSubtask(part?.id ?? '', 'APPROVED', part?.version ?? 0)).toEqual({ isSettled: false });
  expect((await chore()).events.at(-1)).toMatchObject({ eventType: 'APPROVED', metadata: { isSettled: false } });
  expect(await service.db.$count(growthLedger, eq(growthLedger.classId, classId))).toBe(0);
});

test('an old chore leaves the list, but not while a part waits for the teacher', async () => {
  const [part] = await handInParts(['擦书架']);
  // One day past the limit of 30, so that only the submitted part keeps the chore in the list.
  const dueLongAgo = { dueAt: sql`now() - interval '31 days'` };
  await service.db.update(serviceTasks).set(dueLongAgo).where(eq(serviceTasks.classId, classId));
  expect((await listServiceTasks(classId)).summary).toMatchObject({ total: 1, claimed: 1, submittedSubtasks: 1 });
  // With the rejection no submitted part is left, so the chore drops out of the list, while the
  // statistics go on counting it.
  await verifyServiceSubtask(part?.id ?? '', 'REJECTED', part?.version ?? 0);
  expect((await listServiceTasks(classId)).tasks).toEqual([]);
  expect((await fetchServiceTaskStats(classId)).publishedTasks).toBe(1);
});

test('a chore that would not be listed is refused', async () => {
  const lastYear = new Date(Date.now() - 365 * 86_400_000).toISOString();
  await expect(createServiceTask(classId, '整理讲台', '', lastYear)).rejects.toMatchObject({ status: 400 });
  expect((await listServiceTasks(classId)).summary.total).toBe(1);
});
