import { type ComponentProps, useState } from 'react';
import { TextInput } from '#core/kit/TextInput.tsx';

/** A field for a whole number. It begins with `count` and then shows what is typed; emptied it counts 0. */
export function CountInput({
  count,
  onCount,
  ...rest
}: Omit<ComponentProps<typeof TextInput>, 'type' | 'value' | 'onChange'> & {
  count: number;
  onCount: (count: number) => void;
}) {
  const [typed, setTyped] = useState(String(count));
  return (
    <TextInput
      {...rest}
      type="number"
      step={1}
      value={typed}
      onChange={(event) => {
        setTyped(event.target.value);
        onCount(Number(event.target.value));
      }}
    />
  );
}
