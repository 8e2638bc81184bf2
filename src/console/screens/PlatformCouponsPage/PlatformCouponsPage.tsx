/*
 * Holds the window of days, the search text and the offset, and hands them to useInvitations,
 * which reads the overview and the links together. Its state decides what stands below the header:
 * a loading notice, a failure with a retry button, or the panels. The panels get their data from
 * here and send changes of query and offset back, which leads to the next read.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { WindowDaysSwitch } from '../../parts/widgets/WindowDaysSwitch.tsx';
import { InvitationFigures } from './InvitationFigures.tsx';
import { InvitationLinkTable } from './InvitationLinkTable.tsx';
import { InvitationQuality } from './InvitationQuality.tsx';
import { InvitationRanking } from './InvitationRanking.tsx';
import { InvitationTrendChart } from './InvitationTrendChart.tsx';
import { useInvitations } from './use-invitations.ts';

/** How the teachers' invitations spread. It only reads. */
export default function PlatformCouponsPage() {
  const [days, setDays] = useState(30);
  // An offset has a meaning only for one window and one query, so a change of either sets it back
  // to 0. Otherwise a search with three hits, made at offset 40, would show an empty page.
  const [offset, setOffset] = useState(0);
  // Kept here rather than in the link table, which is unmounted whenever the state is not ready
  // and would lose the text.
  const [query, setQuery] = useState('');
  // The object is new at each render, which does no harm: the hook depends on its three values,
  // not on the object.
  const { state, reload } = useInvitations({ days, query, offset });

  return (
    <PageShell title="活动运营">
      <header className="flex flex-wrap items-center justify-between gap-3 max-md:px-4">
        <div>
          <h2 className="font-semibold text-ink text-lead">邀请链接管理</h2>
          <p className="text-small">观察有效邀请和裂变趋势，IP 相同只作为可能同单位的提示。</p>
        </div>
        <WindowDaysSwitch
          days={days}
          onChange={(next) => {
            // React batches both updates into one render, so no read goes out with the new window
            // and the old offset.
            setDays(next);
            setOffset(0);
          }}
        />
      </header>
      {state.kind === 'loading' ? (
        <StatusPanel tone="loading" title="正在读取邀请运营" description="正在汇总邀请链接、有效邀请与裂变趋势。" />
      ) : state.kind !== 'ready' ? (
        <StatusPanel
          tone={state.kind === 'forbidden' ? 'permission' : 'error'}
          title={state.kind === 'forbidden' ? '无权查看活动运营' : '活动暂时无法读取'}
          description={state.message}
          action={
            <Button variant="secondary" onClick={reload}>
              重试
            </Button>
          }
        />
      ) : (
        <>
          <InvitationFigures summary={state.data.overview.summary} />
          <InvitationTrendChart trend={state.data.overview.trend} />
          <div className="grid grid-cols-[minmax(0,1fr)_20rem] items-start gap-4 max-xl:grid-cols-1 max-md:gap-2">
            <InvitationRanking ranking={state.data.overview.ranking} />
            <InvitationQuality {...state.data.overview} />
          </div>
          <InvitationLinkTable
            page={state.data.links}
            query={query}
            onSearch={(text) => {
              // Searching and paging also read the overview again, since both requests hang on the
              // same values.
              setQuery(text);
              setOffset(0);
            }}
            onPage={setOffset}
          />
        </>
      )}
    </PageShell>
  );
}
