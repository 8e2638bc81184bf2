/*
 * Gives a student list its sorting controls, either inside a table head or as bare buttons. Both
 * read the current sort from the shared `table`, and a press only calls `sortBy` with the column,
 * so the table decides on the direction and all controls follow it.
 */
import { ArrowDown, ArrowUp, ArrowUpDown } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { StudentSortKey } from '../model/student-order.ts';
import type { StudentTable } from './use-student-table.ts';

/**
 * Sorted by this column with `ASC`, the button shows an upward arrow and the head says
 * “ascending”.
 */
const SORT_MARKS = { ASC: ArrowUp, DESC: ArrowDown };
const SPOKEN_ORDERS = { ASC: 'ascending', DESC: 'descending' } as const;

interface StudentSortProps {
  table: StudentTable;
  column: StudentSortKey;
  label: string;
  className?: string;
}

/** The head of a column by which the students can be sorted. */
export function StudentSortHead({ className, ...sort }: StudentSortProps) {
  // Only the head of the sorted column carries `aria-sort`; on the others the attribute is left
  // out.
  const { key, order } = sort.table.sort;
  return (
    <th aria-sort={key === sort.column ? SPOKEN_ORDERS[order] : undefined} className={className}>
      <StudentSortButton {...sort} />
    </th>
  );
}

/** The same for a list without heads, as on a phone. */
export function StudentSortButton({ table, column, label, className }: StudentSortProps) {
  const { key, order } = table.sort;
  const isSorted = key === column;
  // The double arrow marks a column that can be sorted by but is not at present.
  const Mark = isSorted ? SORT_MARKS[order] : ArrowUpDown;
  return (
    <button
      type="button"
      onClick={() => table.sortBy(column)}
      className={classNames('inline-flex items-center gap-1 transition-colors hover:text-ink', className)}
    >
      {label}
      <Mark className={classNames('size-3', !isSorted && 'text-ink-3')} />
    </button>
  );
}
