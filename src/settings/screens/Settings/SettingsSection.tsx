import { type ReactNode, useId } from 'react';

/** A part of a group under its own heading; a line sets it off from the one before. */
export function SettingsSection({
  id,
  title,
  description,
  actions,
  children,
}: {
  /** To be scrolled to. */
  id?: string;
  title: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  children?: ReactNode;
}) {
  const titleId = useId();
  return (
    <section
      id={id}
      aria-labelledby={titleId}
      className="scroll-mt-(--top-bar) border-line py-5 first:pt-0 last:pb-0 [&+&]:border-t [section+&]:border-t"
    >
      <header className="mb-2 flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
        <div className="min-w-0 flex-1 basis-48">
          <h3 id={titleId} className="font-semibold text-ink text-lead">
            {title}
          </h3>
          {description ? <p className="text-note">{description}</p> : null}
        </div>
        {actions ? <div className="flex flex-wrap items-center gap-2">{actions}</div> : null}
      </header>
      {children}
    </section>
  );
}
