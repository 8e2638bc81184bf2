import { type ChangeEvent, type CompositionEvent, useState } from 'react';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/**
 * For a field whose text leads somewhere at once: while an input method holds letters they stay in the field, and
 * `onChange` hears of whole words only.
 */
export function useComposedText(value: string, onChange: (text: string) => void) {
  const [composed, setComposed] = useState<string>();
  return {
    value: composed ?? value,
    onChange: (event: ChangeEvent<TextField>) => {
      const text = event.target.value;
      if ((event.nativeEvent as InputEvent).isComposing) setComposed(text);
      else onChange(text);
    },
    onCompositionEnd: (event: CompositionEvent<TextField>) => {
      setComposed(undefined);
      onChange(event.currentTarget.value);
    },
  };
}
