/*
 * Checks that the chart of class officers and the positions in the roster stay in step, whichever
 * of them is changed. The tests call the client functions against a running test service and read
 * both sides back. Each starts with a fresh class of three students, in which one already holds
 * two offices and no chart has been saved. Versions are passed as plain numbers, so the order of
 * the saves within a test matters.
 */
import { and, eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { commitStudentImport, precheckStudentImport } from '#roster/client/student-import.ts';
import {
  archiveStudent,
  listClassStudents,
  restoreStudent,
  updateStudentClassPositions,
} from '#roster/client/students.ts';
import { toImportRows } from '#roster/model/import/import-rows.ts';
import { parsePastedTable } from '#roster/model/import/pasted-table.ts';
import { mapSheet } from '#roster/model/import/student-table.ts';
import { removeStudents } from '#roster/service/remove-students.ts';
import { classMemberships, classStaff } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { forgettings } from '#start/service/areas.ts';
import { fetchCadreArchitecture, saveCadreArchitecture } from '../../client/cadre-architecture.ts';
import { type CadreStore, createDefaultCadreStore } from '../../model/cadre/cadre-store.ts';
import { addCadreRole } from '../../model/cadre/edit-cadre-store.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let classId: string;
let ids: Record<string, string>;

// Students are numbered 1 to 3 in the order of the list; the import test relies on 孙逸 being number
// 2.
beforeEach(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  classId = await buildClass(db, homeroom.accountId, homeroom);
  ids = {};
  for (const [index, name] of ['陈思远', '孙逸', '李雨桐'].entries()) {
    const student = { fullName: name, studentNo: String(index + 1) };
    ids[name] = await buildStudent(db, homeroom.accountId, classId, student);
  }
  await holds('陈思远', ['班长', '数学科代表']);
  signInAs(service, homeroom);
});

const idOf = (name: string) => ids[name] as string;
/**
 * Writes the positions straight into the table, past the service, so the chart doesn't hear of
 * them. The query runs when it is awaited.
 */
const holds = (name: string, classPositions: string[]) =>
  service.db
    .update(classMemberships)
    .set({ classPositions })
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.studentId, idOf(name))));
/**
 * Without a key every call is a save of its own; with one, a repeat is answered as a replay.
 */
const save = (store: CadreStore, expectedVersion: number, idempotencyKey?: string) =>
  saveCadreArchitecture({ classId, expectedVersion, store, idempotencyKey });
const read = () => fetchCadreArchitecture(classId, '');
const storeOf = ({ store }: { store: CadreStore | null }) => store as CadreStore;
async function rosterRow(name: string, inClass = classId) {
  const students = await listClassStudents(inClass);
  return students.find(({ id }) => id === idOf(name));
}
const offices = async (name: string, inClass?: string) => (await rosterRow(name, inClass))?.classPositions;

test('the first chart knows who holds an office already, and a later position too', async () => {
  expect(await read()).toEqual({ classId, version: 0, store: null, updatedAt: null });
  await holds('李雨桐', ['领读员']);
  // Only 孙逸 is named here. The other three assignments expected below come from the positions in
  // the roster.
  const sent = { ...createDefaultCadreStore('初二3班'), assignments: { 学习委员: [idOf('孙逸')] } };
  const first = await save(sent, 0);
  expect(first).toMatchObject({ version: 1, idempotentReplay: false });
  expect(storeOf(first).assignments).toEqual({
    班长: [idOf('陈思远')],
    学习委员: [idOf('孙逸')],
    数学科代表: [idOf('陈思远')],
    领读员: [idOf('李雨桐')],
  });
  // Both offices are missing from the default chart, so they become custom roles. The subject
  // representative joins the learning group, while 领读员 gets a new group at the end.
  expect(storeOf(first).customRoles).toEqual(['数学科代表', '领读员']);
  expect(storeOf(first).groups.find(({ id }) => id === 'learning')?.roles).toContain('数学科代表');
  expect(storeOf(first).groups.at(-1)).toMatchObject({ label: '自定义岗位', roles: ['领读员'] });
  expect(await offices('孙逸')).toEqual(['学习委员']);

  await holds('李雨桐', ['领读员', '安全员']);
  // The chart has a former version now, so the roster isn't taken over as a whole. Still, a role
  // that is new to the chart finds the student who holds it already.
  const second = await save(addCadreRole(storeOf(first), 'service', '安全员'), 1);
  expect(storeOf(second).assignments.安全员).toEqual([idOf('李雨桐')]);
  expect(await offices('陈思远')).toEqual(['班长', '数学科代表']);
});

test('a save changes in the roster only what it gives and takes', async () => {
  const long = '校园文化建设与宣传工作协调小组联络负责同学';
  const chart = storeOf(await save(addCadreRole(createDefaultCadreStore(''), 'core', long), 0));
  // One save that takes 班长 from 陈思远, gives her 副班长 and names an id that belongs to no student. The
  // chart keeps that id as sent.
  const assignments = { ...chart.assignments, [long]: [idOf('孙逸')], 副班长: [idOf('陈思远'), 'gone'], 班长: [] };
  const saved = await save({ ...chart, assignments }, 1);
  expect(storeOf(saved).assignments).toEqual(assignments);
  // 数学科代表 was neither given nor taken, so it stays, and the new office comes after it.
  expect(await offices('陈思远')).toEqual(['数学科代表', '副班长']);
  expect(await offices('孙逸')).toEqual([]); // too long for the roster

  // With twelve positions the roster has no room for a thirteenth. The chart still records her as
  // 班长, and her twelve stay as they were.
  const full = Array.from({ length: 12 }, (_, index) => `职务${index}`);
  await holds('李雨桐', full);
  const crowded = { ...assignments, 班长: [idOf('李雨桐')] };
  await save({ ...chart, assignments: crowded }, 2);
  expect(await offices('李雨桐')).toEqual(full);
  expect(storeOf(await read()).assignments).toEqual(crowded);
});

test('what the roster gives or takes shows in the chart, and an older chart cannot undo it', async () => {
  const chart = storeOf(await save(createDefaultCadreStore(''), 0));
  const row = await rosterRow('孙逸');
  // 班长 is a role of the chart and 领读员 is not, so just the first one reaches the assignments.
  await updateStudentClassPositions(classId, idOf('孙逸'), row?.membershipVersion ?? 0, ['班长', '领读员']);
  const followed = await read();
  expect(followed.version).toBe(2);
  expect(storeOf(followed).assignments.班长).toEqual([idOf('陈思远'), idOf('孙逸')]);
  // The chart read at version 1 lacks 孙逸 as 班长. Saving it would take the office from her again, so
  // the raised version has to refuse it.
  await expect(save(chart, 1)).rejects.toMatchObject({ status: 409, code: 'VERSION_CONFLICT' });

  // Read again for the membership version as it stands after the first update.
  const other = await rosterRow('孙逸');
  await updateStudentClassPositions(classId, idOf('孙逸'), other?.membershipVersion ?? 0, ['班长']);
  expect((await read()).version).toBe(2); // no position of the chart
});

test('an officer who was archived and comes back holds what the chart still gives her', async () => {
  const chart = storeOf(await save(createDefaultCadreStore(''), 0));
  const studentId = idOf('陈思远');
  // A second class with a chart of its own shows that the return to one class leaves the offices
  // in the other alone.
  const clubId = await buildClass(service.db, homeroom.accountId, homeroom, { name: '合唱团', type: 'CLUB' });
  await service.db
    .insert(classMemberships)
    .values({ classId: clubId, classType: 'CLUB', studentId, classPositions: ['学习委员'] });
  await saveCadreArchitecture({ classId: clubId, expectedVersion: 0, store: createDefaultCadreStore('') });
  await archiveStudent(studentId, { expectedStudentVersion: 1, reason: '转学' });
  const vacant = { ...chart.assignments, 数学科代表: [] };
  // Version 1 still fits, so archiving her did not change the chart. This save takes one of her
  // two offices while she is away.
  await save({ ...chart, assignments: vacant }, 1);
  await restoreStudent(studentId, { targetClassId: classId, expectedStudentVersion: 2, reason: '转回' });
  expect(storeOf(await read()).assignments).toEqual(vacant);
  // Of 班长 and 数学科代表 she gets back the one the chart still assigns to her; what she held when she
  // left doesn't count.
  expect(await offices('陈思远')).toEqual(['班长']);
  expect(await offices('陈思远', clubId)).toEqual(['学习委员']);
});

test('an imported list fills the chart', async () => {
  await save(createDefaultCadreStore(''), 0);
  // Row 2 matches a student of the class, and row 9 is somebody new. The import thus has to fill
  // the chart both for a member and for a newcomer.
  const { sheets, fingerprint } = await parsePastedTable('学号\t姓名\t班级职务\n2\t孙逸\t体育委员\n9\t沈清\t班长');
  const { mapping, ...table } = mapSheet(sheets[0] as (typeof sheets)[number]);
  const rows = await toImportRows({ ...table, rowRefs: [] }, mapping, 'UPDATE');
  const { taskId } = await precheckStudentImport({
    templateVersion: '',
    sourceFingerprint: fingerprint,
    classId,
    rows,
  });
  await commitStudentImport(taskId);
  const { assignments } = storeOf(await read());
  expect(assignments.体育委员).toEqual([idOf('孙逸')]);
  // The newcomer's id is made by the import, so the test can only say that it isn't that of 孙逸.
  // She stands beside the former holder and doesn't replace him or her.
  expect(assignments.班长).toEqual([idOf('陈思远'), expect.not.stringMatching(idOf('孙逸'))]);
});

test('a repeated save is done once, and does not take over what a colleague saved since', async () => {
  const chart = createDefaultCadreStore('');
  await save(chart, 0, 'lost-answer-1');
  // Raises the chart to version 2 between the first save and its repeat.
  await save({ ...chart, history: [] }, 1);
  // Without the key this would be a conflict, as version 0 is long past. The repeat gets version
  // 1, that of its own save, and the chart stays at 2.
  expect(await save(chart, 0, 'lost-answer-1')).toMatchObject({ version: 1, idempotentReplay: true });
  expect((await read()).version).toBe(2);

  // Nor does it show the present chart to who has been removed since.
  await service.db.update(classStaff).set({ status: 'REMOVED' }).where(eq(classStaff.classId, classId));
  // The right to the class is checked even for a repeat that was answered before.
  await expect(save(chart, 0, 'lost-answer-1')).rejects.toMatchObject({ status: 403 });
});

test('a broken chart is refused in words', async () => {
  // The other departments now hang from a top node that is gone. The reader's own message has to
  // reach the client, with status 400.
  const broken = { ...createDefaultCadreStore(''), initialNode: null };
  await expect(save(broken, 0)).rejects.toMatchObject({ status: 400, message: '部门的上级节点不存在' });
});

test('a deleted student leaves the chart and its history', async () => {
  const name = '陈思远';
  // The history holds both her name and her id, the snapshot just her id. As const keeps the
  // action a literal type.
  const entry = {
    id: '1',
    role: '班长',
    studentId: idOf(name),
    studentName: name,
    action: 'appointed',
    at: '',
  } as const;
  const snapshot = { id: '1', name: '上学期', createdAt: '', assignments: { 班长: [idOf(name)] } };
  await save({ ...createDefaultCadreStore(''), history: [entry], snapshots: [snapshot] }, 0);
  await removeStudents(service.db, [idOf(name)], forgettings);
  // Searching the whole answer as text catches a trace in any field, not just in the assignments.
  expect(JSON.stringify(await read())).not.toMatch(new RegExp(`${name}|${idOf(name)}`));
});
