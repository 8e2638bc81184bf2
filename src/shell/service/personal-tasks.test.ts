import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { refuseWrites } from '#core/request/assistant-writes.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { runTestService } from '#service/testing.ts';
import type { PersonalTask } from '../personal/tasks/personal-task.ts';
import { type NewPersonalTask, PersonalTasks } from '../personal/tasks/personal-tasks.ts';
import { appendPersonalTasks, listPersonalTasks, patchPersonalTask } from '../personal/tasks/task-client.ts';

const service = runTestService();

let teacher: BuiltTeacher;
beforeEach(async () => {
  openTab();
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
});
afterEach(() => vi.unstubAllGlobals());

const newTask = (id: string, fields: Partial<PersonalTask> = {}): NewPersonalTask => ({
  id,
  title: id,
  dueOn: '2026-09-02',
  priority: 'P2',
  category: '待办',
  classId: null,
  className: null,
  remark: null,
  attachments: [],
  ...fields,
});

/** A screen with the list, once it has read it. */
async function openScreen() {
  const list = new PersonalTasks(String(teacher.userId));
  const close = list.open();
  await settled(list);
  return { list, close, titles: () => list.view().tasks.map(({ title }) => title) };
}
const settled = (list: PersonalTasks) => vi.waitFor(() => expect(list.view().sync).not.toMatch(/loading|saving/));

test('what is made here waits for the teacher and then reaches every device', async () => {
  const { list, titles } = await openScreen();
  expect(list.view().sync).toBe('synced');
  for (const id of ['a', 'b', 'c']) list.create(newTask(id));
  list.edit('b', { completed: true });
  expect(list.view().sync).toBe('local');
  expect((await listPersonalTasks()).items).toEqual([]);

  const shown = titles();
  await list.submit('test');
  expect(list.view()).toMatchObject({ sync: 'synced', failure: '' });
  expect(titles()).toEqual(shown);
  expect((await openScreen()).list.view().tasks.find(({ id }) => id === 'b')).toMatchObject({ completed: true });

  signInAs(service, await buildTeacher(service.db));
  expect((await listPersonalTasks()).items).toEqual([]);
});

test('the assistant leaves no draft that would be sent later; what the teacher ticked right before is kept', async () => {
  const { list } = await openScreen();
  for (const id of ['a', 'b']) list.create(newTask(id));
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  list.complete('a');
  const allowWrites = refuseWrites(() => {});
  expect(list.create(newTask('c'))).toBe(false);
  list.complete('b');
  list.edit('b', { title: '照办' });
  vi.runAllTimers();
  vi.useRealTimers();
  allowWrites();
  const states = list.view().tasks.map(({ title, completed }) => [title, completed]);
  expect(Object.fromEntries(states)).toEqual({ a: true, b: false });
});

test('what changes while the list is on its way stays', async () => {
  const { list, titles } = await openScreen();
  list.create(newTask('a'));
  list.create(newTask('b'));
  const submitted = list.submit('test');
  list.create(newTask('c'));
  list.edit('a', { title: '改过的' });
  await submitted;
  expect(list.view().sync).toBe('local');
  expect(titles().sort()).toEqual(['b', 'c', '改过的']);

  await patchPersonalTask('a', { remark: '别处加的' }, (await listPersonalTasks()).version, 'elsewhere-1');
  const loaded = list.load();
  list.create(newTask('d'));
  await loaded;
  await list.submit('test');
  expect(list.view().sync).toBe('synced');
  expect(titles().sort()).toEqual(['b', 'c', 'd', '改过的']);
  expect(list.view().tasks.find(({ id }) => id === 'a')).toMatchObject({ title: '改过的', remark: '别处加的' });
});

test('two screens side by side lose nothing of each other', async () => {
  const [one, other] = [await openScreen(), await openScreen()];
  one.list.create(newTask('a'));
  other.list.create(newTask('b'));
  one.list.edit('b', { remark: '从第一个窗口' });
  other.list.edit('b', { title: 'b2' });
  for (const { titles } of [one, other]) expect(titles().sort()).toEqual(['a', 'b2']);

  await one.list.submit('test');
  expect(other.titles().sort()).toEqual(['a', 'b2']);
  await settled(other.list);
  expect(other.list.view().sync).toBe('synced');
  expect(other.list.view().tasks.find(({ id }) => id === 'b')).toMatchObject({ remark: '从第一个窗口' });
});

test('a newer change from another device is not undone by a draft of something else', async () => {
  const { list } = await openScreen();
  list.create(newTask('a'));
  list.create(newTask('b'));
  await list.submit('test');
  const { version } = await listPersonalTasks();
  list.edit('a', { title: 'a2' });
  await patchPersonalTask('a', { completed: true }, version, 'elsewhere-1');
  await patchPersonalTask('b', { completed: true }, version + 1, 'elsewhere-2');

  await list.submit('test');
  expect((await listPersonalTasks()).items.map(({ title, completed }) => [title, completed])).toEqual([
    ['b', true],
    ['a2', true],
  ]);
});

test('what another device has changed can be changed back here, also in a task with a draft', async () => {
  const { list } = await openScreen();
  list.create(newTask('a'));
  await list.submit('test');
  list.edit('a', { remark: '带印章' });
  await patchPersonalTask('a', { completed: true }, (await listPersonalTasks()).version, 'elsewhere-1');
  await list.load();
  expect(list.view().tasks).toMatchObject([{ completed: true, remark: '带印章' }]);

  list.edit('a', { completed: false });
  expect(list.view().tasks).toMatchObject([{ completed: false, remark: '带印章' }]);
  await list.submit('test');
  expect((await listPersonalTasks()).items).toMatchObject([{ completed: false, remark: '带印章' }]);
});

test('a submit that breaks off keeps the drafts, and the next one adds nothing twice', async () => {
  const { list } = await openScreen();
  list.create(newTask('a'));
  list.edit('a', { completed: true });
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (path: string, init?: RequestInit) =>
    init?.method === 'PATCH' ? Promise.reject(new TypeError('Failed to fetch')) : fetch(path, init),
  );
  await list.submit('test');
  expect(list.view()).toMatchObject({ sync: 'error', tasks: [{ id: 'a', completed: true }] });
  expect((await listPersonalTasks()).items).toMatchObject([{ id: 'a', completed: false }]);

  vi.stubGlobal('fetch', fetch);
  await list.submit('test');
  expect(list.view().sync).toBe('synced');
  expect((await listPersonalTasks()).items).toMatchObject([{ id: 'a', completed: true }]);
});

test('what arrived before a submit broke off is not sent again over newer changes', async () => {
  const { list } = await openScreen();
  for (const id of ['b', 'a']) list.create(newTask(id));
  const { fetch } = globalThis;
  const submitBut = async (isLost: (path: string, method?: string) => boolean) => {
    vi.stubGlobal('fetch', async (path: string, init?: RequestInit) => {
      const answer = await fetch(path, init);
      if (isLost(path, init?.method)) throw new TypeError('Failed to fetch');
      return answer;
    });
    await list.submit('test');
    expect(list.view().sync).toBe('error');
    vi.stubGlobal('fetch', fetch);
  };
  await submitBut((_, method) => method === 'POST');
  await patchPersonalTask('a', { remark: '别处加的' }, (await listPersonalTasks()).version, 'elsewhere-1');

  list.edit('a', { completed: true });
  list.edit('b', { title: 'b2' });
  await submitBut((path) => path.endsWith('/b'));
  list.edit('a', { completed: false });
  await list.submit('test');
  expect((await listPersonalTasks()).items).toMatchObject([
    { id: 'a', completed: false, remark: '别处加的' },
    { title: 'b2' },
  ]);
});

test('a submit that breaks off because another tab was quicker hides nothing', async () => {
  const [one, other] = [await openScreen(), await openScreen()];
  one.list.create(newTask('a'));
  let quicker: Promise<void> | undefined;
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (path: string, init?: RequestInit) => {
    if (!new Headers(init?.headers).get('Idempotency-Key')?.startsWith('slower')) return fetch(path, init);
    await quicker;
    throw new TypeError('Failed to fetch');
  });
  const slower = other.list.submit('slower');
  quicker = one.list.submit('quicker');
  await slower;
  expect(other.list.view()).toMatchObject({ sync: 'error', tasks: [{ id: 'a' }] });
});

test('a browser without room says so, and the change can still be submitted', async () => {
  const { list, titles } = await openScreen();
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  list.create(newTask('a'));
  list.create(newTask('b'));
  expect(list.view()).toMatchObject({ sync: 'local', isKept: false });
  expect((await openScreen()).list.view()).toMatchObject({ sync: 'local', isKept: false });
  expect(titles().sort()).toEqual(['a', 'b']);
  await list.submit('test');
  expect(list.view()).toMatchObject({ sync: 'synced', isKept: true });
  expect((await listPersonalTasks()).items).toHaveLength(2);
});

test('a completion can be undone for five seconds, and is dropped when the screen is left', async () => {
  const { list, close } = await openScreen();
  for (const id of ['a', 'b', 'c']) list.create(newTask(id));
  vi.useFakeTimers();
  list.complete('a');
  list.complete('b');
  vi.advanceTimersByTime(3000);
  list.complete('a');
  list.undo('b');
  vi.advanceTimersByTime(2000);
  list.complete('c');
  const done = () => list.view().tasks.flatMap(({ id, completed }) => (completed ? [id] : []));
  expect([done(), [...list.view().pending]]).toEqual([['a'], ['c']]);
  close();
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  expect(done()).toEqual(['a']);
});

test('a write under an old version is refused, and an id is taken once for each teacher', async () => {
  const { version } = await appendPersonalTasks([{ ...newTask('a'), completed: false }], 'append-1');
  await appendPersonalTasks([{ ...newTask('a', { title: '又一次' }), completed: false }], 'append-2');
  expect((await listPersonalTasks()).items.map(({ title }) => title)).toEqual(['a']);
  await expect(patchPersonalTask('a', { title: 'x' }, version, 'patch-001')).rejects.toMatchObject({
    status: 409,
    code: 'VERSION_CONFLICT',
  });

  signInAs(service, await buildTeacher(service.db));
  await appendPersonalTasks([{ ...newTask('a', { title: '别人的' }), completed: false }], 'append-1');
  await expect(patchPersonalTask('b', { title: 'x' }, 1, 'patch-001')).rejects.toMatchObject({ status: 404 });
  expect((await listPersonalTasks()).items.map(({ title }) => title)).toEqual(['别人的']);
});
