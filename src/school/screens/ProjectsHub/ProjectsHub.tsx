/*
 * Lays out the hub for clubs and projects, with `ClubsPage` for the 'clubs' view and
 * `ProjectsPage` for the other five, both loaded lazily. The view is carried by `?view=`, and a
 * path that ends in a view's name is first redirected to that form.
 */
import { Navigate, useLocation } from 'react-router';
import { HubFrame } from '#core/kit/HubFrame.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { lazy } from '#core/lazy.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';

const loading = <StatusPanel tone="loading" title="正在加载模块…" />;
const ClubsPage = lazy(async () => (await import('./clubs/ClubsPage.tsx')).ClubsPage, loading);
const ProjectsPage = lazy(async () => (await import('./projects/ProjectsPage.tsx')).ProjectsPage, loading);

const VIEWS = [
  { value: 'clubs', label: '社团' },
  { value: 'all', label: '项目' },
  { value: 'logs', label: '过程日志' },
  { value: 'works', label: '作品' },
  { value: 'competitions', label: '竞赛' },
  { value: 'outcomes', label: '成果' },
] as const;
/** Those about projects, which share one page. */
export type ProjectView = Exclude<(typeof VIEWS)[number]['value'], 'clubs'>;

export default function ProjectsHub() {
  const { pathname, search } = useLocation();
  const isPersonal = useIsPersonal();
  const asked = VIEWS.find(({ value }) => pathname.endsWith(`/${value}`));
  // A path ending in `/logs` becomes `/projects?view=logs`, one ending in `/clubs` plain
  // `/projects`. A query that already has `view=` wins over the path. `replace` keeps the old
  // address out of the history, so going back doesn't run into the redirect again.
  if (asked && !search.includes('view=')) {
    return <Navigate to={asked.value === 'clubs' ? '/projects' : `/projects?view=${asked.value}`} replace />;
  }
  return (
    <HubFrame
      title="项目与社团"
      description="社团、项目、过程日志、作品、竞赛与成果共享服务端授权、阶段与审计事实链。"
      views={VIEWS}
    >
      {(view) =>
        view === 'clubs' ? <ClubsPage /> : <ProjectsPage view={view as ProjectView} isPersonal={isPersonal} />
      }
    </HubFrame>
  );
}

function useIsPersonal(): boolean {
  const { availableAccounts } = useSession();
  const selectedId = useSelectedAccountId();
  const account = availableAccounts.find(({ id }) => id === selectedId);
  // An account that isn't found has no kind and therefore counts as personal; in a demo build the
  // answer is always false.
  return !isDemoBuild && account?.kind !== 'ORGANIZATION';
}
