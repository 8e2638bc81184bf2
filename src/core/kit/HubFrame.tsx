/*
 * Shows one of several views under a shared page header, with the choice kept in the address.
 * HubFrame reads `view` from the search parameters, matches it against `views`, and passes the
 * result to `children`. A shown view can add its own buttons to the header through HubActions,
 * which portals them into an empty element there. Context carries that element down, so HubActions
 * has to be rendered inside the frame's children.
 */
import { createContext, type ReactNode, Suspense, useContext, useState } from 'react';
import { createPortal } from 'react-dom';
import { useSearchParams } from 'react-router';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { PageHeader, PhoneActions } from './PageShell.tsx';
import { Segmented, type ViewOption } from './Segmented.tsx';
import { Spinner } from './Spinner.tsx';

const ActionsPlace = createContext<HTMLElement | null>(null);

/** What the shown view adds to the actions of the frame around it. */
export function HubActions({ children }: { children: ReactNode }) {
  const place = useContext(ActionsPlace);
  // Null until the header's element is mounted, and outside a HubFrame.
  if (!place) return null;
  return createPortal(<PhoneActions>{children}</PhoneActions>, place);
}

/** A page of several views. The chosen one stands in the address as `?view=`; the first one needs no address of its own. */
export function HubFrame({
  title,
  kicker,
  hint,
  description,
  views,
  toolbarActions,
  children,
}: {
  title: string;
  kicker?: ReactNode;
  hint?: ReactNode;
  description?: ReactNode;
  views: readonly ViewOption[];
  toolbarActions?: ReactNode;
  children: (view: string) => ReactNode;
}) {
  // State and not a ref: setting it renders again, and only then can HubActions find its place.
  const [actionsPlace, setActionsPlace] = useState<HTMLElement | null>(null);
  const [search, setSearch] = useSearchParams();
  const first = views[0]?.value ?? '';
  const asked = search.get('view');
  // An unknown or absent `view` falls back to the first one.
  const view = views.find((option) => option.value === asked)?.value ?? first;

  function show(next: string) {
    // Replaces the whole query, so other parameters are dropped as well. No history entry is added
    // per view.
    if (mayLeavePage()) setSearch(next === first ? {} : { view: next }, { replace: true });
  }

  return (
    <>
      <PageHeader
        title={title}
        kicker={kicker}
        hint={hint}
        description={description}
        actions={
          <>
            <Segmented options={views} value={view} onChange={show} ariaLabel={`${title}视图`} />
            {toolbarActions}
            <div ref={setActionsPlace} className="contents" />
          </>
        }
      />
      <Suspense
        fallback={
          <p role="status" className="flex items-center justify-center gap-2 py-12 text-ink-3">
            <Spinner />
            正在加载模块…
          </p>
        }
      >
        <ActionsPlace value={actionsPlace}>{children(view)}</ActionsPlace>
      </Suspense>
    </>
  );
}
