import type { ReactNode } from 'react';
import { SettingRow } from '../SettingRow.tsx';

/** One way to sign in: what it is now, how to change it, and below it the form in which that is done. */
export function SignInRow({
  label,
  value,
  badge,
  actions,
  message,
  children,
}: {
  label: string;
  value: ReactNode;
  badge?: ReactNode;
  actions?: ReactNode;
  message?: string;
  children?: ReactNode;
}) {
  return (
    <div>
      <SettingRow
        label={label}
        description={
          <span className="flex flex-wrap items-center gap-x-2">
            {value}
            {badge}
          </span>
        }
      >
        {actions}
      </SettingRow>
      {children}
      <p role="status" className="-mt-1.5 pb-3 text-small empty:hidden">
        {message}
      </p>
    </div>
  );
}

/** Opens below its row; Enter sends it. */
export function SignInForm({
  onSubmit,
  note,
  children,
}: {
  onSubmit: () => void;
  note?: ReactNode;
  children: ReactNode;
}) {
  return (
    <form
      noValidate
      className="mb-3 grid gap-3 rounded-control bg-sunken p-4"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {children}
      {note ? <p className="text-ink-3 text-note">{note}</p> : null}
    </form>
  );
}
