/*
 * A phone number field that shows grouped digits but takes and reports bare ones. Each change
 * strips the blanks before calling `onChange`, and notes how many digits stand before the caret.
 * After the render that follows, the layout effect turns that count back into a position in the
 * grouped text.
 */
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { digitsOnly, formatPhoneDigits } from './form-validation.ts';
import { TextInput } from './TextInput.tsx';

interface PhoneInputProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange'> {
  /** Digits only; they are shown as 138 0013 8000. */
  value: string;
  onChange: (digits: string) => void;
}

export function PhoneInput({ value, onChange, ...rest }: PhoneInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const digitsBeforeCaret = useRef<number | null>(null);

  // The blanks move while one types in the middle; the caret stays behind the digit just typed.
  useLayoutEffect(() => {
    const digits = digitsBeforeCaret.current;
    // Cleared at once, so that renders without typing leave the caret alone.
    digitsBeforeCaret.current = null;
    if (digits === null || !input.current) return;
    // Four digits before the caret in 13800138000 format as "138 0", so the caret goes to 5.
    const caret = formatPhoneDigits(value.slice(0, digits)).length;
    input.current.setSelectionRange(caret, caret);
  });

  return (
    <TextInput
      name="phone"
      autoComplete="tel-national"
      {...rest}
      ref={input}
      type="tel"
      inputMode="numeric"
      value={formatPhoneDigits(value)}
      onChange={({ target }) => {
        digitsBeforeCaret.current = digitsOnly(target.value.slice(0, target.selectionStart ?? undefined)).length;
        onChange(digitsOnly(target.value));
      }}
    />
  );
}
