import { useState } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';

/** A number that is reported with each digit; the field may be empty while it is typed. */
export function NumberField({
  label,
  value,
  min,
  max,
  disabled,
  onChange,
}: {
  label: string;
  value: number;
  min: number;
  max: number;
  disabled?: boolean;
  onChange: (value: number) => void;
}) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <Field label={label}>
      <TextInput
        type="number"
        min={min}
        max={max}
        value={typed ?? value}
        disabled={disabled}
        onChange={({ target }) => {
          setTyped(target.value);
          onChange(Number(target.value));
        }}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}
