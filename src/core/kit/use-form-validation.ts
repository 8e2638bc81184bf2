/*
 * Keeps a form's messages apart from the record of which fields may show them. Leaving a field or
 * validating the form fills both, typing removes a message but leaves the field touched, and
 * `getError` joins the two. A count of resets keeps a delayed blur from writing into a form that
 * has been cleared since.
 */
import { useRef, useState } from 'react';
import { afterPress } from '#core/page/after-press.ts';

export type FieldErrors = Record<string, string>;
export type FieldTouched = Record<string, true>;
type FieldValidator<Field extends string> = (field: Field, text: string) => string | undefined;

/** Fields whose value isn't text are left out. */
export function collectFieldErrors<Field extends string>(
  values: Partial<Record<Field, unknown>>,
  validate: FieldValidator<Field>,
): FieldErrors {
  const errors: FieldErrors = {};
  for (const field in values) {
    const value = values[field];
    const message = typeof value === 'string' ? validate(field, value) : undefined;
    // An empty message counts as none, so a valid field has no key here and an empty object means
    // that no errors were found.
    if (message) errors[field] = message;
  }
  return errors;
}

/** A form's messages. One shows only after its field was left or the form submitted; typing hides it. */
export function useFormValidation<Field extends string>(validate: FieldValidator<Field>) {
  const [errors, setErrors] = useState<FieldErrors>({});
  const [touched, setTouched] = useState<FieldTouched>({});
  // A ref, so that a callback from an earlier render still reads the current count.
  const resets = useRef(0);

  function setError(field: Field, message: string | undefined) {
    // Takes the field's old entry out first: without a new message the key is gone, not left as
    // undefined.
    setErrors(({ [field]: _, ...others }) => (message ? { ...others, [field]: message } : others));
  }

  return {
    errors,
    touched,
    getError: (field: Field): string | undefined => (touched[field] ? errors[field] : undefined),
    onBlur(field: Field, text: string): string | undefined {
      const message = validate(field, text);
      const begun = resets.current;
      afterPress(() => {
        if (begun !== resets.current) return; // the press closed the form
        setTouched((before) => ({ ...before, [field]: true }));
        setError(field, message);
      });
      // The caller has the message at once, while the state waits for `afterPress`.
      return message;
    },
    onChange: (field: Field) => setError(field, undefined),
    validateFields(values: Partial<Record<Field, unknown>>): FieldErrors {
      const found = collectFieldErrors(values, validate);
      // Fields whose value isn't text become touched, too, and those touched earlier stay so.
      setTouched((before) => ({ ...before, ...Object.fromEntries(Object.keys(values).map((field) => [field, true])) }));
      // Replaces all messages: one for a field that `values` leaves out disappears.
      setErrors(found);
      return found;
    },
    reset() {
      resets.current += 1;
      setErrors({});
      setTouched({});
    },
  };
}
