/*
 * Ties the filters, the list and the detail sheet of the user directory together. Filters and
 * offset are local state; a change to either reads the list anew through `usePanelState`, whose
 * state picks the loading, forbidden, error or table view. The opened user is no state of its own
 * but the `userId` parameter of the address: `show` writes it, `userIdIn` reads it back, and the
 * sheet follows.
 */
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { listPlatformUsers } from '../../client/platform-api.ts';
import type { UserDirectoryFilters } from '../../contract/people.ts';
import { isUserSegment } from '../../model/people-texts.ts';
import { UserDetailSheet } from '../../parts/UserDetailSheet.tsx';
import { useKeptFocus } from '../../parts/use-kept-focus.ts';
import { usePanelState } from '../../parts/widgets/use-panel-state.ts';
import { ExportUsers } from './ExportUsers.tsx';
import { UserFilters } from './UserFilters.tsx';
import { UserTable } from './UserTable.tsx';
import { userIdIn } from './user-id-in.ts';

const PAGE = 50;

/** Every teacher of the platform, by how far she has come. The chosen one stands in the address. */
export default function PlatformUsersPage({ title = '用户列表' }: { title?: string }) {
  const [parameters, setParameters] = useSearchParams();
  // The address gives the segment at the first render alone; later the filters and the address go
  // separate ways. A missing or unknown segment becomes `ALL`.
  const [filters, setFilters] = useState<UserDirectoryFilters>(() => {
    const segment = parameters.get('segment');
    return { query: '', plan: 'ALL', activation: 'ALL', segment: isUserSegment(segment) ? segment : 'ALL' };
  });
  const [offset, setOffset] = useState(0);
  const table = useKeptFocus();
  // Taken apart for the dependencies below: `filters` is a new object after each `apply`, even
  // when its values are the same.
  const { query, plan, activation, segment } = filters;
  const { state, reload } = usePanelState(
    (signal) => listPlatformUsers({ ...filters, limit: PAGE, offset }, signal),
    [query, plan, activation, segment, offset],
  );

  function apply(next: Partial<UserDirectoryFilters>) {
    setFilters((current) => ({ ...current, ...next }));
    // The old offset may lie behind the end of the new result: 100 fits 300 users, but not 20.
    // React batches both updates of one event, so the list is read once.
    setOffset(0);
  }

  function show(userId: number | null) {
    // `replace` adds no history entry, so that Back doesn't step through the details opened
    // before.
    setParameters(
      (current) => {
        // Copied, so that other parameters such as `segment` outlast the opening and closing of a
        // detail.
        const next = new URLSearchParams(current);
        if (userId === null) next.delete('userId');
        else next.set('userId', String(userId));
        return next;
      },
      { replace: true },
    );
  }

  return (
    <PageShell
      title={title}
      description="按注册、激活、会员、分群与最近使用筛选用户，点击用户查看运营详情。联系方式与平台数据仅对具备查看权限的后台成员展示。"
    >
      <UserFilters filters={filters} onApply={apply} onRefresh={reload}>
        <ExportUsers filters={filters} />
      </UserFilters>
      {state.kind === 'loading' ? (
        <StatusPanel tone="loading" title="正在读取用户列表" description="正在汇总注册、激活、会员与最近使用数据。" />
      ) : state.kind === 'forbidden' ? (
        <StatusPanel
          tone="permission"
          title="无权查看用户数据"
          description="用户明细属于平台敏感数据，请确认拥有平台数据查看权限，且后台授权仍有效。"
        />
      ) : state.kind === 'error' ? (
        <StatusPanel
          tone="error"
          title="用户列表暂时无法读取"
          description={state.message}
          action={
            <Button variant="secondary" onClick={reload}>
              重试
            </Button>
          }
        />
      ) : (
        <UserTable ref={table} list={state.data} offset={offset} pageSize={PAGE} onPage={setOffset} onShow={show} />
      )}
      <UserDetailSheet
        userId={userIdIn(parameters)}
        title="用户运营详情"
        description="资料、激活、会员、额度和最近使用记录来自平台 Core 事实。标签与备注属于运营记录，写入会被审计。"
        onClose={() => show(null)}
      />
    </PageShell>
  );
}
