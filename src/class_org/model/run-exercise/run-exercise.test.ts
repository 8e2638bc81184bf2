/*
 * Checks the run exercise from stored data to the finished figures. The first tests feed odd
 * stored values to the settings and records and expect each bad part to be dropped or replaced
 * while the rest survives. The others call the plain functions for the roll, the formation, dates
 * and scores with fixed days around Monday, 2026-03-02. Storage is reached through the window of a
 * tab that is opened anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import type { LeavePlan } from '../../contract/leave-plans.ts';
import {
  arrangeRunFormation,
  fillFormationGrid,
  resolveFormationOrder,
  swapFormationPositions,
} from './run-formation.ts';
import { countRunRoll, formatRunDate, runExerciseRecordsStore, runScoreTotal } from './run-records.ts';
import { collectLeaveStudentIds, defaultRunRoll, isRunDay } from './run-roll.ts';
import {
  DEFAULT_RUN_SCORE_ITEMS,
  defaultRunExerciseSettings,
  normalizeRunExerciseSettings,
  runExerciseSettingsStore,
} from './run-settings.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => vi.unstubAllGlobals());

const items = (count: number, label = '精神') => Array.from({ length: count }, (_, key) => ({ key: `k${key}`, label }));

// Each case gives what is stored and the fields that then differ from the defaults. A weekday as
// text is ignored, while a text is accepted for the columns. One label of 21 characters is
// dropped, which leaves no item, so the default items return. The date 2026-3-5 isn't padded and
// reads as no end.
test.each([
  [{ days: [] }, { days: [] }],
  [{ days: [7, 3, 3, 8, '1'] }, { days: [3, 7] }],
  [{ days: 'all' }, { days: [1, 2, 3, 4, 5] }],
  [{ columns: 25 }, { columns: 6 }],
  [{ columns: '8' }, { columns: 8 }],
  [
    { startTime: '9:30', location: ` ${'远'.repeat(70)}` },
    { startTime: '09:30', location: '远'.repeat(60) },
  ],
  [{ scoreItems: items(13) }, { scoreItems: items(12) }],
  [{ scoreItems: items(1, '长'.repeat(21)) }, { scoreItems: DEFAULT_RUN_SCORE_ITEMS }],
  [
    {
      exemptions: [
        { studentId: 'a', reason: '膝伤', until: '2026-3-5' },
        { studentId: 'a', reason: '又一条' },
        { studentId: 'b' },
      ],
    },
    { exemptions: [{ studentId: 'a', reason: '膝伤', until: null }] },
  ],
  [
    {
      leaders: [
        { studentId: 'a', role: 'FLAG' },
        { studentId: 'a', role: 'LEAD' },
        { studentId: 'b', role: 'COOK' },
      ],
    },
    { leaders: [{ studentId: 'a', role: 'FLAG' }] },
  ],
])('settings stored as %o are read', (stored, expected) => {
  expect(normalizeRunExerciseSettings(stored)).toEqual({ ...defaultRunExerciseSettings(), ...expected });
});

test('settings and records are kept by class, and one odd record spoils no other', () => {
  runExerciseSettingsStore('a/b').change((settings) => ({ ...settings, columns: 8 }));
  // The slash of the class id is encoded in the key.
  expect(JSON.parse(tab.window.localStorage.getItem('kelvo.run-exercise.v1:a%2Fb') ?? '')).toMatchObject({
    columns: 8,
  });
  // Covers one record with good and bad parts, one whose own date differs from its key, and one
  // that is no record.
  const stored = {
    '2026-03-02': {
      date: '2026-03-02',
      attendance: { a: 'LATE', b: 'LOST' },
      scores: { gather: '7.5', order: 12, exit: -3, slogan: 'x', uniform: '' },
      note: 1,
    },
    '2026-03-03': { date: '2026-03-04' },
    '2026-03-05': null,
  };
  tab.window.localStorage.setItem('kelvo.run-exercise.records.v1:k', JSON.stringify(stored));
  // The text 7.5 becomes a number, 12 and -3 are moved to the limits 10 and 0, and x and the empty
  // text are left out instead of counting as 0.
  expect(runExerciseRecordsStore('k').read()).toEqual({
    '2026-03-02': {
      date: '2026-03-02',
      attendance: { a: 'LATE' },
      scores: { gather: 7.5, order: 10, exit: 0 },
      note: '',
      savedAt: '',
    },
  });
});

const student = (id: string, studentNo: string, enrollmentStatus: string | null = null) => ({
  id,
  fullName: id,
  studentNo,
  enrollmentStatus,
});
const plan = (studentId: string, change: Partial<LeavePlan> = {}): LeavePlan => ({
  id: studentId,
  studentId,
  startDate: '2026-03-01',
  endDate: '2026-03-02',
  reason: '',
  status: 'ACTIVE',
  setByUserId: null,
  createdAt: null,
  updatedAt: null,
  ...change,
});

test('the roll of a day begins with leave and exemptions; an exemption wins', () => {
  const students = [...'abcdef'].map((id, index) => student(id, String(index), id === 'c' ? 'LONG_LEAVE' : null));
  // The plan of b is canceled and that of f ended the day before, so neither gives leave on 2
  // March.
  const plans = [plan('a'), plan('b', { status: 'CANCELED' }), plan('f', { endDate: '2026-03-01' })];
  const leave = collectLeaveStudentIds(students, plans, ['d', 'e'], '2026-03-02');
  expect([...leave].sort()).toEqual(['a', 'c', 'd', 'e']);
  // The last day still counts: e is exempt on 2 March, f no longer.
  const exemptions = [
    { studentId: 'e', reason: '膝伤', until: '2026-03-02' },
    { studentId: 'f', reason: '哮喘', until: '2026-03-01' },
  ];
  const roll = defaultRunRoll(students, leave, exemptions, '2026-03-02');
  // e is on leave by the morning roll call and exempt as well; the exemption decides.
  expect(roll).toEqual({ a: 'LEAVE', b: 'PRESENT', c: 'LEAVE', d: 'LEAVE', e: 'EXEMPT', f: 'PRESENT' });
  expect(countRunRoll(roll)).toEqual({ PRESENT: 2, LATE: 0, LEAVE: 3, EXEMPT: 1 });
});

test('the formation keeps its order, newcomers stand at its end', () => {
  const students = [student('late', '10'), student('b', '3'), student('new', '2')];
  expect(resolveFormationOrder(students, ['b', 'gone'])).toEqual(['b', 'new', 'late']);
  expect(arrangeRunFormation(students, 'STUDENT_NO')).toEqual(['new', 'b', 'late']);
  // With 0 as the random number, late, b, new first swaps its ends to new, b, late, then its first
  // two to b, new, late.
  expect(arrangeRunFormation(students, 'RANDOM', () => 0)).toEqual(['b', 'new', 'late']);
  expect(swapFormationPositions(['a', 'b', 'c'], 'a', 'c')).toEqual(['c', 'b', 'a']);
  // An id that isn't in the formation changes nothing.
  expect(swapFormationPositions(['a', 'b'], 'a', 'x')).toEqual(['a', 'b']);
});

test.each([
  [6, 4, 8],
  [3, 6, 6],
  [0, 5, 5],
  [12, 6, 12],
])('%i students in rows of %i have %i places', (count, columns, places) => {
  expect(fillFormationGrid(Array<string>(count).fill('a'), columns)).toHaveLength(places);
});

test('days are named and scores added up as people do', () => {
  expect(formatRunDate('2026-03-02')).toBe('3月2日 星期一');
  // There is no 30 February, so the text comes back as it was instead of as 2 March.
  expect(formatRunDate('2026-02-30')).toBe('2026-02-30');
  // 8 March is the Sunday of that week, day 7; the 9th is a Monday, day 1.
  expect([isRunDay({ days: [7] }, '2026-03-08'), isRunDay({ days: [7] }, '2026-03-09')]).toEqual([true, false]);
  // gone is no item of the settings, so its 9 doesn't count.
  expect(runScoreTotal(defaultRunExerciseSettings(), { gather: 0.1, order: 0.2, gone: 9 })).toBe(0.3);
});
