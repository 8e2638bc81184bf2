/*
 * Shows a column head that opens a menu of choices and hands the chosen value to onChange, with
 * the choices for attendance and homework beside it. The value comes from the caller, which must
 * pass the new one back before the tick moves.
 */
import { ChevronDown } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { Menu, MenuItem } from '#core/kit/Menu.tsx';

/** A column head that narrows the list; green while it does. */
export function ColumnFilterMenu<Value extends string>({
  label,
  value,
  options,
  onChange,
}: {
  label: string;
  /**
   * The value 'ALL' stands for no narrowing: any other value turns the head green, so each list of
   * options needs 'ALL' as its neutral choice.
   */
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
}) {
  return (
    <Menu
      align="start"
      trigger={
        <button
          type="button"
          aria-label={`${label}筛选`}
          className={classNames(headButton, value !== 'ALL' && 'font-semibold text-primary')}
        >
          {label}
          <ChevronDown className="size-3.5" />
        </button>
      }
    >
      <p className="px-2.5 py-1 text-ink-3 text-note">{label}筛选</p>
      {options.map((option) => (
        <MenuItem key={option.value} checked={option.value === value} onClick={() => onChange(option.value)}>
          {option.label}
        </MenuItem>
      ))}
    </Menu>
  );
}

/**
 * Shared with CockpitSortHeader, so that heads that sort and heads that filter have the same
 * height and spacing in one row.
 */
export const headButton = 'inline-flex h-9 items-center gap-1 transition-colors hover:text-ink max-md:h-10';

export const ATTENDANCE_FILTER = [
  { value: 'ALL', label: '全部' },
  { value: 'EXCEPTION', label: '有异常' },
] as const;

/**
 * Kept as const so that Value is inferred as these four literals and onChange cannot be given any
 * other string.
 */
export const HOMEWORK_FILTER = [
  { value: 'ALL', label: '全部' },
  { value: 'BELOW_60', label: '低于 60%' },
  { value: 'BETWEEN_60_99', label: '60%–99%' },
  { value: 'COMPLETE', label: '100%' },
] as const;
