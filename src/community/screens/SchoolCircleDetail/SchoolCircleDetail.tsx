/*
 * Shows one school circle to a signed-in user, with an overview and, for active members, a
 * resource library. The id comes from the route, the circle from a load, and the chosen view from
 * the query string, so a link can point straight at the resources. Child components change the
 * circle on the server and then call onChanged, which is the load's refetch; the fresh circle
 * comes down again as props. No part of the page edits the loaded circle itself.
 */
import { Link, useParams, useSearchParams } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { applyToCircle, getCircle } from '../../client/circle-api.ts';
import { isCircleId, type SchoolCircle } from '../../contract/circles.ts';
import { circleMembershipState } from '../../model/circle-membership.ts';
import { SignedInOnly } from '../../parts/SignedInOnly.tsx';
import { CircleOverview } from './overview/CircleOverview.tsx';
import { CircleResourceLibrary } from './resources/CircleResourceLibrary.tsx';

export default function SchoolCircleDetail() {
  // The id is also the key of CirclePage, so going from one circle to another mounts a new page
  // and carries over no state from the last.
  const { id = '' } = useParams();
  return (
    <SignedInOnly path={`/community/circle/${id}`} reason="查看圈子详情需要登录课岚网账号">
      <CirclePage key={id} circleId={id} />
    </SignedInOnly>
  );
}

function CirclePage({ circleId }: { circleId: string }) {
  const { session } = useSession();
  // The session id belongs to the key because the answer holds the viewer's own role and
  // membership status. Without it, a change of account could show the former user's standing.
  const load = useLoad(['circle', circleId, session?.id], () => getCircle(circleId), isCircleId(circleId));
  // After a change the page stays where it is until the new answer is in.
  if (load.isFetching && !load.isFetchedAfterMount) {
    // Covers the first fetch of this mount even when an older answer is cached, so a stale
    // membership is not shown first. Later refetches pass by this branch, and open dialogs and
    // typed text survive them.
    return <StatusPanel tone="loading" title="加载中…" className="max-md:m-4" />;
  }
  // Two cases share this panel: a failed load shows its own message, and no error but no data
  // either reads as a circle that does not exist.
  if (load.isError || !load.data) {
    return (
      <StatusPanel
        tone="error"
        className="max-md:m-4"
        title={load.isError ? messageOf(load.error, '加载失败') : '圈子不存在'}
        action={
          <Link to="/community/friends" className={buttonLook('secondary')}>
            返回学校广场
          </Link>
        }
      />
    );
  }
  return <Circle circle={load.data} onChanged={load.refetch} />;
}

const VIEWS = [
  { value: 'overview', label: '圈子概况' },
  { value: 'resources', label: '资源共享' },
] as const;

function Circle({ circle, onChanged }: { circle: SchoolCircle; onChanged: () => Promise<unknown> }) {
  const { session } = useSession();
  const [search, setSearch] = useSearchParams();
  const isActive = circle.myMembershipStatus === 'ACTIVE';
  // The query alone does not open the library. For somebody who is not an active member,
  // ?view=resources falls back to the overview, and the tabs are left out as well.
  const view = isActive && search.get('view') === 'resources' ? 'resources' : 'overview';

  function show(next: (typeof VIEWS)[number]['value']) {
    // The order matters: a click on the current tab returns before mayLeavePage is asked, so
    // unsaved work is brought up only when the view would really change.
    if (next === view || !mayLeavePage()) return;
    // Works on a copy, so other parameters stay and the current ones are not altered in place.
    // Overview is the default and has no parameter: from ?view=resources&x=1 it leads to ?x=1.
    const query = new URLSearchParams(search);
    if (next === 'resources') query.set('view', next);
    else query.delete('view');
    setSearch(query);
  }

  return (
    <PageShell
      header={
        <>
          <Link to="/community/friends" className="text-primary text-small max-md:block max-md:px-4 max-md:pt-3">
            返回学校广场
          </Link>
          <CircleHeader circle={circle} onChanged={onChanged} />
        </>
      }
      viewSwitcher={isActive && <Tabs tabs={VIEWS} value={view} onChange={show} ariaLabel="学校圈内容" />}
    >
      {view === 'resources' ? (
        <CircleResourceLibrary circleId={circle.id} userId={session ? sessionOwnerId(session) : ''} />
      ) : (
        <CircleOverview circle={circle} onChanged={onChanged} />
      )}
    </PageShell>
  );
}

function CircleHeader({ circle, onChanged }: { circle: SchoolCircle; onChanged: () => Promise<unknown> }) {
  const { isSaving, save } = useSaving({ say: toastError });
  // Button, label and pending notice all follow from the loaded status and role, so they change
  // only once a fresh circle has arrived.
  const { canJoin, isPending, joinLabel } = circleMembershipState(circle.myMembershipStatus, circle.myRole);

  const apply = () =>
    save(async () => {
      // If this throws, the lines below are skipped: no success toast and no refetch. The text
      // handed to save is for that failure.
      await applyToCircle(circle.id);
      toastSuccess('已发送加入申请');
      // Awaited within save, so the button stays busy until the refetch is over and cannot be
      // pressed again on the old status.
      await onChanged();
    }, '申请失败');

  return (
    <PageHeader
      title={
        <span className="flex flex-wrap items-center gap-2">
          <span className="wrap-anywhere">{circle.name}</span>
          <Tag>{circle.memberCount} 名成员</Tag>
          {circle.myRole === 'OWNER' && <StatusBadge tone="success">创建人</StatusBadge>}
          {circle.myRole === 'ADMIN' && <StatusBadge tone="info">管理员</StatusBadge>}
        </span>
      }
      description={isPending && <span role="status">已提交加入申请，等待圈子管理员审批。</span>}
      actions={
        canJoin && (
          <Button loading={isSaving} loadingText="申请中…" onClick={apply}>
            {joinLabel}
          </Button>
        )
      }
    />
  );
}
