import { Calendar } from 'lucide-react';
import { useId } from 'react';
import { Button } from './Button.tsx';
import { localDateString } from './calendar-days.ts';
import { classNames } from './class-names.ts';
import { DatePicker } from './DatePicker.tsx';
import { fieldBox, useFieldControl } from './Field.tsx';
import { Popover } from './Popover.tsx';

/**
 * A field that holds one day as YYYY-MM-DD and opens the date picker. With `clearable` the day can be taken out again;
 * `small` is for table rows.
 */
export function DateInput({
  value,
  onChange,
  min,
  max,
  startAt = '',
  clearable = false,
  small = false,
  placeholder = '选择日期',
  className,
  ...rest
}: {
  value: string;
  onChange: (value: string) => void;
  min?: string;
  max?: string;
  /** While no day is chosen, the picker opens at the month of this day instead of the present month. */
  startAt?: string;
  clearable?: boolean;
  small?: boolean;
  placeholder?: string;
  disabled?: boolean;
  id?: string;
  className?: string;
  'aria-label'?: string;
}) {
  const {
    'aria-required': _,
    'aria-describedby': noteId,
    ...control
  } = useFieldControl<typeof rest & { 'aria-describedby'?: string }>(rest);
  const dayId = useId();
  return (
    <Popover
      label={placeholder}
      trigger={
        <button
          type="button"
          {...control}
          // The label replaces the button's text for screen readers, so the chosen day is added as its description.
          aria-describedby={classNames(dayId, noteId)}
          className={classNames(
            fieldBox,
            'flex items-center justify-between gap-2 text-left aria-expanded:border-primary aria-expanded:ring-1 aria-expanded:ring-primary',
            small ? 'h-small px-2 md:text-small' : 'h-control px-2.5',
            className,
          )}
        >
          <span id={dayId} className={value ? 'truncate' : 'truncate text-ink-3'}>
            {value || placeholder}
          </span>
          <Calendar className="text-ink-3" />
        </button>
      }
    >
      {(close) => {
        const choose = (day: string) => {
          onChange(day);
          close();
        };
        return (
          <>
            <DatePicker
              selected={parseDay(value)}
              defaultMonth={parseDay(startAt)}
              onSelect={(day) => choose(localDateString(day))}
              disabled={(day) => {
                const text = localDateString(day);
                return (min !== undefined && text < min) || (max !== undefined && text > max);
              }}
            />
            {clearable && value ? (
              <Button variant="ghost" size="sm" block onClick={() => choose('')}>
                清除日期
              </Button>
            ) : null}
          </>
        );
      }}
    </Popover>
  );
}

function parseDay(text: string): Date | undefined {
  const [year, month, day] = text.split('-').map(Number);
  return year && month && day ? new Date(year, month - 1, day) : undefined;
}
