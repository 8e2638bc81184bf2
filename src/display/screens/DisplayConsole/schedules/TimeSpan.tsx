import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { minuteText, readMinute } from '../../../model/minutes.ts';

interface Span {
  startMinute: number;
  endMinute: number;
}

/** An unfinished time changes nothing. */
export function TimeSpan({
  span: { startMinute, endMinute },
  disabled,
  onChange,
}: {
  span: Span;
  disabled: boolean;
  onChange(change: Partial<Span>): void;
}) {
  const fields = [
    ['开始', 'startMinute', startMinute],
    ['结束', 'endMinute', endMinute],
  ] as const;
  return (
    <div className="grid grid-cols-2 gap-3">
      {fields.map(([label, name, value]) => (
        <Field key={name} label={label}>
          <TextInput
            type="time"
            value={minuteText(value)}
            disabled={disabled}
            onChange={({ target }) => {
              const minute = readMinute(target.value);
              if (minute !== null) onChange({ [name]: minute });
            }}
          />
        </Field>
      ))}
    </div>
  );
}
