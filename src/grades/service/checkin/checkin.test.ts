/*
 * Drives the check-in client functions against a test service and its database, so each test
 * covers request, rules and storage together. Before each test a teacher with a class is built and
 * signed in, and tests share both through module variables. Tasks come from createCheckinTask,
 * which applies the rules, or from buildTask, which puts a row in any state straight into the
 * database. A write sends the version it last saw, starting at 0 where nothing is recorded;
 * submissions and assignment states count their versions separately, which explains most of the
 * bare numbers below.
 */
import { and, eq, gt } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, openBrowser, signInAs } from '#core/service/testing.ts';
import { shanghaiDateOf } from '#core/time/school-dates.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStaff, buildStudent, buildStudents } from '#roster/service/testing.ts';
import { fileObjects } from '#service/tables.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import { listCalendarEvents } from '#shell/calendar/calendar-client.ts';
import { listNotifications } from '#shell/notifications/notification-client.ts';
import {
  changeCheckinTaskStatus,
  createCheckinTask,
  deleteCheckinTask,
  listCheckinCollaborators,
  listCheckinContextClasses,
  listTaskSubmissions,
  listTermTasks,
  recordCheckinSubmission,
  reviewSubmission,
  saveStudentNote,
  setAssignmentState,
  setCheckinCollaboratorAccess,
  voidCheckinSubmission,
} from '../../client/checkin-tasks.ts';
import { listClassCheckinTasks } from '../../client/class-tasks.ts';
import type { CheckinTaskInput } from '../../contract/checkin.ts';
import type { TasksAsked } from '../../contract/task-lists.ts';
import { chainCheckinMarker } from '../../model/chain-checkin.ts';
import { buildTask } from './testing.ts';

const HOUR_MS = 3_600_000;
/**
 * Negative values lie in the past: inHours(-1) is 3,600,000 ms ago. The clock is read at each
 * call.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS);

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentIds: string[];
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  classId = await buildClass(db, teacher.accountId, teacher);
  studentIds = await buildStudents(db, teacher.accountId, classId, ['陈思远', '李雨桐', '王子墨']);
  // A fourth student who must not count: the statistics below still expect a studentCount of 3.
  // The id is left out of studentIds.
  await buildStudent(db, teacher.accountId, classId, { fullName: '休学', enrollmentStatus: 'SUSPENDED' });
  signInAs(service, teacher);
});

/**
 * Valid and already running by default, from an hour ago until an hour from now, so a test
 * overrides just what it is about. classId is read at call time, because beforeEach replaces it.
 */
const input = (change: Partial<CheckinTaskInput> = {}): CheckinTaskInput => ({
  classId,
  name: '练习册第 42–43 页',
  taskType: 'ASSIGNMENT',
  assignmentType: 'ENTITY',
  mode: 'ONE_CLICK',
  startsAt: inHours(-1).toISOString(),
  dueAt: inHours(1).toISOString(),
  ...change,
});
/**
 * The index refers to studentIds, not to the order of the answer; the result is undefined where
 * the student has no row.
 */
const rowOf = async (taskId: string, index = 0) => {
  const { submissions } = await listTaskSubmissions(taskId);
  return submissions.find(({ studentId }) => studentId === studentIds[index]);
};

test('homework for two classes is one task in each, seen from its start until it is archived', async () => {
  const otherId = await buildClass(service.db, teacher.accountId, teacher, { name: '初二5班' });
  // Starting half an hour ahead makes the status NOT_STARTED although the lifecycle is PUBLISHED
  // already.
  const made = await createCheckinTask(input({ scopeClassIds: [otherId], startsAt: inHours(0.5).toISOString() }));
  expect(made).toMatchObject({
    status: 'NOT_STARTED',
    lifecycleStatus: 'PUBLISHED',
    version: 1,
    stats: { studentCount: 3, submittedCount: 0, notSubmittedCount: 3, completionRate: 0 },
  });
  // The second class has a task of its own, counted by its own roster, which is empty here.
  const [elsewhere] = await listClassCheckinTasks(otherId);
  expect(elsewhere).toMatchObject({ name: made.name, stats: { studentCount: 0 } });

  // Each step sends the version from the answer before it. A withdrawn task cannot be ended, and
  // that refusal leaves the version as it was, since publishing with withdrawn.version still
  // works. Publishing with 1 fails because the withdrawal moved the version on.
  const withdrawn = await changeCheckinTaskStatus(made.id, 'withdraw', 1);
  await expect(changeCheckinTaskStatus(made.id, 'end', withdrawn.version)).rejects.toThrow('当前任务状态不支持此操作');
  await expect(changeCheckinTaskStatus(made.id, 'publish', 1)).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  const published = await changeCheckinTaskStatus(made.id, 'publish', withdrawn.version);
  const ended = await changeCheckinTaskStatus(made.id, 'end', published.version);
  expect(ended.status).toBe('ENDED');
  const archived = await changeCheckinTaskStatus(made.id, 'archive', ended.version);
  // Archiving keeps the task in this list. Deleting takes it out, and for this class alone: its
  // twin in the other class stays.
  expect(await listClassCheckinTasks(classId)).toEqual([archived]);

  await deleteCheckinTask(made.id, archived.version);
  expect(await listClassCheckinTasks(classId)).toEqual([]);
  expect(await listClassCheckinTasks(otherId)).toHaveLength(1);
});

test('what does not fit is refused in plain words, for all classes together', async () => {
  const foreign = await buildTeacher(service.db);
  const foreignId = await buildClass(service.db, foreign.accountId, foreign);
  // The override is computed before input runs, so the end falls at or before the default start,
  // which is an hour ago as well.
  await expect(createCheckinTask(input({ dueAt: inHours(-1).toISOString() }))).rejects.toThrow(
    '截止时间必须晚于开始时间。',
  );
  // The teacher may use classId, yet one foreign class fails the whole request. The empty list
  // afterwards shows that no task was left behind in the permitted class.
  await expect(createCheckinTask(input({ scopeClassIds: [foreignId] }))).rejects.toMatchObject({
    status: 403,
    code: 'CHECKIN_FORBIDDEN',
  });
  expect(await listClassCheckinTasks(classId)).toEqual([]);
});

test('a student stands as the teacher noted, else as was handed in; the count says what the page shows', async () => {
  // The defaults are for the compiler, to which an indexed element may be undefined; beforeEach
  // supplies three ids.
  const [first = '', second = ''] = studentIds;
  const kinds = { taskType: 'TASK' as const };
  const homework = await createCheckinTask(input());
  const errand = await createCheckinTask(input(kinds));
  // The marker in the description is what makes this TASK a chain. Its start is put an hour ahead
  // for the sake of the next expectation.
  const chain = await createCheckinTask(
    input({
      ...kinds,
      description: `${chainCheckinMarker}\n到校`,
      startsAt: inHours(1).toISOString(),
      dueAt: inHours(2).toISOString(),
    }),
  );
  expect(chain.status).toBe('IN_PROGRESS'); // it begins at once, whatever the teacher's clock says
  await recordCheckinSubmission(chain.id, first, 0, {});
  await expect(setAssignmentState(chain.id, second, 0, 'COMPLETED')).rejects.toThrow('打卡只统计学生的确认');
  // The chain is left out because it refuses marks. The remark is sent with spaces around it and
  // comes back trimmed.
  for (const { id } of [homework, errand]) {
    await recordCheckinSubmission(id, first, 0, {});
    const noted = await setAssignmentState(id, second, 0, 'MISSING', ' 忘带 ');
    expect(noted).toEqual({ version: 1, status: 'MISSING', remark: '忘带' });
  }
  const states = async (taskId: string) =>
    (await listTaskSubmissions(taskId)).submissions.map(({ assignmentStatus }) => assignmentStatus);
  // In order, the first student handed in, the second was marked and the third was left alone.
  // Where nothing is recorded, homework and the chain say UNRECORDED, while an ordinary task gives
  // no state at all.
  expect(await states(homework.id)).toEqual(['COMPLETED', 'MISSING', 'UNRECORDED']);
  expect(await states(errand.id)).toEqual(['COMPLETED', 'MISSING', undefined]);
  expect(await states(chain.id)).toEqual(['COMPLETED', 'UNRECORDED', 'UNRECORDED']);
  // Homework counts 1, as a MISSING mark is not work handed in. In the ordinary task that mark
  // counts as registered too, which makes 2. The chain counts 1, the confirmation alone.
  const done = (await listClassCheckinTasks(classId)).map(({ id, stats }) => [id, stats.submittedCount]);
  // Compared as maps, so the order of the list does not matter.
  expect(new Map(done as [string, number][])).toEqual(
    new Map([
      [homework.id, 1],
      [errand.id, 2],
      [chain.id, 1],
    ]),
  );
});

test('a note is no mark, and homework pressed back to "not recorded" shows what is handed in after that', async () => {
  const [first = '', second = ''] = studentIds;
  const homework = await createCheckinTask(input());
  const errand = await createCheckinTask(input({ taskType: 'TASK' }));
  const stateOfFirst = async (taskId: string) => (await rowOf(taskId))?.assignmentStatus;

  // A note moves the state to version 1 without setting a mark: homework answers UNRECORDED, the
  // ordinary task answers without a status.
  expect(await saveStudentNote(homework.id, first, 0, ' 忘带 ')).toEqual({
    version: 1,
    status: 'UNRECORDED',
    remark: '忘带',
  });
  expect(await saveStudentNote(errand.id, first, 0, '请假')).toEqual({ version: 1, remark: '请假' });
  // Still version 0, because the note raised the version of the state and not that of the
  // submission. What is handed in then shows despite the note.
  await recordCheckinSubmission(homework.id, first, 0, {});
  expect(await stateOfFirst(homework.id)).toBe('COMPLETED');

  for (const { id } of [homework, errand]) await setAssignmentState(id, second, 0, 'MISSING');
  // The other way round, a note on a marked student changes the remark and must leave MISSING in
  // place.
  await saveStudentNote(homework.id, second, 1, '住院');
  expect(await rowOf(homework.id, 1)).toMatchObject({ assignmentStatus: 'MISSING', remark: '住院' });

  // The notes left both states at version 1. For homework, UNRECORDED lasts until something new is
  // handed in, so the next submission shows as COMPLETED. In the ordinary task it is a mark like
  // others and covers the later submission.
  for (const { id } of [homework, errand]) await setAssignmentState(id, first, 1, 'UNRECORDED');
  expect(await stateOfFirst(homework.id)).toBe('UNRECORDED');
  await recordCheckinSubmission(homework.id, first, 1, {});
  await recordCheckinSubmission(errand.id, first, 0, {});
  expect([await stateOfFirst(homework.id), await stateOfFirst(errand.id)]).toEqual(['COMPLETED', 'UNRECORDED']);
});

test('what the teacher says of a submission counts more than what was marked before', async () => {
  const [first = ''] = studentIds;
  // Two series of versions run side by side. The submission goes to 1 when recorded, 2 when sent
  // back, 3 when recorded again, 4 when voided, 5 when recorded once more. The state goes to 1, 2
  // and 3 with the three marks, as neither review nor voiding raises it.
  for (const taskType of ['ASSIGNMENT', 'TASK'] as const) {
    const { id } = await createCheckinTask(input({ taskType }));
    await recordCheckinSubmission(id, first, 0, {});
    await setAssignmentState(id, first, 0, 'COMPLETED', '字迹潦草');
    const sentBack = await reviewSubmission(id, first, 1, 'REVISION_REQUIRED', '请重写');
    // Sending back overrules COMPLETED, but the remark saved with that mark stays.
    expect(sentBack).toMatchObject({ assignmentStatus: 'UNRECORDED', remark: '字迹潦草' });
    expect(await recordCheckinSubmission(id, first, 2, {})).toMatchObject({ assignmentStatus: 'COMPLETED' });

    // MISSING is overruled twice from here on: voiding leaves UNRECORDED, and approval gives
    // COMPLETED.
    await setAssignmentState(id, first, 1, 'MISSING');
    expect(await voidCheckinSubmission(id, first, 3, '交错了')).toMatchObject({ assignmentStatus: 'UNRECORDED' });
    await recordCheckinSubmission(id, first, 4, {});
    await setAssignmentState(id, first, 2, 'MISSING');
    expect(await reviewSubmission(id, first, 5, 'APPROVED', null)).toMatchObject({ assignmentStatus: 'COMPLETED' });
  }
});

test('each page gets the tasks that it shows', async () => {
  const { db } = service;
  const own = { classId, userId: teacher.userId };
  // The task ran for one hour and fell due that many days ago: daysAgo(400) ends 9,600 hours back
  // and starts 9,601 hours back. createdAt is set too, so that the row is as old as its times say.
  const daysAgo = (days: number) => {
    const then = inHours(-24 * days);
    return { startsAt: new Date(then.getTime() - HOUR_MS), dueAt: then, createdAt: then };
  };
  await buildTask(db, own, { name: '去年', lifecycleStatus: 'ENDED', ...daysAgo(400) });
  await buildTask(db, own, { name: '去年的草稿', lifecycleStatus: 'DRAFT', ...daysAgo(399) });
  await buildTask(db, own, { name: '去年未结束', ...daysAgo(398) });
  await buildTask(db, own, { name: '今天', lifecycleStatus: 'ENDED', ...daysAgo(0) });
  await buildTask(db, own, { name: '通知', taskType: 'TASK', assignmentType: null, dueAt: inHours(48) });
  // Sorted, so the assertions tell which tasks come and not in what order; the expected arrays
  // have to stand in code unit order.
  const named = (tasks: { name: string }[]) => tasks.map(({ name }) => name).sort();
  const asked = async (which: TasksAsked) => named(await listClassCheckinTasks(classId, undefined, which));

  // Of the old tasks just the ended one is left out, which hasEarlier reports. The draft and the
  // one that never ended stay, however old they are.
  const { items, hasEarlier } = await listTermTasks(classId);
  expect([named(items), hasEarlier]).toEqual([['今天', '去年未结束', '去年的草稿', '通知'], true]);
  // The ordinary task is not among the newest, although it was built last.
  expect(await asked({ newest: 2 })).toEqual(['今天', '去年未结束']);
  const today = shanghaiDateOf(inHours(0));
  // Both bounds are inclusive, so from today to today finds the task due today, while the one due
  // in 48 hours stays out.
  expect(await asked({ dueFrom: today, dueTo: today })).toEqual(['今天']);
  expect(await asked({})).toHaveLength(5);
});

test('the other teachers hear of the end of an ordinary task alone, where its maker asked for it', async () => {
  const { db } = service;
  const colleague = await buildTeacher(db);
  const school = await buildSchool(db, { admin: await buildTeacher(db), teachers: [teacher, colleague] });
  const schoolClass = await buildClass(db, school.accountId, teacher);
  await buildStaff(db, schoolClass, colleague, 'SUBJECT');
  signInAs(service, teacher, school.accountId);
  const task = { taskType: 'TASK' as const, assignmentType: null, notifyStudents: true };
  // Each of the first three misses one condition: homework, a chain, and a task whose maker wanted
  // no notice. Since all four are ended, the single title expected below also proves that the
  // others sent nothing.
  for (const fields of [
    { name: '作业', notifyStudents: true },
    { ...task, name: '打卡', isChain: true },
    { ...task, name: '安静的任务', notifyStudents: false },
    { ...task, name: '布置教室' },
  ]) {
    const id = await buildTask(db, { classId: schoolClass, userId: teacher.userId }, fields);
    await changeCheckinTaskStatus(id, 'end', 1);
  }
  // Notifications are read for whoever is signed in, so the switch comes after the maker has ended
  // the tasks.
  signInAs(service, colleague, school.accountId);
  expect((await listNotifications()).items.map(({ title }) => title)).toEqual(['“布置教室”登记已结束']);
});

test('of two who press the same student, for the first time or later, the second is told', async () => {
  const [first = ''] = studentIds;
  const taskId = await buildTask(service.db, { classId, userId: teacher.userId });
  // Version 0 is the first press, when no state exists yet, and 1 is a later change. Both calls
  // send the same version, and which of them wins is left open. With Promise.all the refusal would
  // end the test.
  for (const version of [0, 1]) {
    const presses = await Promise.allSettled([
      setAssignmentState(taskId, first, version, 'COMPLETED'),
      setAssignmentState(taskId, first, version, 'MISSING'),
    ]);
    const refused = presses.filter(({ status }) => status === 'rejected');
    // toMatchObject also compares the length of arrays, so this means exactly one refusal.
    expect(refused).toMatchObject([{ reason: { status: 409, code: 'VERSION_CONFLICT' } }]);
  }
  // Both send 0, as submissions have their own versions and the presses above did not touch them.
  // The results are sorted because either call may win.
  const ticks = await Promise.allSettled([0, 0].map((version) => recordCheckinSubmission(taskId, first, version, {})));
  expect(ticks.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const [task] = await listClassCheckinTasks(classId);
  expect(task?.version).toBe(1); // the task is no newer for it
});

test('nothing is registered in a task that is over, nor for a student who has left', async () => {
  const [first = ''] = studentIds;
  const taskId = await buildTask(service.db, { classId, userId: teacher.userId }, { lifecycleStatus: 'ENDED' });
  const refused = '当前任务状态不支持此操作';
  // Version 0 is right for both calls, so the refusal comes from the ended task and not from a
  // version conflict.
  await expect(setAssignmentState(taskId, first, 0, 'COMPLETED')).rejects.toThrow(refused);
  await expect(recordCheckinSubmission(taskId, first, 0, {})).rejects.toThrow(refused);
  const open = await buildTask(service.db, { classId, userId: teacher.userId });
  // classId serves as an id that no student of the class has. The task is open, so the 404 is
  // about the student.
  await expect(setAssignmentState(open, classId, 0, 'COMPLETED')).rejects.toMatchObject({ status: 404 });
});

test('a child hands in a text and a picture, and corrects what the teacher sends back', async () => {
  const [first = ''] = studentIds;
  const { db } = service;
  // A browser of its own plays the child, while the client functions go on acting for the teacher.
  const child = openBrowser(service.origin);
  const online = { assignmentType: 'ELECTRONIC' as const };
  const textId = await buildTask(
    db,
    { classId, userId: teacher.userId },
    { ...online, mode: 'TEXT', enableReview: true },
  );
  const say = (text: string) => child('POST', `/dev/homework/tasks/${textId}/students/${first}`, { text });
  // A text of spaces is refused and records nothing: the next one is still version 1.
  expect((await say('  ')).status).toBe(400);
  expect((await say('第一稿')).status).toBe(200);
  expect(await rowOf(textId)).toMatchObject({ status: 'SUBMITTED', payload: { text: '第一稿' }, version: 1 });

  // Sending back requires advice. The refusal does not use up version 1, which the next call sends
  // again.
  await expect(reviewSubmission(textId, first, 1, 'REVISION_REQUIRED', null)).rejects.toThrow('请填写订正建议');
  const sentBack = await reviewSubmission(textId, first, 1, 'REVISION_REQUIRED', '补充第三题');
  expect(sentBack).toMatchObject({ status: 'REVISION_REQUIRED', feedback: '补充第三题' });
  expect((await child('GET', `/dev/homework?student=${first}`)).body).toContain('补充第三题');
  // The second text makes version 3, after the first text (1) and the sending back (2), and
  // approval makes 4. From then on a further text and voiding are both answered with 409, even
  // though 4 is the current version.
  await say('第二稿');
  await reviewSubmission(textId, first, 3, 'APPROVED', null);
  expect(await say('第三稿')).toMatchObject({ status: 409 });
  await expect(voidCheckinSubmission(textId, first, 4, '更正')).rejects.toMatchObject({ status: 409 });

  const pictureId = await buildTask(db, { classId, userId: teacher.userId }, { ...online, mode: 'IMAGE' });
  const sent = await fetch(`/dev/homework/tasks/${pictureId}/students/${first}/picture`, {
    method: 'POST',
    headers: { 'content-type': 'application/octet-stream' },
    body: PIXEL,
  });
  expect(sent.status).toBe(200);
  const { payload, version = 0 } = (await rowOf(pictureId)) ?? {};
  // Reads the picture back through the reference in the payload, to show that its bytes arrived
  // unchanged.
  const shown = await fetch(payload?.assetRef as string);
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(PIXEL);
  const [, second = ''] = studentIds;
  // Another student can hand in neither an outside address nor the picture that belongs to the
  // first one.
  for (const assetRef of ['https://example.com/x.png', payload?.assetRef as string]) {
    await expect(recordCheckinSubmission(pictureId, second, 0, { assetRef })).rejects.toMatchObject({ status: 400 });
  }
  // Voiding clears the time of submission but keeps the payload, so the picture behind it has to
  // remain as well.
  const voided = await voidCheckinSubmission(pictureId, first, version, '教师在任务明细中更正为未提交');
  expect(voided).toMatchObject({ status: 'VOID', submittedAt: null, payload });
  // Counts check-in pictures that have not expired, so deleting the task may either remove the row
  // or let it expire to bring the count from 1 to 0.
  const isKept = () =>
    db.$count(fileObjects, and(eq(fileObjects.kind, 'CHECKIN_PICTURE'), gt(fileObjects.expiresAt, new Date())));
  expect(await isKept()).toBe(1);
  await deleteCheckinTask(pictureId, 1);
  expect(await isKept()).toBe(0);
});

test('after the due time a child may hand in only where that is allowed, and counts as late', async () => {
  const [first = ''] = studentIds;
  const child = openBrowser(service.origin);
  // Over for an hour, so both attempts are late and allowLateSubmission alone decides. Where it is
  // off, the answer is 409 and nothing is recorded; where it is on, the work is accepted but
  // stands as INCOMPLETE.
  const over = { assignmentType: 'ELECTRONIC' as const, startsAt: inHours(-3), dueAt: inHours(-1) };
  const tick = async (allowLateSubmission: boolean) => {
    const taskId = await buildTask(service.db, { classId, userId: teacher.userId }, { ...over, allowLateSubmission });
    const { status } = await child('POST', `/dev/homework/tasks/${taskId}/students/${first}`, {});
    return [status, (await rowOf(taskId))?.assignmentStatus];
  };
  expect(await tick(false)).toEqual([409, 'UNRECORDED']);
  expect(await tick(true)).toEqual([200, 'INCOMPLETE']);
});

test('homework marked missing before anything came stands as what is handed in, on time or late', async () => {
  const [first = ''] = studentIds;
  const child = openBrowser(service.origin);
  const online = { assignmentType: 'ELECTRONIC' as const, allowLateSubmission: true, startsAt: inHours(-3) };
  // dueIn is in hours from now. Homework due in 1 hour turns from MISSING to COMPLETED, and
  // homework due an hour ago to INCOMPLETE. In an ordinary task the mark outlasts the submission.
  for (const [dueIn, taskType, stands] of [
    [1, 'ASSIGNMENT', 'COMPLETED'],
    [-1, 'ASSIGNMENT', 'INCOMPLETE'],
    [1, 'TASK', 'MISSING'],
  ] as const) {
    const fields = { ...online, taskType, dueAt: inHours(dueIn) };
    const taskId = await buildTask(service.db, { classId, userId: teacher.userId }, fields);
    const handIn = async () => {
      await child('POST', `/dev/homework/tasks/${taskId}/students/${first}`, {});
      return (await rowOf(taskId))?.assignmentStatus;
    };
    // Marked at version 0, before anything is handed in. The second mark below sends 1, so handing
    // in does not raise the version of the state.
    await setAssignmentState(taskId, first, 0, 'MISSING', '忘带');
    expect(await handIn()).toBe(stands);
    expect((await rowOf(taskId))?.remark).toBe('忘带');
    // What the teacher says of something that is there stays when it is sent again.
    await setAssignmentState(taskId, first, 1, 'MISSING');
    expect(await handIn()).toBe('MISSING');
  }
});

test('other teachers see or manage the tasks of a class as its leaders allow', async () => {
  const { db } = service;
  const colleague = await buildTeacher(db, { displayName: '周明远' });
  const school = await buildSchool(db, { admin: await buildTeacher(db), teachers: [teacher, colleague] });
  const schoolClass = await buildClass(db, school.accountId, teacher);
  await buildStaff(db, schoolClass, colleague, 'SUBJECT');
  const taskId = await buildTask(db, { classId: schoolClass, userId: teacher.userId });
  const asLeader = () => signInAs(service, teacher, school.accountId);
  const asColleague = () => signInAs(service, colleague, school.accountId);

  // Changes the grant as the leader, then repeats the call with the same entry, which is outdated
  // by now and must give 409. The entry returned is the one from before the change, which is why
  // access is NONE right after READ was granted. It leaves the colleague signed in, so the calls
  // that follow test the new rights.
  async function grant(access: 'READ' | 'MANAGE' | 'NONE') {
    asLeader();
    const [present] = await listCheckinCollaborators(schoolClass);
    if (!present) throw new Error('Nobody to grant access to.');
    await setCheckinCollaboratorAccess(schoolClass, present, access);
    await expect(setCheckinCollaboratorAccess(schoolClass, present, access)).rejects.toMatchObject({ status: 409 });
    asColleague();
    return present;
  }

  asColleague();
  // Without a grant the class is missing from the context, and asking for its tasks outright is
  // refused.
  expect(await listCheckinContextClasses()).toEqual([]);
  await expect(listClassCheckinTasks(schoolClass)).rejects.toMatchObject({ code: 'CHECKIN_FORBIDDEN' });

  expect(await grant('READ')).toMatchObject({ name: '周明远', role: 'SUBJECT_TEACHER', access: 'NONE' });
  expect(await listCheckinContextClasses()).toMatchObject([{ id: schoolClass, access: 'READ', canDelegate: false }]);
  const [task] = await listClassCheckinTasks(schoolClass);
  // Reading is not enough to end a task. The same version works once MANAGE is granted, since the
  // refusal changed nothing.
  await expect(changeCheckinTaskStatus(taskId, 'end', task?.version ?? 0)).rejects.toMatchObject({ status: 403 });

  await grant('MANAGE');
  await changeCheckinTaskStatus(taskId, 'end', task?.version ?? 0);
  // Managing tasks does not include the right to see or hand out grants.
  await expect(listCheckinCollaborators(schoolClass)).rejects.toMatchObject({ status: 403 });
  await grant('NONE');
  await expect(listClassCheckinTasks(schoolClass)).rejects.toMatchObject({ status: 403 });
});

test('the roster tells who owes homework and what waits for the teacher, the calendar when it is due', async () => {
  const { db } = service;
  const [first = '', second = ''] = studentIds;
  const own = { classId, userId: teacher.userId };
  const paper = await buildTask(db, own);
  const text = await buildTask(db, own, { name: '课文朗读', mode: 'TEXT', enableReview: true });
  await setAssignmentState(paper, first, 0, 'MISSING');
  await setAssignmentState(paper, second, 0, 'COMPLETED');
  await recordCheckinSubmission(text, second, 0, { text: '读完了' });
  // A draft, which must not turn up in the calendar below.
  await buildTask(db, own, { lifecycleStatus: 'DRAFT' });

  const [third = ''] = studentIds.slice(2);
  // Begins in 48 hours, to show what counts before a task has started. A note leaves the figure at
  // 1, a MISSING mark raises it to 2 and COMPLETED brings it back to 1.
  const early = await buildTask(db, own, { startsAt: inHours(48), dueAt: inHours(72) });
  await saveStudentNote(early, third, 0, '住院');
  const figure = async () => (await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY)).summary.homework;
  expect(await figure()).toEqual({ state: 'READY', value: 1, total: 3 });
  await setAssignmentState(early, third, 1, 'MISSING');
  expect(await figure()).toEqual({ state: 'READY', value: 2, total: 3 });
  await setAssignmentState(early, third, 2, 'COMPLETED');

  const overview = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
  expect(overview.summary.homework).toEqual({ state: 'READY', value: 1, total: 3 });
  expect(overview.todos.items).toMatchObject([{ kind: 'HOMEWORK_REVIEW', count: 1 }]);
  const rowOfStudent = (id: string) => overview.students.find(({ studentId }) => studentId === id);
  expect(rowOfStudent(first)).toMatchObject({ homeworkCompletionRate: 0, pendingSubmitCount: 1 });
  expect(rowOfStudent(first)?.attentionKinds).toContain('HOMEWORK_ACTIONABLE');
  expect(rowOfStudent(second)).toMatchObject({
    homeworkCompletionRate: 100,
    pendingSubmitCount: 0,
    awaitingReviewCount: 1,
    recentUpdatedSource: 'HOMEWORK',
  });

  // Taken an hour ahead, where the tasks fall due, so the day is also right shortly before
  // midnight. The task due in 72 hours lies outside it.
  const today = shanghaiDateOf(inHours(1));
  const { sources } = await listCalendarEvents(today, today);
  const due = sources.find(({ source }) => source === 'HOMEWORK');
  expect(due?.events.map(({ title }) => title).sort()).toEqual(['练习册第 42–43 页', '课文朗读']);
});

test('online homework is owed by who was in the class before it was over, also if she was away meanwhile', async () => {
  const { db } = service;
  const own = { classId, userId: teacher.userId };
  const over = { assignmentType: 'ELECTRONIC', startsAt: inHours(-72), dueAt: inHours(-24) } as const;
  await buildTask(db, own, over);
  const marked = await buildTask(db, own, over);
  const [here = '', cameBack = '', isNew = ''] = studentIds;
  const joined = (id: string, joinedAt: Date) =>
    db.update(classMemberships).set({ joinedAt }).where(eq(classMemberships.studentId, id));
  // The tasks ran from 72 to 24 hours ago. This student joined before they began, whereas the one
  // below joined 23 hours ago, an hour after they ended, and owes nothing.
  await joined(here, inHours(-100));
  await joined(isNew, inHours(-23));
  // An earlier, archived membership beside the present one: the student was in the class before
  // the tasks ended, left and came back, and so owes both.
  await db
    .insert(classMemberships)
    .values({ classId, classType: 'CLASS', studentId: cameBack, status: 'ARCHIVED', joinedAt: inHours(-100) });
  const owed = async () => {
    const { students } = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
    return studentIds.map((id) => students.find(({ studentId }) => studentId === id)?.pendingSubmitCount);
  };
  expect(await owed()).toEqual([2, 2, 0]);
  // A mark by the teacher makes the newcomer owe that task after all, 1 instead of 0, while the
  // others stay at 2.
  await setAssignmentState(marked, isNew, 0, 'MISSING');
  expect(await owed()).toEqual([2, 2, 1]);
});

test('the calendar of an administrator holds the homework of her own lessons, and what she set herself', async () => {
  const { db } = service;
  const admin = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin, teachers: [teacher] });
  // The administrator teaches the first class and not the second, though both belong to her
  // school.
  const [taught, other] = [await buildClass(db, accountId, admin), await buildClass(db, accountId, teacher)];
  signInAs(service, teacher, accountId);
  await createCheckinTask(input({ classId: other, name: '别班作业' }));
  signInAs(service, admin, accountId);
  await createCheckinTask(input({ classId: taught, name: '本班作业' }));
  await createCheckinTask(input({ classId: other, name: '全校问卷' }));
  const day = shanghaiDateOf(inHours(1).toISOString());
  const { events } = await listCalendarEvents(day, day);
  // A title goes on after the separator, so just the part before it is compared. 别班作业 is absent,
  // being set by a colleague in a class she does not teach; 全校问卷 is for that same class but
  // appears because she set it.
  expect(events.map(({ title }) => title.split(' · ')[0]).sort()).toEqual(['全校问卷', '本班作业']);
});
