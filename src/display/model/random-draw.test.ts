/*
 * Checks the draw of a student, the pace at which names roll by, and the seats and groups of the
 * picker. The draw is random, so the tests look at whole rounds, frequencies and bounds instead of
 * single results.
 */
import { expect, test } from 'vitest';
import { drawStudent, pauseAfter, pickerStudents } from './random-draw.ts';

const classOf = (size: number) => Array.from({ length: size }, (_, index) => ({ id: String(index) }));

test('55 draws name 55 students, and the next begins a new round', () => {
  const students = classOf(55);
  const drawnIds: string[] = [];
  for (const _ of students) {
    const draw = drawStudent(students, drawnIds);
    expect(draw?.isNewRound).toBe(false);
    // The caller keeps the list of those drawn; the draw only reads what it is handed here.
    drawnIds.push(draw?.winner.id ?? '');
  }
  expect(new Set(drawnIds).size).toBe(55);
  const next = drawStudent(students, drawnIds);
  expect(next?.isNewRound).toBe(true);
  expect(next?.pool).toEqual(students);
});

test('everybody who waits is drawn about as often as the others', () => {
  const counts: Record<string, number> = {};
  for (let draw = 0; draw < 8_000; draw += 1) {
    const { id = '' } = drawStudent(classOf(5), ['2'])?.winner ?? {};
    counts[id] = (counts[id] ?? 0) + 1;
  }
  // Student 2 was drawn before and must be missing. Keys that are whole numbers are listed in
  // ascending order, whatever order the draws came in.
  expect(Object.keys(counts)).toEqual(['0', '1', '3', '4']);
  // Six standard deviations around 2000.
  for (const count of Object.values(counts)) expect(Math.abs(count - 2_000)).toBeLessThan(240);
});

test('a class without students draws nobody', () => expect(drawStudent([], [])).toBeNull());

test('16 to 21 names roll by, slower and slower, for less than four seconds', () => {
  for (let draw = 0; draw < 100; draw += 1) {
    const names = drawStudent(classOf(3), [])?.names ?? 0;
    expect(names).toBeGreaterThanOrEqual(16);
    expect(names).toBeLessThanOrEqual(21);
    // One pause fewer than names, counted from 1, since nothing follows the last name.
    const pauses = Array.from({ length: names - 1 }, (_, index) => pauseAfter(index + 1, names));
    expect(pauses).toEqual([...pauses].sort((a, b) => a - b));
    const total = pauses.reduce((sum, pause) => sum + pause, 0);
    expect(total).toBeGreaterThan(2_800);
    expect(total).toBeLessThan(4_000);
  }
});

// Groups go by place, not by number: 10 stands fifth and is in group 1, 11 stands sixth and opens
// group 2.
test('who has no number goes by the place in the roster, and five make a group', () => {
  const students = ['7', null, '', '9', '10', '11'].map((studentNo) => ({ studentNo }));
  expect(pickerStudents(students).map(({ seatNo, group }) => `${seatNo}/${group}`)).toEqual([
    '7/1',
    '2/1',
    '3/1',
    '9/1',
    '10/1',
    '11/2',
  ]);
});
