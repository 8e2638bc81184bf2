import { expect, test } from 'vitest';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import { rosterStudent } from '#roster/contract.ts';
import { loadSeatingClassData, type SeatingDataLoaders } from './seating-data.ts';

const classes = ['a', 'b'].map((id) => ({ id, name: id }) as ClassRecord);
const contextOf = (id: string, allowedActions = ['MEMBER_VIEW']) =>
  ({ space: { id, type: 'CLASS', authorization: { allowedActions } } }) as unknown as ClassSpaceContext;
const child = (id: string, more: object = {}) =>
  rosterStudent.parse({ id, full_name: ` ${id} `, status: 'ACTIVE', gender: null, academic_group: null, ...more });

const loaders: SeatingDataLoaders = {
  loadClasses: async () => ({ kind: 'ready', classes }),
  loadClassContext: async (id) => contextOf(id),
  loadStudents: async () => ({
    kind: 'ready',
    students: [
      child('s1', { gender: '男生', academic_group: ' a级', enrollment_status: null }),
      child('s2', { gender: 'female', academic_group: '竞赛', enrollment_status: 'SUSPENDED' }),
      child('s3', { status: 'ARCHIVED' }),
    ],
  }),
};
const load = (given: Partial<SeatingDataLoaders> = {}, asked = 'b') =>
  loadSeatingClassData(asked, undefined, { ...loaders, ...given });

test('a class comes with those who are in it, as the solver wants them', async () => {
  expect(await load()).toMatchObject({
    kind: 'ready',
    selectedClass: { id: 'b' },
    students: [
      { id: 's1', displayName: 's1', gender: 'M', academicGroup: 'A', enrollmentStatus: 'ATTENDING' },
      { id: 's2', displayName: 's2', gender: 'F', academicGroup: '竞赛', enrollmentStatus: 'SUSPENDED' },
    ],
  });
  expect(await load({}, 'unknown')).toMatchObject({ selectedClass: { id: 'a' } });
});

const fail = (error: Error) => async () => {
  throw error;
};
test.each<[string, Partial<SeatingDataLoaders>, object]>([
  ['no class', { loadClasses: async () => ({ kind: 'ready', classes: [] }) }, { kind: 'empty', reason: 'no-classes' }],
  [
    'no right to the list',
    { loadClasses: async () => ({ kind: 'unavailable', message: '无权', httpStatus: 403 }) },
    { kind: 'forbidden', message: '无权' },
  ],
  [
    'a strange class',
    { loadClassContext: fail(new KelvoApiError({ message: '无权' }, 403)) },
    { kind: 'forbidden', message: '无权' },
  ],
  ['no answer', { loadClassContext: fail(new Error('')) }, { kind: 'error', message: '暂时无法读取班级空间。' }],
  ['the context of another class', { loadClassContext: async () => contextOf('a') }, { kind: 'error' }],
  ['no right to see the children', { loadClassContext: async (id) => contextOf(id, []) }, { kind: 'forbidden' }],
  [
    'no list of children',
    { loadStudents: async () => ({ kind: 'unavailable', message: '超时' }) },
    { kind: 'error', message: '超时' },
  ],
  [
    'nobody in class',
    { loadStudents: async () => ({ kind: 'ready', students: [] }) },
    { kind: 'empty', reason: 'no-students' },
  ],
])('%s is told as such', async (_, given, expected) => {
  expect(await load(given)).toMatchObject(expected);
});

test('an abort is no failure, and a child that can not be seated is not left out unsaid', async () => {
  const abort = new DOMException('aborted', 'AbortError');
  await expect(load({ loadClassContext: fail(abort) })).rejects.toBe(abort);
  const strange = child('s4', { enrollment_status: 'TRANSFERRED' });
  await expect(load({ loadStudents: async () => ({ kind: 'ready', students: [strange] }) })).rejects.toThrow();
});
