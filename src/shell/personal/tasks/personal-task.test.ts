import { expect, test } from 'vitest';
import { diffPersonalTasks, mergePersonalTasks, rebasePersonalTasks } from './merge-tasks.ts';
import { normalizePersonalTasks, normalizeTaskAttachments, type PersonalTask } from './personal-task.ts';
import { taskScopeRange, tasksOfScope } from './task-scope.ts';

/**
 * `fields` is spread last, so an explicit `createdAt: undefined` turns the sample into a task that
 * the service has not stored. The defaults already are in normalized form, which lets a test
 * expect `task('a')` back unchanged.
 */
const task = (id: string, fields: Partial<PersonalTask> = {}): PersonalTask => ({
  id,
  title: '收作业',
  dueOn: '2026-09-02',
  priority: 'P2',
  category: '待办',
  classId: null,
  className: null,
  remark: null,
  attachments: [],
  completed: false,
  createdAt: '2026-09-01T00:00:00.000Z',
  ...fields,
});

test('what is stored or sent is read leniently, and what is no task is left out', () => {
  const read = (fields: object) => normalizePersonalTasks([{ ...task('a'), ...fields }])[0];
  expect(read({ title: ` ${'好'.repeat(130)}` })?.title).toHaveLength(120);
  // The emoji takes two UTF-16 units, so the text has 121. The cut at 120 leaves half of it, which
  // is then removed: 119 remain.
  expect(read({ title: `${'好'.repeat(119)}😀` })?.title).toBe('好'.repeat(119));
  expect(read({ category: ' ', remark: '', completed: 'true' })).toEqual(task('a'));
  expect(read({ queuedAt: '2026-09-02T00:00:00.000Z' })).toEqual(task('a'));
  // An unreadable `createdAt` counts as missing, and `queuedAt` takes its place. With neither, as
  // in the last broken case below, the task is dropped.
  expect(read({ createdAt: 'soon', queuedAt: '2026-09-02' })).toMatchObject({ queuedAt: '2026-09-02' });
  for (const broken of [{ id: ' ' }, { title: '' }, { dueOn: '2026-9-2' }, { priority: 'P4' }, { createdAt: null }]) {
    expect(read(broken)).toBeUndefined();
  }
});

test('the first of an id counts, and 500 stay: the open ones before the done, the newest before the old', () => {
  expect(normalizePersonalTasks([task('a', { title: '一' }), task('a', { title: '二' })])).toHaveLength(1);
  const many = Array.from({ length: 501 }, (_, day) =>
    task(`t${day}`, { createdAt: new Date(day * 86_400_000).toISOString() }),
  );
  const idsOf = (tasks: PersonalTask[]) => [tasks.length, tasks[0]?.id, tasks[499]?.id];
  expect(idsOf(normalizePersonalTasks(many))).toEqual([500, 't500', 't1']);

  const oneDone = many.map((one) => ({ ...one, completed: one.id === 't400' }));
  const kept = normalizePersonalTasks(oneDone);
  // The 500 open tasks fill the limit, so t400 goes although it is newer than t0.
  expect([...idsOf(kept), kept.some(({ id }) => id === 't400')]).toEqual([500, 't500', 't0', false]);
  const ticked = { ...task('t400'), completed: true };
  // A draft for t400 makes it count like an open one. Now all 501 are needed and the oldest, t0,
  // falls out instead.
  expect(mergePersonalTasks(many, [ticked]).find(({ id }) => id === 't400')).toMatchObject({ completed: true });
});

test('attachments keep to their number and size', () => {
  const file = (id: string, size = 1) => ({ id, name: '通知.pdf', mimeType: 'application/pdf', size });
  expect(normalizeTaskAttachments([...'abcdefghi'].map((id) => file(id))).map(({ id }) => id)).toEqual([...'abcdefgh']);
  // Sizes are checked before duplicates: 0 and one byte too many are dropped, the exact limit
  // passes, and the second c loses to the first.
  expect(normalizeTaskAttachments([file('a', 0), file('b', 209_715_201), file('c', 209_715_200), file('c')])).toEqual([
    file('c', 209_715_200),
  ]);
});

test('local copies win, but a changed class never travels', () => {
  const held = [task('a'), task('b')];
  const local = [
    task('a', { title: '改过的标题', createdAt: undefined, queuedAt: '2026-09-03' }),
    task('b', { classId: 'c' }),
    task('new', { createdAt: undefined, queuedAt: '2026-09-05', completed: true }),
  ];
  // `classId` is not among the compared fields, so b yields no update.
  expect(diffPersonalTasks(held, local)).toEqual({
    created: [local[2]],
    updates: [{ taskId: 'a', patch: { title: '改过的标题' } }],
  });
  // a keeps the service's `createdAt` although its draft has none; a and b are equally old and
  // stay in the service's order.
  expect(mergePersonalTasks(held, local).map(({ id, title, createdAt }) => [id, title, createdAt])).toEqual([
    ['new', '收作业', undefined],
    ['a', '改过的标题', '2026-09-01T00:00:00.000Z'],
    ['b', '收作业', '2026-09-01T00:00:00.000Z'],
  ]);
});

test('a draft changes only the fields that were changed here', () => {
  const begunFrom = [task('a'), task('b')];
  const now = [task('a', { completed: true, title: '别处改的' }), task('b', { title: '别处改的' })];
  const drafts = [task('a', { remark: '带印章' }), task('b'), task('old', { title: '旧草稿' })];
  // b equals its base, so its draft vanishes and the newer title stands. "old" has neither base
  // nor server copy and is kept whole.
  expect(rebasePersonalTasks(drafts, begunFrom, now)).toEqual([
    task('a', { completed: true, title: '别处改的', remark: '带印章' }),
    task('old', { title: '旧草稿' }),
  ]);
});

test('what was left open stands among the days that hold today, for four weeks', () => {
  const due = (...days: string[]) => days.map((dueOn) => task(dueOn.slice(5), { dueOn }));
  const open = due('2027-01-31', '2027-02-01', '2027-02-27', '2027-03-01', '2027-03-02', '2027-03-08');
  const done = task('done', { dueOn: '2027-02-28', completed: true });
  const listed = (mode: 'day' | 'week' | 'month', day: string) => {
    const { tasks, completedTasks } = tasksOfScope([...open, done], new Set(), taskScopeRange(mode, day), '2027-03-01');
    return [...tasks, ...completedTasks].map(({ id }) => id);
  };
  // Today is Monday, 2027-03-01. 02-01 lies exactly 28 days back and is listed, 01-31 lies 29 back
  // and is not. The done task of 02-28 is not carried over.
  expect(listed('week', '2027-03-03')).toEqual(['02-01', '02-27', '03-01', '03-02']);
  expect(listed('day', '2027-03-01')).toEqual(['02-01', '02-27', '03-01']);
  expect(listed('month', '2027-03-31')).toEqual(['02-01', '02-27', '03-01', '03-02', '03-08']);
  expect(listed('day', '2027-03-02')).toEqual(['03-02']);
  expect(listed('week', '2027-03-08')).toEqual(['03-08']);
  // A past week without today still lists what was due in it, open tasks before done ones.
  expect(listed('week', '2027-02-28')).toEqual(['02-27', 'done']);
});
