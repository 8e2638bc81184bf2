/*
 * Builds rooms, constraints, seat assignments and whole solver inputs for tests, so that a test
 * states only what matters to it. buildInput brings the parts together: it fills the gaps with
 * defaults, puts the system constraints before the given rules, runs the whole through
 * parseSeatingSolverInput and freezes the result.
 */
import {
  parseSeatingSolverInput,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingConstraintType,
  type SeatingRequest,
  type SeatingSolverInput,
  type SeatingStudent,
  type SeatLayout,
  type SeatNode,
} from './solver-records.ts';
import { DEFAULT_STRATEGY_WEIGHTS, SYSTEM_SEATING_CONSTRAINTS } from './strategy-tables.ts';

/** Seats R1C1 and so on, in pairs of columns that are a group each; `change` says what is different about a seat. */
export function buildRoom(
  rows: number,
  columns: number,
  { aisleAfter = 0, change }: { aisleAfter?: number; change?: (seat: SeatNode) => Partial<SeatNode> } = {},
): SeatLayout {
  const seats = Array.from({ length: rows * columns }, (_, index): SeatNode => {
    // Seats are counted row by row: with 4 columns, index 5 is row 2, column 2.
    const [row, column] = [Math.floor(index / columns) + 1, (index % columns) + 1];
    // An aisle shifts only x: with `aisleAfter` 2, column 3 stands at x 3 instead of 2 but stays
    // column 3. The front zone is tested first, so in 3 rows the second is front and the third
    // back; a middle needs at least 5 rows.
    const seat: SeatNode = {
      seatId: `R${row}C${column}`,
      x: column - 1 + (aisleAfter && column > aisleAfter ? 1 : 0),
      y: row - 1,
      row,
      column,
      active: true,
      orientation: 'front',
      zone: row <= 2 ? 'front' : row > rows - 2 ? 'back' : 'middle',
      groupId: `group-${Math.ceil(column / 2)}`,
    };
    return { ...seat, ...change?.(seat) };
  });
  return { layoutVersionId: 'room', width: columns, height: rows, seats };
}

export const constraint = (
  id: string,
  type: SeatingConstraintType,
  parameters: Record<string, unknown> = {},
  more: Partial<SeatingConstraint> = {},
): SeatingConstraint => ({
  id,
  type,
  strength: 'hard',
  weight: 0,
  parameters,
  enabled: true,
  source: 'teacher',
  ...more,
});

/**
 * The keys come from the default table, so a weight added there is 0 here too.
 */
export const withoutWeights = Object.fromEntries(
  Object.keys(DEFAULT_STRATEGY_WEIGHTS).map((key) => [key, 0]),
) as SeatingRequest['strategyWeights'];

/**
 * Freezes the contents before the object that holds them. It follows every nested value without
 * remembering where it has been, so the value must not contain itself.
 */
function frozen<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null) Object.values(value).forEach(frozen);
  return Object.freeze(value);
}

/**
 * Loosens the input's own type: a request may be given in part, and a student needs no more than
 * an id.
 */
type Given = Partial<Omit<SeatingSolverInput, 'request' | 'students'>> & {
  request?: Partial<SeatingRequest>;
  students?: (Partial<SeatingStudent> & { id: string })[];
  rules?: SeatingConstraint[];
};

/** An input that can't be changed. Without `students` those named by the request are the class; without either, a, b, c, d. */
export function buildInput({ request, students, rules = [], layout = buildRoom(3, 4), ...given }: Given = {}) {
  const ids = students?.map(({ id }) => id) ?? request?.studentIds ?? ['a', 'b', 'c', 'd'];
  // What `request` gives is spread last and replaces the defaults whole: its `constraints` would
  // displace the system's as well, whereas `rules` adds to them.
  return frozen(
    parseSeatingSolverInput({
      request: {
        spaceId: 'class',
        layoutVersionId: layout.layoutVersionId,
        studentIds: ids,
        profileSnapshotId: given.profileSnapshot?.snapshotId ?? null,
        constraints: [...SYSTEM_SEATING_CONSTRAINTS, ...rules],
        strategy: { id: 'seeded-feasible', version: '1.0.0' },
        strategyWeights: withoutWeights,
        seed: 1,
        searchBudget: 256,
        ...request,
      },
      students: (students ?? ids.map((id) => ({ id }))).map((student) => ({ displayName: student.id, ...student })),
      layout,
      profileSnapshot: null,
      ...given,
    }),
  );
}

/** Students with their seats; those named in `locked` may not move. */
export const seated = (places: Record<string, string>, locked = ''): SeatAssignment[] =>
  Object.entries(places).map(([studentId, seatId]) => ({
    studentId,
    seatId,
    locked: locked.includes(studentId),
    source: 'seeded-generator',
  }));
