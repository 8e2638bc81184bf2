/*
 * Opens a drawer with the people behind one funnel step, either those who reached it or those lost
 * there. The outer component decides which stage is on show and keeps it through closing;
 * StageUsers holds outcome and offset and loads one page for them; Page draws the result and sends
 * a new offset back up. A changed outcome or offset therefore leads to a new request, whose answer
 * replaces the list.
 */
import { Clock } from 'lucide-react';
import { useRef, useState } from 'react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { listFunnelStageUsers } from '../../../client/platform-api.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { Funnel, FunnelFilters, FunnelOutcome, FunnelStageUserPage } from '../../contract/funnels.ts';
import { formatElapsed } from '../../model/funnel-texts.ts';
import { PersonList, PersonPager } from '../../parts/PersonList.tsx';

/**
 * Goes to the server as the limit and to the pager as the step size, so both have to use this one
 * value.
 */
const PAGE = 20;
const outcomes = [
  { value: 'reached', label: '已到达' },
  { value: 'dropped', label: '在此流失' },
] as const;

interface Stage {
  funnel: Funnel | null;
  stageKey: string | null;
  filters: FunnelFilters;
}

/** Who of the mature cohort reached a step, or was lost there. */
export function FunnelStageUsersSheet({ open, onClose, ...stage }: Stage & { open: boolean; onClose: () => void }) {
  // While it closes, it shows what it showed.
  const shown = useRef<Stage>(stage);
  // Has to run before the ref is read, so the render that opens the drawer already shows the new
  // stage. On closing, the caller's stageKey is null again, but the ref still holds the last one,
  // and title and list stay in place.
  if (open) shown.current = stage;
  const { funnel, stageKey, filters } = shown.current;
  // Stays undefined without a funnel or with an unknown key; the title then uses its general
  // wording.
  const step = funnel?.steps.find(({ key }) => key === stageKey);
  return (
    <Drawer
      open={open}
      wide
      title={`${funnel?.title ?? '漏斗'} · ${step?.label ?? '用户明细'}`}
      description="按相同成熟 cohort 口径查看阶段用户，可继续打开用户运营详情。"
      onClose={onClose}
    >
      {funnel && stageKey ? (
        <StageUsers key={`${funnel.key} ${stageKey}`} funnelKey={funnel.key} stageKey={stageKey} filters={filters} />
      ) : null}
    </Drawer>
  );
}

/**
 * Mounted under a key made of funnel and step, so another step starts afresh with reached people
 * at offset 0 instead of inheriting a page deep in the former list.
 */
function StageUsers({ funnelKey, stageKey, filters }: { funnelKey: string; stageKey: string; filters: FunnelFilters }) {
  const [outcome, setOutcome] = useState<FunnelOutcome>('reached');
  const [offset, setOffset] = useState(0);
  const { state } = usePanelState(
    (signal) => listFunnelStageUsers({ ...filters, funnelKey, stageKey, outcome, offset, limit: PAGE }, signal),
    [filters, outcome, offset],
    { forbidden: [], fallback: '用户列表暂不可用' },
  );

  return (
    <div className="flex flex-col gap-3">
      <PressGroup
        label="用户结果"
        options={outcomes}
        value={outcome}
        onPress={(next) => {
          setOutcome(next);
          // The two outcomes are separate lists. Without this, going from offset 40 of one to the
          // other would ask for its 41st person onward, which may not exist. React applies both
          // updates in one render, so no request goes out with the old offset.
          setOffset(0);
        }}
      />
      {state.kind === 'loading' ? (
        <StatusPanel tone="loading" title="正在读取用户明细" description="按相同漏斗口径加载分页名单。" />
      ) : state.kind === 'ready' ? (
        <Page page={state.data} onPage={setOffset} />
      ) : (
        <StatusPanel
          tone="error"
          title="用户明细暂时无法读取"
          description={state.kind === 'error' ? state.message : null}
        />
      )}
    </div>
  );
}

/**
 * The page number comes from the offset and limit in the answer: offset 40 with limit 20 gives
 * floor(2) + 1, page 3. Elapsed time starts at the previous step and ends at this step, or at the
 * last activity for somebody without a stageAt; the wording before it switches on the same
 * condition.
 */
function Page({ page, onPage }: { page: FunnelStageUserPage; onPage: (offset: number) => void }) {
  return (
    <>
      <p className="text-ink-3 text-note">
        共 {formatMetricNumber(page.totalUsers)} 人 · 第 {Math.floor(page.offset / page.limit) + 1} 页
      </p>
      <PersonList
        emptyLabel="该结果暂无成熟用户。"
        people={page.users.map((user) => ({
          userId: user.userId,
          displayName: user.displayName,
          note: `${user.publicCode} · ${user.registrationMethod}`,
          facts: [
            ['入组时间', user.entryAt],
            ['上一步时间', user.previousAt],
            ['阶段时间', user.stageAt],
            ['最近活跃', user.lastActiveAt],
          ],
          children: (
            <p className="mt-1.5 flex items-center gap-1.5 text-note [&>svg]:size-3.5">
              <Clock aria-hidden="true" />
              {user.stageAt ? '从上一步到达该阶段' : '从上一步至最近活跃'}：
              {formatElapsed(user.previousAt, user.stageAt ?? user.lastActiveAt)}
            </p>
          ),
        }))}
      />
      <PersonPager page={page} size={PAGE} onChange={onPage} />
    </>
  );
}
