import { ArrowDown, ArrowUp, ArrowUpDown } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { StudentSortKey } from '../model/student-order.ts';
import type { StudentTable } from './use-student-table.ts';

const SORT_MARKS = { ASC: ArrowUp, DESC: ArrowDown };
const SPOKEN_ORDERS = { ASC: 'ascending', DESC: 'descending' } as const;

/** The head of a column by which the students can be sorted. */
export function StudentSortHead({
  table,
  column,
  label,
  className,
}: {
  table: StudentTable;
  column: StudentSortKey;
  label: string;
  className?: string;
}) {
  const { key, order } = table.sort;
  const isSorted = key === column;
  const Mark = isSorted ? SORT_MARKS[order] : ArrowUpDown;
  return (
    <th aria-sort={isSorted ? SPOKEN_ORDERS[order] : undefined} className={className}>
      <button
        type="button"
        onClick={() => table.sortBy(column)}
        className="inline-flex items-center gap-1 transition-colors hover:text-ink"
      >
        {label}
        <Mark className={classNames('size-3', !isSorted && 'text-ink-3')} />
      </button>
    </th>
  );
}
