import { compareNames } from '#core/name-order.ts';
import { normalizeEnrollmentType } from '#roster/contract/enrollment-type.ts';
import { formatStudentNumber, markDuplicateNames } from '#roster/model/student-numbers.ts';
import type { TaskSubmission } from '../contract/checkin.ts';

// The order in which a class is called: regular students by number, then those who joined later, last the numbers of
// another series.

type Row = Pick<TaskSubmission, 'studentId' | 'student'>;

const FEWEST_OF_A_SERIES = 3;
const LEAST_SHARE = 0.6;

const numberOf = ({ student }: Row) => (student?.studentNo ?? '').normalize('NFKC').trim();
const isRegular = ({ student }: Row) => normalizeEnrollmentType(student?.enrollmentType) === 'NORMAL';

/** What comes before the digits that differ within a class: 7 of 701 to 740. */
function seriesOf(number: string, numberLength: number): string {
  if (!number) return '';
  const digits = /\d+$/.exec(number)?.[0].length;
  if (!digits) return `NO_TRAILING_DIGITS:${number}`;
  return number.slice(0, -Math.min(numberLength > 0 && Number.isInteger(numberLength) ? numberLength : 2, digits));
}

/** Regular students whose number is of another series than that of nearly everybody. */
function oddNumbers<R extends Row>(rows: readonly R[], numberLength: number): ReadonlySet<R> {
  const regular = rows.filter(isRegular).map((row) => ({ row, series: seriesOf(numberOf(row), numberLength) }));
  const counts = new Map<string, number>();
  for (const { series } of regular) if (series) counts.set(series, (counts.get(series) ?? 0) + 1);
  const [usual, count = 0] = [...counts].reduce<[string?, number?]>(
    (most, entry) => (entry[1] > (most[1] ?? 0) ? entry : most),
    [],
  );
  const isClear = count >= Math.max(FEWEST_OF_A_SERIES, Math.ceil(regular.length * LEAST_SHARE));
  if (!isClear) return new Set();
  return new Set(regular.filter(({ series }) => series && series !== usual).map(({ row }) => row));
}

const collator = new Intl.Collator('zh-CN', { numeric: true, sensitivity: 'base' });

/** Who has no number comes after those who have one. */
export function compareStudentNumbers(a: string, b: string): number {
  if (!a || !b) return Number(!a) - Number(!b);
  return collator.compare(a, b);
}

export function sortTaskRoster<R extends Row>(rows: readonly R[], numberLength: number): R[] {
  const odd = oddNumbers(rows, numberLength);
  const rank = (row: R) => (odd.has(row) ? 2 : isRegular(row) ? 0 : 1);
  return rows
    .map((row) => ({ row, rank: rank(row), number: numberOf(row), name: row.student?.name ?? '' }))
    .sort(
      (a, b) =>
        a.rank - b.rank ||
        compareStudentNumbers(a.number, b.number) ||
        compareNames(a.name, b.name) ||
        (a.row.studentId < b.row.studentId ? -1 : 1),
    )
    .map(({ row }) => row);
}

/** The number of each student in the class: the last digits, else the place in the list. Equal ones get a star. */
export const numbersInClass = (sorted: readonly Row[], numberLength: number): string[] =>
  markDuplicateNames(
    sorted.map(({ student }, index) => formatStudentNumber(student?.studentNo ?? '', numberLength) || `${index + 1}`),
  );
