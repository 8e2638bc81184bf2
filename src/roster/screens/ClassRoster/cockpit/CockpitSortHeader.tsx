/*
 * A column head as a button that tells onSort which column and direction a press asks for; it
 * keeps no state, so its arrow follows the sort and order handed in.
 */
import { ArrowDown, ArrowUp, ArrowUpDown } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { CockpitQuery } from '../../../contract/roster-overview.ts';
import { headButton } from './ColumnFilterMenu.tsx';

type SortProps = {
  column: CockpitQuery['sort'];
  label: string;
  sort: CockpitQuery['sort'];
  order: CockpitQuery['order'];
  onSort: (sort: CockpitQuery['sort'], order: CockpitQuery['order']) => void;
};

export function CockpitSortHeader({ column, label, sort, order, onSort }: SortProps) {
  const isActive = sort === column;
  // A press on another column starts with that column's own direction, whatever the present one
  // is. From NAME in ASC, a press on NAME asks for DESC, one on STUDENT_NO for ASC, and one on
  // RECENT_UPDATED for DESC.
  const firstOrder = column === 'RECENT_UPDATED' ? 'DESC' : 'ASC';
  const otherOrder = order === 'ASC' ? 'DESC' : 'ASC';
  const Arrow = !isActive ? ArrowUpDown : order === 'ASC' ? ArrowUp : ArrowDown;
  return (
    <button
      type="button"
      aria-label={`按${label}排序`}
      onClick={() => onSort(column, isActive ? otherOrder : firstOrder)}
      className={classNames(headButton, isActive && 'text-ink')}
    >
      {label}
      <Arrow className={classNames('size-3.5', !isActive && 'text-ink-3')} />
    </button>
  );
}
