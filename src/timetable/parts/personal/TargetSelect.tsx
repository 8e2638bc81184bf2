import type { ReactNode } from 'react';
import { Select } from '#core/kit/Select.tsx';
import type { TimetableTargetOption } from '../../model/class-targets.ts';

/** The choice of a course's class: those of the workbench, then those that only the timetable knows. */
export function TargetSelect({
  options,
  value,
  onChange,
  noClass,
  children,
}: {
  options: readonly TimetableTargetOption[];
  value: string;
  onChange: (option: TimetableTargetOption | undefined) => void;
  /** What the choice of no class is called. */
  noClass: string;
  /** Further options. */
  children?: ReactNode;
}) {
  const classes = options.filter(({ kind }) => kind === 'KELVO_CLASS');
  const own = options.filter(({ kind }) => kind === 'TIMETABLE_CLASS');
  return (
    <Select value={value} onChange={(event) => onChange(options.find((option) => option.value === event.target.value))}>
      <option value="unbound">{noClass}</option>
      {children}
      {classes.length > 0 ? (
        <optgroup label="Kelvo 班级">
          {classes.map((option) => (
            <option key={option.value} value={option.value}>
              {option.name}
            </option>
          ))}
        </optgroup>
      ) : null}
      {own.length > 0 ? (
        <optgroup label="课程表班级">
          {own.map((option) => (
            <option key={option.value} value={option.value}>
              {option.name}（仅课程表）
            </option>
          ))}
        </optgroup>
      ) : null}
    </Select>
  );
}
