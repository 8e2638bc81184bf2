/*
 * Follows follow-ups through the client functions: who sees and changes them, how versions guard
 * them, what happens to their students, and who is reminded when. The tests share one school, one
 * class and the teachers' inboxes, and they depend on their order, since one of them shortens
 * `studentIds` for those after it. Whoever `as` signed in last stays signed in until the next
 * call. Reminders get their time as an argument, so their days can lie in the past; tests that
 * count or filter build a class of their own.
 */
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { removeStudents } from '#roster/service/remove-students.ts';
import { classes, classMemberships, classStaff } from '#roster/service/tables.ts';
import { buildClass, buildStaff, buildStudent, buildStudents } from '#roster/service/testing.ts';
import { buildUnit } from '#school/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { listNotifications } from '#shell/notifications/notification-client.ts';
import { forgettings } from '#start/service/areas.ts';
import {
  addFollowupNote,
  createFollowup,
  listClassFollowups,
  listFollowupEvents,
  transitionFollowup,
  updateFollowupStudents,
} from '../../client/followups.ts';
import type { StudentFollowup } from '../../contract/followups.ts';
import { remindOfFollowups } from './reminders.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let colleague: BuiltTeacher;
/** Looks after the grade, and may only look. */
let viewer: BuiltTeacher;
let accountId: string;
let classId: string;
let studentIds: string[];

beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  colleague = await buildTeacher(db, { displayName: '周明' });
  viewer = await buildTeacher(db);
  const teachers = [homeroom, colleague, viewer];
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers }));
  classId = await buildClass(db, accountId, homeroom);
  await buildStaff(db, classId, colleague, 'SUBJECT');
  studentIds = await buildStudents(db, accountId, classId, ['陈思远', '孙逸']);
});

const as = (teacher: BuiltTeacher) => signInAs(service, teacher, accountId);
/**
 * By default shared, without a due date and about all of `studentIds`, whose first entry is the
 * main student; a test names only what differs.
 */
const create = (draft: Partial<Parameters<typeof createFollowup>[0]> = {}) =>
  createFollowup({
    classId,
    studentIds,
    description: '课后补交作业',
    tag: null,
    dueDate: null,
    sharedWithClass: true,
    ...draft,
  });
const move = (targetStatus: 'DONE' | 'IN_PROGRESS', expectedVersion: number, dueDate: string | null = null) => ({
  expectedVersion,
  targetStatus,
  summary: targetStatus === 'DONE' ? '已补交' : null,
  reopenReason: targetStatus === 'DONE' ? null : '又没交',
  dueDate,
});
/**
 * Looks through both statuses, so `undefined` means that the signed-in teacher may not see it or
 * that it is gone, not that it was finished.
 */
const seen = async ({ id }: { id: string }) => {
  const lists = await Promise.all([listClassFollowups(classId, 'IN_PROGRESS'), listClassFollowups(classId, 'DONE')]);
  return lists.flat().find((item) => item.id === id);
};
const eventTypes = async ({ id }: { id: string }) => (await listFollowupEvents(id)).map(({ eventType }) => eventType);

test('a private follow-up exists for its creator alone; a shared one is changed by its creator and the leaders', async () => {
  as(colleague);
  const [secret, shared] = [await create({ sharedWithClass: false }), await create()];
  expect(await seen(secret)).toMatchObject({ fullName: '陈思远', studentIds, canEdit: true, remindOnDue: false });

  as(homeroom);
  expect(await seen(secret)).toBeUndefined();
  // 404 and not 403: a refusal would tell her that the private follow-up exists.
  await expect(listFollowupEvents(secret.id)).rejects.toMatchObject({ status: 404 });
  await expect(addFollowupNote(secret.id, 1, '看看')).rejects.toMatchObject({ status: 404 });
  expect(await seen(shared)).toMatchObject({ canEdit: true });
  const own = await create();

  as(colleague);
  expect(await seen(own)).toMatchObject({ canEdit: false });
  // She can see this one because it is shared, so the answer is 403: she neither created it nor
  // leads the class.
  await expect(addFollowupNote(own.id, 1, '补充')).rejects.toMatchObject({ status: 403 });
});

test('every step is kept with its words, and needs the version that was seen', async () => {
  as(homeroom);
  const made = await create({ dueDate: '2020-09-01' });
  await addFollowupNote(made.id, 1, '谈过一次');
  // The note raised the version from 1 to 2, so 1 is stale here. The next line finishes it with 2,
  // which makes it 3.
  await expect(transitionFollowup(made.id, move('DONE', 1))).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  await transitionFollowup(made.id, move('DONE', 2));
  // Version 3 is the current one, so it is the status that refuses these two calls.
  await expect(transitionFollowup(made.id, move('DONE', 3))).rejects.toMatchObject({ code: 'RESOURCE_STATE_CONFLICT' });
  await expect(addFollowupNote(made.id, 3, '再谈')).rejects.toMatchObject({ code: 'RESOURCE_STATE_CONFLICT' });
  expect(await seen(made)).toMatchObject({ status: 'DONE', closedAt: expect.any(String), dueDate: '2020-09-01' });

  // Its day has passed: without a new one it has none.
  await transitionFollowup(made.id, move('IN_PROGRESS', 3));
  // Reopening writes two events but saves the row once, so the version goes from 3 to 4.
  expect(await seen(made)).toMatchObject({ status: 'IN_PROGRESS', closedAt: null, dueDate: null, version: 4 });
  const events = await listFollowupEvents(made.id);
  // Takes the first value of each payload. `REOPENED` is written before `REMINDER_INVALIDATED`,
  // and the list runs from the newest down, which puts the latter on top. `CREATED` has no
  // payload, hence `undefined`.
  expect(events.map(({ eventType, payload }) => [eventType, Object.values(payload ?? {})[0]])).toEqual([
    ['REMINDER_INVALIDATED', '原定 2020.09.01'],
    ['REOPENED', '又没交'],
    ['COMPLETED', '已补交'],
    ['NOTE', '谈过一次'],
    ['CREATED', undefined],
  ]);
  expect(events[0]).toMatchObject({ actorDisplayName: '林晓', createdAt: expect.stringMatching(/\+08:00$/) });
});

test('of many who change it at once one succeeds', async () => {
  as(homeroom);
  const made = await create();
  const tries = Array.from({ length: 8 }, (_, index) => addFollowupNote(made.id, 1, `第 ${index} 次`));
  const settled = await Promise.allSettled(tries);
  expect(settled.filter(({ status }) => status === 'fulfilled')).toHaveLength(1);
  // The event is inserted before the version is checked in the update, so a single `NOTE` also
  // proves that the seven refused tries left no event behind.
  expect(await eventTypes(made)).toEqual(['NOTE', 'CREATED']);
});

test('students come from the class; who has left it stays linked, who is deleted takes along what is only about them', async () => {
  as(homeroom);
  const { db } = service;
  const [first = '', second = ''] = studentIds;
  const third = await buildStudent(db, accountId, classId, { fullName: '胡静' });
  const elsewhere = await buildStudent(db, accountId, await buildClass(db, accountId, homeroom, { name: '别班' }));
  await expect(create({ studentIds: [elsewhere] })).rejects.toMatchObject({ code: 'RESOURCE_STATE_CONFLICT' });

  const made = await create({ studentIds: [third] });
  await db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, third));
  // Only students who are added must be in the class. `third` has left but was linked before, so
  // just `second` is checked; at position 0 she becomes the main student.
  await updateFollowupStudents(made.id, { expectedVersion: 1, studentIds: [second, third] });
  expect(await seen(made)).toMatchObject({ fullName: '孙逸', studentIds: [second, third] });
  await updateFollowupStudents(made.id, { expectedVersion: 2, studentIds: [third, first] });
  // The event stores ids, and the names are put in when it is read. `third` is in both lists and
  // so is not mentioned.
  expect((await listFollowupEvents(made.id))[0]?.payload).toEqual({ note: '新增：陈思远；移除：孙逸' });

  const alone = await create({ studentIds: [first] });
  await updateFollowupStudents(alone.id, { expectedVersion: 1, studentIds: [second] });
  await removeStudents(db, [second], forgettings);
  // It was created for `first`, but what counts is who is linked at the time of the deletion, and
  // that was `second` alone.
  expect(await seen(alone)).toBeUndefined();
  expect(await seen(made)).toMatchObject({ studentIds: [third, first] });
  // `second` no longer exists, so the default of `create` must not name her in the tests that
  // follow.
  studentIds = [first];
});

test('the creator hears of it once on the day and once after it, but not at night', async () => {
  as(homeroom);
  const made: StudentFollowup = await create({ dueDate: '2020-03-02' });
  const done = await create({ dueDate: '2020-03-02' });
  await transitionFollowup(done.id, move('DONE', 1));
  const at = (time: string) => remindOfFollowups(service.db, Date.parse(`${time}+08:00`));
  // One minute before seven nothing is sent, although the day has come.
  await at('2020-03-02T06:59');
  expect(await eventTypes(made)).toEqual(['CREATED']);
  // One run after another: 07:00 on the day reminds, 12:00 finds that done, 07:30 the next day
  // reports it overdue, and the day after adds nothing. Four runs, two events.
  for (const time of ['2020-03-02T07:00', '2020-03-02T12:00', '2020-03-03T07:30', '2020-03-04T08:00']) await at(time);
  expect(await eventTypes(made)).toEqual(['OVERDUE_REMINDER', 'REMINDED', 'CREATED']);
  expect(await eventTypes(done)).toEqual(['COMPLETED', 'CREATED']);
  // A reminder leaves the version alone, so a teacher who has the follow-up open can still save
  // her change.
  expect(await seen(made)).toMatchObject({ version: 1 });
  const inbox = await (await fetch('/api/notifications')).json();
  // The title names one student without a count because `studentIds` has held only one since the
  // test before. The finished follow-up is absent.
  expect(inbox.data.items.map(({ title }: { title: string }) => title)).toEqual([
    '事项已逾期：陈思远',
    '事项今天到期：陈思远',
  ]);
});

test('the roster counts what is open and marks who is concerned by what is due, for whoever may see it', async () => {
  const { db } = service;
  const own = await buildClass(db, accountId, homeroom, { name: '初二7班' });
  await buildStaff(db, own, colleague, 'SUBJECT');
  await buildUnit(db, { accountId, classId: own }, viewer);
  const [first, second] = [await buildStudent(db, accountId, own), await buildStudent(db, accountId, own)];
  as(homeroom);
  // A day in 2020 is past whenever the test runs, so this one counts as due. It is private and
  // concerns both students; the next is shared, has no date and concerns only the second.
  await create({ classId: own, studentIds: [first, second], dueDate: '2020-03-02', sharedWithClass: false });
  await create({ classId: own, studentIds: [second] });

  const read = async () => {
    const { students, summary } = await getRosterOverview(own, DEFAULT_COCKPIT_QUERY);
    const marked = students.filter(({ attentionKinds }) => attentionKinds.includes('FOLLOWUP_DUE'));
    const counts = [first, second].map((id) => students.find((row) => row.studentId === id)?.openFollowupCount);
    const { state, value: due, total: open } = summary.followups;
    return { state, due, open, marked: marked.length, counts };
  };
  // The homeroom teacher sees both: two open, one due, both students marked, and the second
  // counted twice.
  expect(await read()).toEqual({ state: 'READY', due: 1, open: 2, marked: 2, counts: [1, 2] });
  as(colleague);
  // For the colleague the private one does not exist, which leaves one open, none due, and a count
  // for the second student only.
  expect(await read()).toEqual({ state: 'READY', due: 0, open: 1, marked: 0, counts: [0, 1] });
  as(viewer);
  // Without the right the totals are null, not zero, so that "may not know" differs from "there
  // are none". The rows of the students still come, with 0.
  expect(await read()).toEqual({ state: 'FORBIDDEN', due: null, open: null, marked: 0, counts: [0, 0] });
});

test('what a removed teacher shared goes to those in charge, and what she kept to herself waits for her', async () => {
  const { db } = service;
  const [former, next] = [viewer, await buildTeacher(db)];
  const taught = await buildClass(db, accountId, next, { name: '初二8班' });
  await buildStaff(db, taught, former, 'SUBJECT');
  await buildUnit(db, { accountId, classId: taught }, former, { code: 'LEFT' }); // she may still look at the class
  const draft = { classId: taught, studentIds: [await buildStudent(db, accountId, taught, { fullName: '何悦' })] };
  as(former);
  await create({ ...draft, dueDate: '2020-05-04' });
  await create({ ...draft, dueDate: '2020-05-04', sharedWithClass: false });
  await create({ ...draft, dueDate: '2020-04-01' }); // fell due before those in charge were to be told
  // Changes every staff row of this teacher, not only the one in `taught`.
  const stay = (status: 'ACTIVE' | 'REMOVED') =>
    db.update(classStaff).set({ status }).where(eq(classStaff.userId, former.userId));
  await stay('REMOVED');
  const told = async (teacher: BuiltTeacher) => {
    signInAs(service, teacher);
    return (await listNotifications()).items.map(({ title }) => title);
  };
  for (const day of ['2020-05-04', '2020-05-05']) await remindOfFollowups(db, Date.parse(`${day}T08:00+08:00`));
  const toNext = ['事项已逾期：何悦', '事项今天到期：何悦'];
  // Of three follow-ups only the shared one due on 4 May is told, to the teacher in charge: once
  // on the day and once after. The private one and the one from April reach nobody.
  expect([await told(former), await told(next)]).toEqual([[], toNext]);
  await stay('ACTIVE');
  await remindOfFollowups(db, Date.parse('2020-05-06T08:00+08:00'));
  // Once she is back, the private one and the one from April are reported to her as overdue. The
  // third was already told to the other teacher and is not repeated.
  expect([await told(former), await told(next)]).toEqual([['事项已逾期：何悦', '事项已逾期：何悦'], toNext]);
});

test('what falls due while its class lies in the recycle bin is told once that is restored', async () => {
  const { db } = service;
  const own = await buildClass(db, accountId, homeroom, { name: '初二10班' });
  as(homeroom);
  const draft = { classId: own, studentIds: [await buildStudent(db, accountId, own)], dueDate: '2020-07-06' };
  const made = [await create(draft), await create({ ...draft, sharedWithClass: false })];
  const keep = (status: 'ACTIVE' | 'RECYCLED') => db.update(classes).set({ status }).where(eq(classes.id, own));
  // The class is away on the due day itself, so the run on 6 July passes over both follow-ups; it
  // is back for the run on the 7th.
  await keep('RECYCLED');
  await remindOfFollowups(db, Date.parse('2020-07-06T08:00+08:00'));
  await keep('ACTIVE');
  await remindOfFollowups(db, Date.parse('2020-07-07T08:00+08:00'));
  // The missed reminder for the day is not made up for: there is no `REMINDED`, only the overdue
  // one, for the shared and the private follow-up alike.
  for (const followup of made) expect(await eventTypes(followup)).toEqual(['OVERDUE_REMINDER', 'CREATED']);
});

test('notices about a student who is deleted go, too; those about several name who is left', async () => {
  const { db } = service;
  const own = await buildClass(db, accountId, homeroom, { name: '初二9班' });
  // Two students share a name on purpose, so that the renamed notice at the end has to tell them
  // apart.
  const [gone, stays] = await buildStudents(db, accountId, own, ['甲同学', '乙同学', '乙同学']);
  as(homeroom);
  const draft = { classId: own, dueDate: '2020-06-02' };
  await create({ ...draft, studentIds: [gone as string] });
  await create({ ...draft, studentIds: [gone as string, stays as string] });
  await remindOfFollowups(db, Date.parse('2020-06-02T08:00+08:00'));
  const titles = async () => {
    const inbox = await (await fetch('/api/notifications')).json();
    // The homeroom teacher's inbox also holds notices from earlier tests; the filter keeps those
    // with the names used here.
    return inbox.data.items
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => /[甲乙]/.test(title));
  };
  // Sorted because both notices come from the same run and their order does not matter.
  expect((await titles()).sort()).toEqual(['事项今天到期：甲同学', '事项今天到期：甲同学 等 2 人']);
  await removeStudents(db, [gone as string], forgettings);
  // The notice about the deleted student alone is gone. The other now names the one who is left,
  // without "等 2 人", and with digits after the name.
  expect(await titles()).toEqual([expect.stringMatching(/^事项今天到期：乙同学 \d+$/)]); // there are two
});
