/*
 * Checks the plain functions of task-form: the refusals, the request that is built and the
 * suggested times. A valid form and fixed surroundings serve as the base, and each refusal case
 * alters one thing, so that the result hangs on that alone.
 */
import { expect, test } from 'vitest';
import { defaultAssignmentPreferences } from '#shell/preferences/model/assignments.ts';
import {
  localDateTimeAfterHours,
  newTaskForm,
  refusalOf,
  type TaskForm,
  taskInputOf,
  tomorrowNoon,
} from './task-form.ts';

/**
 * Set to true so that the request test can see an unset parentVisible being filled from the
 * preferences.
 */
const preferences = { ...defaultAssignmentPreferences, parentVisibleDefault: true };
/**
 * Not in alphabetical order on purpose of the check below: 'a' becomes the class and ['c', 'b']
 * the rest, which sorting would turn round.
 */
const surroundings = { classIds: ['a', 'c', 'b'], subject: '数学', prefix: '', preferences };
/**
 * Fixed times replace those taken from the clock, and the blanks around the name show that it is
 * trimmed. The change is spread last, so it wins.
 */
const form = (change: Partial<TaskForm> = {}): TaskForm => ({
  ...newTaskForm(),
  name: ' 练习册 ',
  startsAt: '2026-09-01T17:00',
  dueAt: '2026-09-02T08:00',
  ...change,
});

// Each row holds a title, a change to the form, a change to the surroundings and the expected
// refusal, where undefined means accepted. The length counts after trimming: 5000 letters between
// blanks pass, 5001 do not.
test.each<[string, Partial<TaskForm>, Partial<typeof surroundings>, string | undefined]>([
  ['a blank name', { name: '  ' }, {}, '请选择至少一个班级并填写任务名称。'],
  ['no class at all', {}, { classIds: [] }, '请选择至少一个班级并填写任务名称。'],
  ['homework without a subject', {}, { subject: '' }, '请先在“设置 → 数据”中维护学科列表。'],
  ['a task without a subject', { taskType: 'TASK' }, { subject: '' }, undefined],
  ['due when it starts', { dueAt: '2026-09-01T17:00' }, {}, '截止时间必须晚于开始时间。'],
  ['a time half typed', { dueAt: '' }, {}, '请填写定时发送和截止时间。'],
  ['the longest description, with blanks around', { description: ` ${'长'.repeat(5000)}\n` }, {}, undefined],
  ['a letter more', { description: '长'.repeat(5001) }, {}, '说明超出字数限制，请精简后再发布。'],
])('%s', (_, change, around, refusal) => {
  expect(refusalOf(form(change), { ...surroundings, ...around })).toBe(refusal);
});

test('what is sent names the class added first; a task brings nothing that only homework has', () => {
  // The expected instant is built from local parts as well, so the test holds in any time zone.
  expect(taskInputOf(form(), { ...surroundings, prefix: '0901·周二' })).toMatchObject({
    name: '0901·周二 · 练习册',
    startsAt: new Date(2026, 8, 1, 17).toISOString(),
    classId: 'a',
    scopeClassIds: ['c', 'b'],
    category: '数学',
    allowLateSubmission: true,
    parentVisible: true,
    answerVisible: false,
    statesConfig: preferences.states,
  });
  const task = taskInputOf(form({ taskType: 'TASK', mode: 'TEXT', parentVisible: true }), surroundings);
  expect(task).toMatchObject({ mode: 'TEXT', category: null, statesConfig: null, notifyStudents: false });
  // The keys must be missing altogether, even parentVisible, which this form sets to true.
  for (const field of ['assignmentType', 'allowLateSubmission', 'enableReview', 'parentVisible', 'answerVisible']) {
    expect(task).not.toHaveProperty(field);
  }
});

test('a new form begins in an hour and is due tomorrow at noon, across midnight and the end of a year', () => {
  // Month 11 is December. One hour after 23:05 is 00:05 on 1 January, and tomorrow is counted from
  // 31 December.
  const evening = new Date(2026, 11, 31, 23, 5);
  expect(localDateTimeAfterHours(1, evening)).toBe('2027-01-01T00:05');
  expect(tomorrowNoon(evening)).toBe('2027-01-01T12:00');
});
