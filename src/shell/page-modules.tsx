import { type ComponentType, lazy, type ReactElement, Suspense } from 'react';
import { Spinner } from '#core/kit/Spinner.tsx';
import Dashboard from './dashboard/Dashboard.tsx';
import { pages } from './pages.ts';

const DomainPreview = lazy(() => import('#core/preview/DomainPreview.tsx'));

// Made once: a lazy component made while rendering would load and mount anew each time.
// The dashboard comes with the frame, being what most visits begin with.
const pageComponents = new Map<string, ComponentType>([
  ['dashboard', Dashboard],
  ...Object.entries(pages).map(([key, load]): [string, ComponentType] => [key, lazy(load)]),
]);

/** The page of a component key of the route table. */
export function routeElement(component: string): ReactElement {
  const Page = pageComponents.get(component) ?? DomainPreview;
  return (
    <Suspense fallback={<ModuleLoadingFallback />}>
      <Page />
    </Suspense>
  );
}

const preloaded = new Set<string>();

/** Fetches a page before it is asked for, as when the pointer reaches its link. */
export function preloadRouteModule(component: string): void {
  if (preloaded.has(component)) return;
  preloaded.add(component);
  // A failure here is not the page's failure: opening it loads it again.
  pages[component]?.().catch(() => undefined);
}

export function ModuleLoadingFallback() {
  return (
    <p role="status" className="flex items-center justify-center gap-2 p-12 text-ink-3 text-small">
      <Spinner />
      正在加载模块…
    </p>
  );
}
