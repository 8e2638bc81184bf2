import { type ReactNode, Suspense } from 'react';
import { useSearchParams } from 'react-router';
import { PageHeader } from './PageShell.tsx';
import { Segmented, type ViewOption } from './Segmented.tsx';
import { Spinner } from './Spinner.tsx';

/** A page of several views. The chosen one stands in the address as `?view=`; the first one needs no address of its own. */
export function HubFrame({
  title,
  description,
  views,
  toolbarActions,
  children,
}: {
  title: string;
  description?: ReactNode;
  views: readonly ViewOption[];
  toolbarActions?: ReactNode;
  children: (view: string) => ReactNode;
}) {
  const [search, setSearch] = useSearchParams();
  const first = views[0]?.value ?? '';
  const asked = search.get('view');
  const view = views.find((option) => option.value === asked)?.value ?? first;

  return (
    <>
      <PageHeader
        title={title}
        description={description}
        actions={
          <>
            <Segmented
              options={views}
              value={view}
              onChange={(next) => setSearch(next === first ? {} : { view: next }, { replace: true })}
              ariaLabel={`${title}视图`}
            />
            {toolbarActions}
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
        {children(view)}
      </Suspense>
    </>
  );
}
