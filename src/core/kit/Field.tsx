import { createContext, type ReactNode, useContext, useId } from 'react';
import { classNames } from './class-names.ts';

type FieldControl = { id: string; 'aria-describedby'?: string; 'aria-invalid'?: boolean; 'aria-required'?: boolean };

const FieldContext = createContext<FieldControl | null>(null);

/** What a control inside a Field takes over from it: id, description, validity. Its own properties win. */
export function useFieldControl<Props extends object>(props: Props): Props & Partial<FieldControl> {
  return { ...useContext(FieldContext), ...props };
}

/** Label, control and, below it, the error or else the hint. The control inside finds its id by itself. */
export function Field({
  id: givenId,
  label,
  hint,
  error,
  required,
  className,
  children,
}: {
  /** Of the control, where something outside has to find it. */
  id?: string;
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  required?: boolean;
  className?: string;
  children: ReactNode;
}) {
  const ownId = useId();
  const id = givenId ?? ownId;
  const noteId = `${id}-note`;
  const control: FieldControl = {
    id,
    'aria-describedby': error || hint ? noteId : undefined,
    'aria-invalid': error ? true : undefined,
    'aria-required': required || undefined,
  };
  return (
    <div className={classNames('flex min-w-0 flex-col gap-1', className)}>
      <label htmlFor={id} className="text-small">
        {label}
        {required ? (
          <span aria-hidden="true" className="text-bad">
            {' *'}
          </span>
        ) : null}
      </label>
      <FieldContext value={control}>{children}</FieldContext>
      {error ? (
        <p id={noteId} role="alert" className="text-bad text-note">
          ⚠️ {error}
        </p>
      ) : hint ? (
        <p id={noteId} className="text-ink-3 text-note">
          {hint}
        </p>
      ) : null}
    </div>
  );
}

/** Edge, ground and states of everything one types or chooses in: as wide as its place, unless a `className` has a width. */
export const fieldBox =
  'kit-field [:where(&)]:w-full min-w-0 rounded-control border border-field bg-sheet text-body text-ink outline-none transition-colors max-md:text-lead pointer-coarse:text-lead ' +
  'placeholder:text-ink-3 placeholder:opacity-100 hover:border-ink-2 focus:border-primary focus:ring-1 focus:ring-primary ' +
  'aria-invalid:border-bad aria-invalid:ring-1 aria-invalid:ring-bad ' +
  'disabled:border-line disabled:bg-sunken disabled:text-ink-3 disabled:opacity-100 disabled:ring-0';
