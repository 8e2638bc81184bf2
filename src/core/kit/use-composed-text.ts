import { type ComponentProps, useState } from 'react';

/**
 * For a field whose text leads somewhere at once: while an input method holds letters they stay in the field, and
 * `onChange` hears of whole words only.
 */
export function useComposedText(value: string, onChange: (text: string) => void) {
  const [composed, setComposed] = useState<string>();
  return {
    value: composed ?? value,
    onChange: (event) => {
      const text = event.target.value;
      if ((event.nativeEvent as InputEvent).isComposing) setComposed(text);
      else onChange(text);
    },
    onCompositionEnd: (event) => {
      setComposed(undefined);
      onChange(event.currentTarget.value);
    },
  } satisfies ComponentProps<'input'>;
}
