import { Chip } from '#core/kit/Chip.tsx';
import { mondayFirstWeekdayNames } from '#core/time/school-dates.ts';

/** 1 to 7, Monday first. */
export function WeekdayChips({
  label,
  prefix = '',
  days,
  disabled,
  onToggle,
}: {
  label: string;
  prefix?: string;
  days: readonly number[];
  disabled: boolean;
  onToggle(day: number): void;
}) {
  return (
    <fieldset aria-label={label} disabled={disabled} className="flex flex-wrap gap-1.5">
      {mondayFirstWeekdayNames.map((name, index) => (
        <Chip key={name} pressed={days.includes(index + 1)} onClick={() => onToggle(index + 1)}>
          {prefix}
          {name}
        </Chip>
      ))}
    </fieldset>
  );
}
