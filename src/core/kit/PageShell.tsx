import type { ReactNode } from 'react';
import { classNames } from './class-names.ts';

type PageHeaderProps = {
  title: ReactNode;
  kicker?: ReactNode;
  /** An InfoHint beside the title. */
  hint?: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
};

export function PageHeader({ title, kicker, hint, description, actions }: PageHeaderProps) {
  return (
    <header className="mb-5 flex flex-wrap items-end justify-between gap-x-6 gap-y-3 max-md:my-4 max-md:px-4">
      <div className="min-w-0">
        {kicker ? <p className="text-ink-3 text-note">{kicker}</p> : null}
        <div className="flex items-center gap-1">
          <h1 className="font-semibold text-ink text-page">{title}</h1>
          {hint}
        </div>
        {description ? <p className="mt-0.5 max-w-[38em] text-small">{description}</p> : null}
      </div>
      {actions ? (
        // On phones the views of a page take a line of their own.
        <div className="ml-auto flex flex-wrap justify-end gap-2 empty:hidden max-md:has-[>[role=radiogroup]]:w-full max-md:[&>[role=radiogroup]]:flex-1">
          {actions}
        </div>
      ) : null}
    </header>
  );
}

/** On phones the page's actions stand at the bottom, the main one as wide as 芽宝 leaves it. */
export const phoneActionBar =
  'max-md:fixed max-md:inset-x-0 max-md:bottom-0 max-md:z-20 max-md:flex max-md:flex-nowrap max-md:gap-2 max-md:border-line ' +
  'max-md:border-t max-md:bg-canvas max-md:pt-2 max-md:pr-17 max-md:pb-5 max-md:pl-4 max-md:*:last:flex-1';

/** A page's actions: beside its title, and on phones in the bar at the bottom. */
export function PhoneActions({ children }: { children: ReactNode }) {
  return (
    <div data-desktop-page-actions className={classNames('md:contents', phoneActionBar)}>
      {children}
    </div>
  );
}

type PageShellProps = {
  title?: ReactNode;
  description?: ReactNode;
  /** In place of the header made of title and description, as a PageHeader with actions. */
  header?: ReactNode;
  /** Pickers of what the page is about: class, term, date. A text alone is a line below the description. */
  scope?: ReactNode;
  viewSwitcher?: ReactNode;
  actions?: ReactNode;
  className?: string;
  children?: ReactNode;
};

/** The frame of every page. The desktop layout finds its regions by their data attributes. */
export function PageShell({
  title,
  description,
  header,
  scope,
  viewSwitcher,
  actions,
  className,
  children,
}: PageShellProps) {
  return (
    <div data-desktop-page-shell data-desktop-page-surface className={classNames('min-w-0', className)}>
      {header ?? <PageHeader title={title} description={description} />}
      {scope ? (
        <section
          aria-label="页面范围"
          className={
            typeof scope === 'string'
              ? '-mt-4.5 mb-5 text-ink-3 text-small max-md:-mt-3 max-md:mb-4 max-md:px-4'
              : 'mb-4 flex flex-wrap items-end gap-3 rounded-sheet border border-line bg-sheet px-5 py-4 max-md:mb-2 max-md:rounded-none max-md:border-x-0 max-md:px-4 max-md:py-2'
          }
        >
          {scope}
        </section>
      ) : null}
      {viewSwitcher ? (
        <section aria-label="页面视图" className="mb-4 max-md:mb-2 max-md:px-4">
          {viewSwitcher}
        </section>
      ) : null}
      <div data-desktop-page-content className="flex min-w-0 flex-col gap-4 max-md:gap-2">
        {children}
      </div>
      {actions ? (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
        <footer
          data-desktop-page-actions
          role="group"
          aria-label="页面操作"
          className={classNames(
            'mt-4 flex flex-wrap justify-end gap-2 border-line border-t pt-4 max-md:m-0',
            phoneActionBar,
          )}
        >
          {actions}
        </footer>
      ) : null}
    </div>
  );
}
