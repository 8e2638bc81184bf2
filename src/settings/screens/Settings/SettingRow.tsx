import type { ReactNode } from 'react';

/** One setting: what it is, and at the end of the row what changes it. */
export function SettingRow({
  label,
  description,
  children,
}: {
  label: ReactNode;
  description?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <div className="flex min-h-14 flex-wrap items-center justify-between gap-x-6 gap-y-2 py-3">
      <div className={`min-w-0 flex-1 ${description ? 'basis-48' : 'basis-32'}`}>
        <p className="text-ink">{label}</p>
        {description ? <p className="text-note">{description}</p> : null}
      </div>
      {children ? <div className="flex max-w-full flex-wrap items-center gap-2">{children}</div> : null}
    </div>
  );
}

/** Rows under each other, divided by lines. */
export function SettingRows({ children }: { children: ReactNode }) {
  return <div className="divide-y divide-line">{children}</div>;
}
