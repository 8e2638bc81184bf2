const GROUP_SIZE = 5;

/** In roster order: five make a group, and whoever has no number goes by the place in the list. */
export function pickerStudents<Student extends { studentNo: string | null }>(students: readonly Student[]) {
  return students.map((student, index) => ({
    ...student,
    seatNo: student.studentNo || String(index + 1),
    group: String(Math.floor(index / GROUP_SIZE) + 1),
  }));
}

const wholeBelow = (limit: number) => Math.floor(Math.random() * limit);

export const oneOf = <Item>(items: readonly [Item, ...Item[]]): Item => items[wholeBelow(items.length)] ?? items[0];

const hasSome = <Item>(items: readonly Item[]): items is [Item, ...Item[]] => items.length > 0;

/**
 * Who is drawn, decided before any name rolls by. Those in `drawnIds` stay out until everybody has had a turn. Null for
 * a class without students.
 */
export function drawStudent<Student extends { id: string }>(students: readonly Student[], drawnIds: readonly string[]) {
  const waiting = students.filter(({ id }) => !drawnIds.includes(id));
  const pool = hasSome(waiting) ? waiting : students;
  if (!hasSome(pool)) return null;
  return { pool, winner: oneOf(pool), isNewRound: !hasSome(waiting), names: 16 + wholeBelow(6) };
}

/** Milliseconds that the `count`th of all `names` stands there: the roll slows down towards its end. */
export const pauseAfter = (count: number, names: number): number => 60 + (count / names) ** 2.4 * 480;
