/*
 * Tests the loading of a class and its students for seating, with plain functions in place of the
 * service. load() takes a working set of three loaders and replaces those that a case names, so
 * that one thing differs at a time. The outcome is a ready class, an empty result with its reason,
 * or a rejection.
 */
import { expect, test } from 'vitest';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import { rosterStudent } from '#roster/contract.ts';
import { loadSeatingClassData, type SeatingDataLoaders } from './seating-data.ts';

const classes = ['a', 'b'].map((id) => ({ id, name: id }) as ClassRecord);
const contextOf = (id: string, allowedActions = ['MEMBER_VIEW']) =>
  ({ space: { id, type: 'CLASS', authorization: { allowedActions } } }) as unknown as ClassSpaceContext;
/**
 * The blanks around the name are there to be trimmed: displayName is expected without them.
 */
const child = (id: string, more: object = {}) =>
  rosterStudent.parse({ id, full_name: ` ${id} `, status: 'ACTIVE', gender: null, academic_group: null, ...more });

const loaders: SeatingDataLoaders = {
  loadClasses: async () => classes,
  loadClassContext: async (id) => contextOf(id),
  loadStudents: async () => [
    child('s1', { gender: '男生', academic_group: ' a级', enrollment_status: null }),
    child('s2', { gender: 'female', academic_group: '竞赛', enrollment_status: 'SUSPENDED' }),
    child('s3', { status: 'ARCHIVED' }),
  ],
};
/**
 * Asks for the second class by default, so that a wrong fall back to the first would show.
 */
const load = (given: Partial<SeatingDataLoaders> = {}, asked = 'b') =>
  loadSeatingClassData(asked, undefined, { ...loaders, ...given });

test('a class comes with those who are in it, as the solver wants them', async () => {
  // s1 shows the conversions: '男生' becomes M, ' a级' becomes A, and a null enrollment status counts
  // as ATTENDING. The archived s3 must be gone, since the arrays have to match in length.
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

test.each<[string, Partial<SeatingDataLoaders>, string]>([
  ['no class', { loadClasses: async () => [] }, 'no-classes'],
  ['nobody in class', { loadStudents: async () => [] }, 'no-students'],
])('%s is told as such', async (_, given, reason) => {
  expect(await load(given)).toMatchObject({ kind: 'empty', reason });
});

const refused = new KelvoApiError({ message: '无权' }, 403);
const fail = (error: Error) => async () => {
  throw error;
};
// Errors of the loaders have to come through as they are, hence refused on both sides. The empty
// object asks just for a rejection, whatever it says.
test.each<[string, Partial<SeatingDataLoaders>, object]>([
  ['no right to the list', { loadClasses: fail(refused) }, refused],
  ['a strange class', { loadClassContext: fail(refused) }, refused],
  [
    'the context of another class',
    { loadClassContext: async () => contextOf('a') },
    { message: '班级空间契约与当前选择不一致。' },
  ],
  ['no right to see the children', { loadClassContext: async (id) => contextOf(id, []) }, { status: 403 }],
  ['no list of children', { loadStudents: fail(refused) }, refused],
  [
    'a child that can not be seated',
    { loadStudents: async () => [child('s4', { enrollment_status: 'TRANSFERRED' })] },
    {},
  ],
])('%s is a failure', async (_, given, expected) => {
  await expect(load(given)).rejects.toMatchObject(expected);
});
