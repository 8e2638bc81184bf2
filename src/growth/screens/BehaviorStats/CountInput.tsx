import { type ComponentProps, useState } from 'react';
import { TextInput } from '#core/kit/TextInput.tsx';

/** A field for a whole number. It shows what is typed as long as that is `count`; emptied it counts 0. */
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
      value={Number(typed) === count ? typed : count}
      onChange={(event) => {
        setTyped(event.target.value);
        onCount(Number(event.target.value));
      }}
    />
  );
}
