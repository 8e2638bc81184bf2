/*
 * Runs the duty roster client against a test service with one teacher, one class and one student.
 * The tests share that class and build on each other: the first creates the roster, and the later
 * ones read it from the context with whatever version it has by then. They cover rival saves,
 * snapshots, refused layouts and rosters made from a published template. The template test builds
 * a second class, since the first already has its roster.
 */
import { randomUUID } from 'node:crypto';
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { takeOffline } from '#console/service/public-resources/public-resources.ts';
import { publishRevision } from '#console/service/public-resources/sample.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  applyDutyRosterSnapshot,
  createDutyRoster,
  createDutyRosterFromResource,
  createDutyRosterSnapshot,
  deleteDutyRosterSnapshot,
  getDutyRosterContext,
  listDutyRosterSnapshots,
  renameDutyRosterSnapshot,
  saveDutyRosterGrid,
} from '../../client/duty-rosters.ts';
import { checkDutyTemplate } from '../../client/duty-template.ts';
import type { DutyRosterGrid } from '../../contract/duty-roster.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let classId: string;
let studentId: string;

beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  classId = await buildClass(db, homeroom.accountId, homeroom);
  studentId = await buildStudent(db, homeroom.accountId, classId, { fullName: '孙逸', studentNo: '07' });
  signInAs(service, homeroom);
});

/**
 * The second task holds a line break, so the comparisons below also show that a row of two lines
 * comes back unchanged.
 */
const layout = { tasks: ['扫地', '擦黑板\n整理讲台'], rules: '', remarks: '', cellNotes: [], colour: 'green' };
/**
 * One duty on weekday 1 for each id passed in; without ids the roster has a layout but no
 * assignments.
 */
const grid = (name = '卫生值日表', ...studentIds: string[]): DutyRosterGrid => ({
  name,
  layout,
  assignments: studentIds.map((id) => ({ studentId: id, weekday: 1, task: '扫地', note: null })),
});
const draft = () => ({ classId, name: '卫生值日表', startDate: '2026-09-01' });
const context = () => getDutyRosterContext(classId);

test('of two teachers who save a roster the second is told', async () => {
  // Both calls start before either is awaited. Which of them wins is open, so the outcomes are
  // sorted before they are compared.
  const made = await Promise.allSettled([1, 2].map(() => createDutyRoster({ ...draft(), cycleDays: 5 })));
  expect(made.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const { roster } = await context();
  expect(roster).toMatchObject({ cycleDays: 5, version: 1, layout: null });

  // A well-formed id that belongs to no student of the class. The save accepts it, and the context
  // below gives it an empty name.
  const stranger = '00000000-0000-4000-8000-000000000000';
  const saved = await saveDutyRosterGrid(roster?.id ?? '', 1, grid('新的标题', studentId, stranger));
  expect(saved).toEqual({ version: 2 });
  // The save above has raised the version from 1 to 2, so a second save that still names 1 is
  // refused.
  await expect(saveDutyRosterGrid(roster?.id ?? '', 1, grid('另一位老师'))).rejects.toMatchObject({
    status: 409,
    code: 'VERSION_CONFLICT',
    message: '值日表已在别处更新，请刷新后重试',
  });

  // Once the student has left, the assignment still shows the name, because names are looked up
  // among all memberships, while the list of students holds active ones and is empty.
  await service.db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, studentId));
  expect(await context()).toMatchObject({
    roster: { name: '新的标题', version: 2, layout },
    assignments: [{ studentId, fullName: '孙逸' }, { fullName: '' }],
    students: [],
  });
});

test('a snapshot brings back layout and students, not the title', async () => {
  const { roster } = await context();
  await createDutyRosterSnapshot({ classId, ...grid('秋季', studentId) });
  await createDutyRosterSnapshot({ classId, ...grid('多余') });
  // Snapshots come newest first, so the one made last is at the front.
  const [extra, autumn] = await listDutyRosterSnapshots(classId);
  await deleteDutyRosterSnapshot(extra?.id ?? '');
  // The service function stores the name as it gets it, so the spaces must be gone before the call
  // reaches it.
  await renameDutyRosterSnapshot(autumn?.id ?? '', ' 秋季学期 ');
  expect(await listDutyRosterSnapshots(classId)).toMatchObject([{ name: '秋季学期', layout }]);

  // The roster stands at version 2 after the first test and this save makes it 3. Applying with 2
  // is then refused, and applying with 3 gives 4.
  const { version } = await saveDutyRosterGrid(roster?.id ?? '', roster?.version ?? 0, grid('冬季'));
  await expect(applyDutyRosterSnapshot(autumn?.id ?? '', version - 1)).rejects.toMatchObject({
    code: 'VERSION_CONFLICT',
  });
  expect(await applyDutyRosterSnapshot(autumn?.id ?? '', version)).toEqual({ version: version + 1 });
  // The title comes from the last save and the assignment from the snapshot, which had been taken
  // under another title.
  expect(await context()).toMatchObject({ roster: { name: '冬季' }, assignments: [{ studentId }] });
});

// Each case spoils one field of a layout that is otherwise valid, and the version sent is the
// current one, so a 400 can be blamed on that field alone.
test.each([
  ['a row twice', { tasks: ['扫地', '扫地'] }],
  ['21 rows', { tasks: Array.from({ length: 21 }, (_, index) => `第${index}行`) }],
  ['an empty row', { tasks: ['扫地', ' '] }],
  ['rules without end', { rules: '静'.repeat(2001) }],
])('%s can not be saved', async (_, change) => {
  const { roster } = await context();
  const refused = saveDutyRosterGrid(roster?.id ?? '', roster?.version ?? 0, {
    ...grid(),
    layout: { ...layout, ...change },
  });
  await expect(refused).rejects.toMatchObject({ status: 400 });
});

test('a template makes an empty roster where there is none, as long as it is the published one', async () => {
  const other = await buildClass(service.db, homeroom.accountId, homeroom, { name: '初二4班' });
  // Six days instead of the five used elsewhere, so that the number in the new roster can be
  // traced to the template.
  const toolTemplate = { kind: 'DUTY_ROSTER', schemaVersion: 1, cycleDays: 6, layout } as const;
  const first = await publishRevision(service.db, { title: '值日表', toolTemplate });
  const create = ({ id, revisionId }: typeof first) =>
    createDutyRosterFromResource({ ...draft(), resourceId: id, revisionId, classId: other }, randomUUID());
  // Publishing revision 2 of the same resource outdates the first one, although its id is still
  // known to the test.
  const next = await publishRevision(
    service.db,
    { title: '六天值日表', toolTemplate },
    { resourceId: first.id, revisionNo: 2 },
  );
  const isGone = '模板已更新或下架，请返回资源页查看当前版本。';
  await expect(create(first)).rejects.toThrow(isGone);
  await expect(checkDutyTemplate(first.slug, first.revisionId)).rejects.toThrow(isGone);
  expect(await checkDutyTemplate(next.slug, next.revisionId)).toMatchObject({
    title: '六天值日表',
    cycleDays: 6,
    layout,
  });

  await create(next);
  expect(await getDutyRosterContext(other)).toMatchObject({ roster: { cycleDays: 6, layout }, assignments: [] });
  // The template is still current here; the refusal comes from the class, which has had a roster
  // since the line before.
  await expect(create(next)).rejects.toMatchObject({ status: 409 });
  await takeOffline(service.db, next.id);
  // The class still has its roster, yet the message is about the template, because the template is
  // read before the insert is tried.
  await expect(create(next)).rejects.toThrow(isGone);
});
