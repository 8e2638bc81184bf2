/*
 * Runs the desk against a real test service and the browser's storage, so that saving, merging and
 * conflicts are tested from end to end. Each test starts with a new teacher, class and student,
 * who holds one office in the roster but has no chart yet; the first desk that may edit creates
 * it. Failures of the network are played by replacing `fetch`, and results are compared both in
 * the desk's state and in what the service has stored.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { updateClass } from '#roster/client/classes.ts';
import { updateStudentClassPositions } from '#roster/client/students.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchCadreArchitecture, saveCadreArchitecture } from '../../../client/cadre-architecture.ts';
import { addCadreRole, editCadreNode } from '../../../model/cadre/edit-cadre-store.ts';
import { cadreStoreKey } from '../../../model/cadre/local-copy.ts';
import { type CadreDesk, createCadreDesk } from './cadre-desk.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let classId: string;
let studentId: string;

beforeEach(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  classId = await buildClass(db, homeroom.accountId, homeroom);
  studentId = await buildStudent(db, homeroom.accountId, classId);
  openTab();
  signInAs(service, homeroom);
  // This takes the student from version 1 to 2, which is why a later update in a test expects 2.
  await updateStudentClassPositions(classId, studentId, 1, ['班长']);
});
// Takes back a replaced `fetch` even if a test fails halfway.
afterEach(() => vi.unstubAllGlobals());

/**
 * Polls, because saves and answers arrive on their own time. Other outcomes than 'synced' have to
 * be named.
 */
const settled = (desk: CadreDesk, sync = 'synced') =>
  vi.waitFor(() => expect(desk.getState().sync).toBe(sync), { timeout: 10_000 });
async function open(mayEdit = true) {
  const desk = createCadreDesk(classId, '初二3班');
  const close = desk.open(Promise.resolve(mayEdit));
  // With no chart stored, a user who may not edit can't create one, and the desk ends as
  // 'disabled'.
  await settled(desk, mayEdit ? 'synced' : 'disabled');
  return { desk, close };
}
/**
 * Asks the service itself, past the desk, so a change that is only shown or kept locally doesn't
 * count.
 */
const stored = async () => (await fetchCadreArchitecture(classId, '')).store;
const note = { nodeId: 'core', part: 'annotation' } as const;
/** Lets the next save arrive, but not its answer. */
function loseAnswer() {
  const send = globalThis.fetch;
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    // The request really goes out first: the service has the save, and only the desk doesn't know
    // it.
    await send(...request);
    // Puts the former `fetch` back before throwing, so that just one answer is lost.
    vi.stubGlobal('fetch', send);
    throw new TypeError('Failed to fetch');
  });
}

test('the first to open the chart makes it, with the officers that the roster knows', async () => {
  const { desk } = await open();
  expect(desk.getState().store.assignments).toEqual({ 班长: [studentId] });
  // Changes the roster behind the desk's back. The desk learns of this holder only from the answer
  // to its next save.
  await updateStudentClassPositions(classId, studentId, 2, ['班长', '领读员']);
  await desk.edit((store) => addCadreRole(store, 'learning', '领读员'));
  expect(desk.getState().store.assignments.领读员).toEqual([studentId]);
  // Nobody holds this position, so the answer brings no holder and the two copies must still be
  // equal.
  await desk.edit((store) => addCadreRole(store, 'learning', '记录员'));
  expect(desk.getState().store).toEqual(await stored());
});

test('who may not edit sees the roster’s officers and uploads nothing', async () => {
  const { desk } = await open(false);
  desk.takeRoster([{ id: studentId, classPositions: ['班长', '数学科代表'] }]);
  expect(desk.getState().store.assignments).toEqual({ 班长: [studentId], 数学科代表: [studentId] });
  expect(await stored()).toBeNull();
});

test('what is typed is saved when the page is left, and read by the next one', async () => {
  // A browser that has never read this chart has nothing to show, hence 'opening'; further down
  // the same call gives 'loading'.
  expect(createCadreDesk(classId, '初二3班').getState().sync).toBe('opening');
  const { desk, close } = await open();
  desk.type(note, '每月述职 ');
  // Leaves before the typing pause is over: closing itself has to save the text. The next desk
  // waits for that save before it reads, and finds the text without its trailing blank.
  close();
  // What this browser has seen is shown while it is read again.
  expect(createCadreDesk(classId, '初二3班').getState().sync).toBe('loading');
  const next = await open();
  expect(next.desk.getState().store.groups[0]?.annotation).toBe('每月述职');
});

test('a save without an answer is repeated before the next change, and is no conflict', async () => {
  const { desk } = await open();
  loseAnswer();
  expect(await desk.edit((store) => addCadreRole(store, 'core', '记录员'))).toBe(false);
  expect(desk.getState().sync).toBe('pending');
  // Two saves run here: the unanswered one again, with its old idempotency key, and then the chart
  // with both positions. Were the newer chart sent first, its old version number would look like a
  // conflict.
  expect(await desk.edit((store) => addCadreRole(store, 'core', '领操员'))).toBe(true);
  expect((await stored())?.customRoles).toEqual(['记录员', '领操员']);
});

test('of two teachers the second is told, and takes over what is there', async () => {
  // Both desks are open before either edits, so they hold the same version.
  const [{ desk }, { desk: other }] = [await open(), await open()];
  await desk.edit((store) => addCadreRole(store, 'core', '记录员'));
  // Both changed the list of custom positions, which can't be merged; a change to different parts
  // would go through, as the next test shows.
  expect(await other.edit((store) => addCadreRole(store, 'core', '领操员'))).toBe(false);
  expect(other.getState().sync).toBe('conflict');
  await other.adoptShared();
  expect(other.getState()).toMatchObject({ sync: 'synced', store: { customRoles: ['记录员'] } });
});

test('who renames the class elsewhere goes on in the chart that is open', async () => {
  const { desk } = await open();
  // Renaming the class also renames the initial node in the stored chart and raises its version.
  // The desk's save is refused at first, then merged with the new name and sent again.
  await updateClass(classId, { name: '初三3班', expectedVersion: 1 });
  expect(await desk.edit((store) => editCadreNode(store, 'annotation', 'core', '每月述职', ''))).toBe(true);
  // `toMatchObject` compares the length of arrays, so the empty objects stand for the other three
  // groups.
  expect(await stored()).toMatchObject({
    initialNode: { label: '初三3班' },
    groups: [{ annotation: '每月述职' }, {}, {}, {}],
  });
  expect(desk.getState().store).toEqual(await stored());
});

test('a typed text stays in its field while other saves run, and a blank name is never saved', async () => {
  const { desk } = await open();
  const key = 'node:core:rename';
  desk.type({ nodeId: 'core', part: 'rename' }, '班委 ');
  // Saves '班委' without the blank. As that differs from the typed '班委 ' and the field still has the
  // focus, the typed text stays.
  expect(desk.flush()).toBe(true);
  expect(desk.getState().typed).toEqual({ [key]: '班委 ' }); // its blank may be followed by more
  // A blank name leaves the queue at once, so neither a timer nor a flush can save it, and the
  // name saved before remains.
  desk.type({ nodeId: 'core', part: 'rename' }, ' ');
  expect(desk.getState()).toMatchObject({ autosave: 'error', editError: '节点名称不能为空' });
  // With nothing waiting, leaving the field drops the blank text and the error with it.
  desk.leave({ nodeId: 'core', part: 'rename' });
  expect(desk.getState()).toMatchObject({ typed: {}, autosave: 'idle', editError: '' });
  await settled(desk);
  expect((await stored())?.groups[0]?.label).toBe('班委');
});

test('a copy that cannot be read stops editing and stays', async () => {
  // Valid JSON of a version that the loader doesn't know.
  const broken = JSON.stringify({ version: 4 });
  window.localStorage.setItem(cadreStoreKey(classId), broken);
  const desk = createCadreDesk(classId, '');
  const close = desk.open(Promise.resolve(true));
  await settled(desk, 'disabled');
  expect(desk.getState().readError).toBe('班干部配置版本无法识别，原数据已保留');
  // `edit` throws at once and doesn't return a rejected promise, so the call is wrapped in a
  // function.
  expect(() => desk.edit((store) => store)).toThrow('班干部配置版本无法识别');
  close();
  expect(await stored()).toBeNull();
  // The text must be unchanged to the letter: neither opening nor closing may write over it.
  expect(window.localStorage.getItem(cadreStoreKey(classId))).toBe(broken);
});

/** The service answers nothing while `work` runs. */
async function offline<Result>(work: () => Promise<Result>): Promise<Result> {
  const send = globalThis.fetch;
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('Failed to fetch')));
  // Restores `fetch` whether `work` succeeds or fails, and only once its promise has settled.
  return work().finally(() => vi.stubGlobal('fetch', send));
}
/** Opens without the service, and types the note of 班级核心. */
const noteOffline = (text: string) =>
  offline(async () => {
    const desk = createCadreDesk(classId, '');
    const close = desk.open(Promise.resolve(true));
    // 'error' means working on the local copy. This needs an earlier opening in the same browser,
    // without which the state would be 'unread'.
    await settled(desk, 'error');
    // Resolves without a request, since the service's copy is not in use; the change stays in this
    // browser.
    await desk.edit((store) => editCadreNode(store, 'annotation', 'core', text, ''));
    close();
  });

test('a chart that nobody could tell is not replaced by the default one', async () => {
  await offline(async () => {
    const desk = createCadreDesk(classId, '');
    desk.open(Promise.resolve(true));
    // Nothing was read here before, so there is no copy to fall back on, and the default chart
    // must not pass for the real one.
    await settled(desk, 'unread');
  });
});

test('what was changed without the service is sent later, beside what a colleague changed', async () => {
  // Leaves the service's chart in the browser as the common base, against which both sides'
  // changes are told apart later.
  const first = await open();
  first.close();
  await noteOffline('每月述职');
  const sent = (await stored()) as NonNullable<Awaited<ReturnType<typeof stored>>>;
  const others = editCadreNode(sent, 'rename', 'culture', '文体部', '');
  // The version of the first desk still holds, because the note typed offline never reached the
  // service.
  await saveCadreArchitecture({ classId, expectedVersion: first.desk.getState().version, store: others });

  const { desk } = await open();
  await settled(desk);
  // The note and the new label touch different groups, so both survive the merge and are sent.
  expect((await stored())?.groups).toMatchObject([{ annotation: '每月述职' }, {}, {}, { label: '文体部' }]);
  expect(desk.getState().store).toEqual(await stored());
});

test('where both changed the same she is asked, and nothing is put over hers before', async () => {
  const first = await open();
  first.close();
  await noteOffline('每月述职');
  // Starts from the same base and changes the same note, so neither side can simply go on top.
  const others = editCadreNode(first.desk.getState().store, 'annotation', 'core', '每周述职', '');
  await saveCadreArchitecture({ classId, expectedVersion: first.desk.getState().version, store: others });

  // Not by `open()`, which waits for 'synced': this desk stops at 'conflict'.
  const desk = createCadreDesk(classId, '');
  desk.open(Promise.resolve(true));
  await settled(desk, 'conflict');
  expect(desk.getState().store.groups[0]?.annotation).toBe('每月述职');
  await desk.adoptShared();
  expect(desk.getState()).toMatchObject({ sync: 'synced', store: others });
  // After adopting, the refused note is gone from the browser too; otherwise this opening would
  // meet the same conflict again.
  expect((await open()).desk.getState().store).toEqual(others);
});
