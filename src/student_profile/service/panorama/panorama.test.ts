/*
 * Reads profiles through the client from a test service and checks what each asker gets and what a
 * failing source does to the rest. One school with a class, a club and a student is built once and
 * shared. The tests build on each other: what the second one writes is what later ones expect to
 * be shown, hidden or left untouched. The signed-in teacher is shared too, so a test that changes
 * it ends by signing the homeroom teacher in again.
 */
import { sql } from 'drizzle-orm';
import { beforeAll, expect, test, vi } from 'vitest';
import { addFollowupNote, createFollowup, updateFollowupStudents } from '#attendance/client/followups.ts';
import { attendanceRecords } from '#attendance/service/tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { buildExam, buildScore } from '#grades/service/testing.ts';
import { growthLedger } from '#growth/service/tables.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { buildUnit } from '#school/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { getStudentProfile360 } from '../../client/student-profile.ts';
import { saveTermComment } from '../../client/term-comments.ts';
import type { StudentProfile360 } from '../../contract.ts';
import { growthTargets, studentHonours, studentKeywords } from '../tables.ts';

const service = runTestService();
const term = { academicYear: '2026-2027', termName: '第一学期' };
const today = shanghaiToday();
let homeroom: BuiltTeacher;
let colleague: BuiltTeacher;
let conductor: BuiltTeacher;
/** Looks after the grade, and may only look. */
let viewer: BuiltTeacher;
let accountId: string;
let classId: string;
let clubId: string;
let studentId: string;

/**
 * Needs the accountId that beforeAll fills in, so it cannot be used before the school is built.
 */
const as = (teacher: BuiltTeacher) => signInAs(service, teacher, accountId);
/**
 * The default is evaluated at each call, so it picks up the student that beforeAll creates later.
 */
const read = (id = studentId) => getStudentProfile360(id, term);
/**
 * Takes away the fields that have no state, so that what remains can be walked through as
 * sections.
 */
const sectionsOf = ({ studentId: _, classGroupId: _class, allowedActions: _actions, ...sections }: StudentProfile360) =>
  sections;
const statesOf = (profile: StudentProfile360) =>
  Object.fromEntries(Object.entries(sectionsOf(profile)).map(([name, { state }]) => [name, state]));

// The teachers come first because the school is built with them, and the class needs the school's
// account. Signing in comes last, since it needs that account as well.
beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  colleague = await buildTeacher(db, { displayName: '周明' });
  conductor = await buildTeacher(db, { displayName: '许老师' });
  viewer = await buildTeacher(db);
  const teachers = [homeroom, colleague, conductor, viewer];
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers }));
  classId = await buildClass(db, accountId, homeroom);
  // The four teachers differ in their tie to the child: one owns the class, one teaches in it, one
  // reaches it through a unit, and one only leads the club.
  await buildStaff(db, classId, colleague, 'SUBJECT');
  await buildUnit(db, { accountId, classId }, viewer);
  studentId = await buildStudent(db, accountId, classId);
  clubId = await buildClass(db, accountId, conductor, { name: '合唱团', type: 'CLUB' });
  // The student now belongs to two classes, which lets the tests show that the club neither adds
  // to the file nor opens it.
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });
  as(homeroom);
}, 60_000);

// Growth is READY because its reading never yields null, even with no entries. The guardian count
// is wrapped in an object, so a count of zero is READY too.
test('of a child nobody has noted anything about there is nothing, but growth begins at once', async () => {
  const profile = await read(await buildStudent(service.db, accountId, classId, { fullName: '孙逸' }));
  expect(statesOf(profile)).toEqual({
    ...{ attendance: 'EMPTY', grades: 'EMPTY', growth: 'READY', observations: 'EMPTY', termComment: 'EMPTY' },
    ...{ guardianBinding: 'READY', attention: 'EMPTY', timeline: 'EMPTY', keywords: 'EMPTY', honors: 'EMPTY' },
  });
  expect(profile.attention.isHomeworkHidden).toBe(false);
  expect(profile.guardianBinding.data).toEqual({ activeCount: 0 });
  expect(profile.growth.data?.monthlyTrend).toHaveLength(6);
  expect(profile.growth.data?.dimensions).toHaveLength(5);
});

test('every area tells what it knows', async () => {
  const { db } = service;
  const { userId } = homeroom;
  // Marks belong to the homeroom class unless a row overrides classId, as the rehearsal does.
  const mark = (date: string, sessionKey: string, status: 'PRESENT' | 'LATE' | 'VOID' | 'ABSENT') =>
    ({ classId, studentId, date, sessionKey, status, recordedBy: userId }) as const;
  // Each row tests a rule of counting. Today has a LATE and a PRESENT mark but counts once, as
  // LATE; yesterday counts as PRESENT; the VOID mark adds nothing. The window of 30 days starts 29
  // days ago, so the absence 30 days back falls just outside, and the one in the club is not
  // counted either.
  await db.insert(attendanceRecords).values([
    mark(today, 'morning', 'LATE'),
    mark(today, 'afternoon', 'PRESENT'),
    mark(addCalendarDays(today, -1), 'morning', 'PRESENT'),
    mark(addCalendarDays(today, -2), 'morning', 'VOID'),
    mark(addCalendarDays(today, -30), 'morning', 'ABSENT'),
    { ...mark(addCalendarDays(today, -1), 'evening', 'ABSENT'), classId: clubId }, // missed a rehearsal
  ]);
  const exam = { status: 'PUBLISHED' as const, publishedAt: new Date() };
  // Written with 数学 first, to show that the profile puts subjects in their usual order. Both exams
  // keep the default title, so the timeline tells them as one.
  for (const [subjectName, score] of [
    ['数学', 92],
    ['语文', 'ABSENT'],
  ] as const) {
    await buildScore(db, await buildExam(db, accountId, homeroom, { ...exam, subjectName }), classId, studentId, score);
  }
  // An exam that isn't published must not show up; the expectation on recent below fails if a
  // third score appears.
  await buildScore(db, await buildExam(db, accountId, homeroom, { title: '未发布' }), classId, studentId, 60);
  const entry = { classId, studentId, batchId: crypto.randomUUID(), ruleName: '乐于助人', createdBy: userId };
  await db.insert(growthLedger).values([
    { ...entry, dimensionKey: 'MORAL', growthValueDelta: 30, beanDelta: 3 },
    { ...entry, dimensionKey: 'LABOR', growthValueDelta: 5, beanDelta: 1 },
  ]);
  // Only MORAL gets a target, so 30 of 40 scores 75, while LABOR falls back to 100 and its 5
  // scores 5.
  await db.insert(growthTargets).values({ classId, dimensionKey: 'MORAL', targetValue: 40 });
  // The second keyword is already removed and must stay out of the profile.
  await db.insert(studentKeywords).values([
    { studentId, keyword: '细心' },
    { studentId, keyword: '旧的', removedAt: new Date() },
  ]);
  // Inserted oldest first, while the profile is expected to list the latest award first.
  await db.insert(studentHonours).values([
    { studentId, title: '学习之星', level: 'CLASS', awardedOn: '2026-09-30' },
    { studentId, title: '科技节一等奖', level: 'SCHOOL', awardedOn: '2026-12-19' },
  ]);
  await saveTermComment({ ...term, classId, studentId, body: '学习认真', expectedVersion: null });
  const followup = { classId, studentIds: [studentId], tag: '家校沟通', dueDate: today };
  // One follow-up is shared with the class and due today, the other is private and has no due
  // date. Only the first can raise FOLLOWUP_DUE, and the difference in sharing is what the
  // colleague's view is tested on later.
  const shared = await createFollowup({ ...followup, description: '陪他调试小车', sharedWithClass: true });
  await addFollowupNote(shared.id, 1, '妈妈上早班');
  const own = await createFollowup({ ...followup, description: '只有我知道', dueDate: null, sharedWithClass: false });
  await addFollowupNote(own.id, 1, '情绪低落');

  const profile = await read();
  expect(profile.classGroupId).toBe(classId);
  expect(profile.allowedActions).toContain('PROFILE_360_MANAGE_HONORS');
  expect(profile.attendance.data).toEqual({
    windowDays: 30,
    counts: { PRESENT: 1, LATE: 1, LEAVE: 0, ABSENT: 0 },
    leavePlans: [],
  });
  // toMatchObject ignores extra fields but not extra items, so this also fixes how many scores
  // there are.
  expect(profile.grades.data?.recent).toMatchObject([
    { examTitle: '期中考试', subjectName: '语文', scoreStatus: '缺考', rawScore: null },
    { examTitle: '期中考试', subjectName: '数学', scoreStatus: '正常', rawScore: 92, fullScore: 100 },
  ]);
  expect(profile.growth.data).toMatchObject({ growthValueBalance: 35, beanBalance: 4 });
  expect(profile.growth.data?.dimensions[0]).toMatchObject({
    rawValue: 30,
    normalizedScore: 75,
    targetSource: 'CLASS',
  });
  expect(profile.growth.data?.dimensions[4]).toMatchObject({ rawValue: 5, normalizedScore: 5, targetVersion: null });
  expect(profile.growth.data?.monthlyTrend.at(-1)).toMatchObject({ month: today.slice(0, 7), growthValueDelta: 35 });
  // The note on the private follow-up was written last and so comes first; without a tag of its
  // own to set it apart, only its sensitivity tells that it isn't shared.
  expect(profile.observations.data?.items).toMatchObject([
    { value: '情绪低落', sensitivity: 'PRIVATE' },
    { label: '家校沟通', value: '妈妈上早班', sensitivity: 'ORGANIZATION' },
  ]);
  expect(profile.termComment.data).toMatchObject({ ...term, status: 'DRAFT' });
  expect(profile.keywords.data?.items).toMatchObject([{ keyword: '细心' }]);
  expect(profile.honors.data?.items.map(({ title }) => title)).toEqual(['科技节一等奖', '学习之星']);
  expect(profile.attention.data?.items).toMatchObject([
    { kind: 'ATTENDANCE_EXCEPTION', reason: '上午迟到' },
    { kind: 'FOLLOWUP_DUE', title: '跟进今天到期', reason: '陪他调试小车' },
  ]);
  // 1 exam, 2 entries, 2 follow-ups with a note each, 1 comment
  expect(profile.timeline.data?.total).toBe(8);
  // The five sources are told apart here because the total alone would not show that one of them
  // is missing.
  expect(new Set(profile.timeline.data?.items.map(({ source }) => source))).toEqual(
    new Set(['grades', 'growth', 'followup', 'observations', 'termComment']),
  );
  // The class overview must flag the same kinds in the same order, or the two pages would disagree
  // about one child.
  const { students } = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
  expect(students.find((row) => row.studentId === studentId)?.attentionKinds).toEqual(
    profile.attention.data?.items.map(({ kind }) => kind),
  );
});

test('who is added to a follow-up gets what is noted from then on, whatever changes in the list later', async () => {
  const { db } = service;
  const [first, added] = [await buildStudent(db, accountId, classId), await buildStudent(db, accountId, classId)];
  const draft = { classId, tag: null, dueDate: null, sharedWithClass: true, description: '午休时聊一聊' };
  // A new follow-up has version 1, and each note or change of the list raises it by one, which is
  // why the calls below expect 1, 2, 3 and 4 in turn.
  const { id } = await createFollowup({ ...draft, studentIds: [first] });
  await addFollowupNote(id, 1, '父母最近分居');
  await updateFollowupStudents(id, { expectedVersion: 2, studentIds: [first, added] });
  await addFollowupNote(id, 3, '两个人一起值日');
  // Saves the same two students in reverse order. This must not move the moment from which either
  // of them gets notes.
  await updateFollowupStudents(id, { expectedVersion: 4, studentIds: [added, first] });
  const notesOf = async (studentId: string) => {
    const { observations, timeline } = await read(studentId);
    return [observations.data?.items.map(({ value }) => value), timeline.data?.items.map(({ summary }) => summary)];
  };
  // The added student gets the second note and the follow-up's own description, but not the note
  // about the first student's family, which was written before.
  expect(await notesOf(added)).toEqual([['两个人一起值日'], ['两个人一起值日', '午休时聊一聊']]);
  expect((await notesOf(first))[0]).toEqual(['两个人一起值日', '父母最近分居']);
});

test('who teaches the child reads, who leads a club sees nothing, strangers are refused', async () => {
  as(colleague);
  const ofColleague = await read();
  expect(ofColleague.allowedActions).not.toContain('PROFILE_360_MANAGE_HONORS');
  expect(ofColleague.observations.data?.items).toMatchObject([{ value: '妈妈上早班' }]);
  // Searches the whole answer, since a private follow-up could also slip out through the timeline
  // or the attention items.
  expect(JSON.stringify(ofColleague)).not.toContain('只有我知道');
  expect(ofColleague.grades.state).toBe('FORBIDDEN'); // she teaches no subject of an exam
  const calm = await buildStudent(service.db, accountId, classId, { fullName: '孙逸' });
  // The colleague may not read homework, and that refusal doesn't count as a failure. Attendance
  // and follow-ups did answer and found nothing, so the state is EMPTY, with the flag telling that
  // homework was left out.
  expect((await read(calm)).attention).toMatchObject({ state: 'EMPTY', isHomeworkHidden: true });

  as(viewer);
  const ofViewer = await read();
  expect(statesOf(ofViewer)).toMatchObject({ observations: 'FORBIDDEN', growth: 'READY', attendance: 'READY' });
  expect(JSON.stringify(ofViewer)).not.toMatch(/妈妈上早班|陪他调试小车/);
  // For the same calm child the viewer gets FORBIDDEN and not EMPTY: being refused the follow-ups,
  // this teacher cannot know that nothing is wrong.
  expect((await read(calm)).attention.state).toBe('FORBIDDEN');

  as(conductor);
  // The request itself succeeds, because the club makes the conductor known to the file, but each
  // section comes back closed.
  const ofConductor = await read();
  expect(ofConductor.allowedActions).toEqual([]);
  expect(new Set(Object.values(statesOf(ofConductor)))).toEqual(new Set(['FORBIDDEN']));

  // Signed in without the school's account, so the request is refused as a whole and there are no
  // sections to look at.
  signInAs(service, await buildTeacher(service.db));
  await expect(read()).rejects.toMatchObject({ status: 403 });
  as(homeroom);
});

// Each row names a table and the sections that must become UNAVAILABLE without it.
test.each([
  ['attendance_records', ['attendance']],
  ['leave_plans', ['attendance']],
  ['scores', ['grades']],
  ['growth_ledger', ['growth']],
  ['growth_targets', ['growth']],
  ['followup_events', ['observations']],
  ['term_comments', ['termComment']],
  ['guardian_links', ['guardianBinding']],
  ['student_keywords', ['keywords']],
  ['student_honours', ['honors']],
])('without %s only %j cannot be read', async (table, broken) => {
  // Keeps the expected errors out of the test output and lets the test check that the failure was
  // logged.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const whole = statesOf(await read());
  // The name goes in through sql.raw because a table name cannot be a bound parameter.
  await service.db.execute(sql.raw(`alter table ${table} rename to broken_table`));
  try {
    const unavailable = Object.fromEntries(broken.map((name) => [name, 'UNAVAILABLE']));
    // Timeline and attention keep their state although they draw on several of these tables: the
    // earlier tests left enough for the other sources to find something.
    expect(statesOf(await read())).toEqual({ ...whole, ...unavailable });
    expect(log).toHaveBeenCalled();
  } finally {
    // Restored even when an expectation fails, or the following rows would run against a missing
    // table.
    await service.db.execute(sql.raw(`alter table broken_table rename to ${table}`));
    log.mockRestore();
  }
});

test('what needs attention is unknown, not nothing, while it cannot be read', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A student without any notes is needed here. For one with a late mark the failure would be
  // covered by what the other sources found.
  const calm = await buildStudent(service.db, accountId, classId, { fullName: '高洁' });
  await service.db.execute(sql.raw('alter table guardian_links rename to broken_table'));
  expect((await read(calm)).attention.state).toBe('UNAVAILABLE');
  await service.db.execute(sql.raw('alter table broken_table rename to guardian_links'));
  log.mockRestore();
});
