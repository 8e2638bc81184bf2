/*
 * Works out who stands where in the run formation. The order is a flat list of student ids that is
 * reconciled with the present students, rearranged or changed by swapping, and cut into rows only
 * at the end by `fillFormationGrid`. The functions return new arrays and leave the given ones
 * unchanged.
 */
import { sortStudents } from '#roster/model/student-order.ts';
import type { Runner } from './run-roll.ts';
import type { RunArrangement } from './run-settings.ts';

const idsOf = (students: readonly Runner[]) => students.map(({ id }) => id);

/** The stored order of those who are still there. Whoever came later stands at its end, by number. */
export function resolveFormationOrder(students: readonly Runner[], storedOrder: readonly string[]): string[] {
  const ids = new Set(idsOf(students));
  const kept = storedOrder.filter((id) => ids.has(id));
  const newcomers = students.filter(({ id }) => !kept.includes(id));
  return [...kept, ...idsOf(sortStudents(newcomers, 'STUDENT_NO', 'ASC'))];
}

export function arrangeRunFormation(
  students: readonly Runner[],
  arrangement: RunArrangement,
  random: () => number = Math.random,
): string[] {
  if (arrangement !== 'RANDOM') return idsOf(sortStudents(students, arrangement, 'ASC'));
  const order = idsOf(students);
  // Shuffles from the end: each place swaps with one at or before it. `last + 1` lets an id stay
  // where it is; `random` must stay below 1.
  for (let last = order.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1));
    [order[last], order[other]] = [order[other] as string, order[last] as string];
  }
  return order;
}

export function swapFormationPositions(order: readonly string[], firstId: string, secondId: string): string[] {
  // With one id missing, the swap would lose a student: a and x in a, b would give x, b.
  if (!order.includes(firstId) || !order.includes(secondId)) return [...order];
  return order.map((id) => (id === firstId ? secondId : id === secondId ? firstId : id));
}

/** Whole rows, at least one; null is an empty place. */
export function fillFormationGrid(order: readonly string[], columns: number): (string | null)[] {
  // 6 students in rows of 4 need 2 rows, so 8 places; none in rows of 5 still get 5.
  const places = Math.max(1, Math.ceil(order.length / columns)) * columns;
  return Array.from({ length: places }, (_, index) => order[index] ?? null);
}
