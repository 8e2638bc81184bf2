/*
 * Ties the growth page together: it loads the bundle, switches between overview and locations, and
 * opens the sheet for a single slice. The reload counter is shared by the bundle and the
 * locations, so raising it renews both. The slice lives here, above the two views, because bars
 * and rows in the overview set it and the drawer beside them shows it. A day's slice is set twice,
 * first without its people and then with them or with an error.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { fetchGrowthDetail } from '../../../client/platform-api.ts';
import { formatLocalTime } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { GrowthSeries, PlatformGrowth } from '../../contract/growth.ts';
import { GrowthOverview } from './GrowthOverview.tsx';
import { GrowthSliceSheet } from './GrowthSliceSheet.tsx';
import { loadGrowthBundle } from './growth-bundle.ts';
import { daySlice, type GrowthSlice, withPeople } from './growth-slices.ts';
import { LocationsView } from './LocationsView.tsx';
import { useUserLocations } from './use-user-locations.ts';

export type GrowthView = 'overview' | 'locations';

const VIEWS: { value: GrowthView; name: string; note: string }[] = [
  { value: 'overview', name: '增长概览', note: '规模与趋势' },
  { value: 'locations', name: '用户分布', note: '省市与 IP' },
];

/** How the platform grows, and where its teachers are. `sectionOnly`: one of the two, as a part of a section. */
export default function PlatformGrowthPage({
  title,
  initialView = 'overview',
  sectionOnly = false,
  onNavigateView,
}: {
  title?: string;
  initialView?: GrowthView;
  sectionOnly?: boolean;
  /** Leads to the other view; without it the page shows it itself. */
  onNavigateView?: (view: GrowthView) => void;
}) {
  // initialView counts for the first render only; afterwards the view changes through setView.
  // When onNavigateView is given, the overview's button calls that instead and this state stays as
  // it is.
  const [view, setView] = useState(initialView);
  // A counter, not a flag, so that every reload gives a new value and the dependency on it changes
  // each time.
  const [reloads, setReloads] = useState(0);
  const [slice, setSlice] = useState<GrowthSlice | null>(null);
  const { state } = usePanelState(loadGrowthBundle, [reloads], { staysMeanwhile: true });
  const locations = useUserLocations(view === 'locations', reloads);

  const reload = () => setReloads((count) => count + 1);
  // Besides raising the counter, this makes the locations forget what they hold. The button in the
  // header and the retry of the locations use it; the retry of the bundle uses reload alone.
  function refresh() {
    locations.forget();
    reload();
  }

  // Opens the sheet at once with the number already known from the bundle, then reads the people
  // of that day. A date that is not among the loaded days opens nothing.
  async function showDay({ daily }: PlatformGrowth, series: GrowthSeries, date: string) {
    const day = daily.find((one) => one.date === date);
    if (!day) return;
    const opened = daySlice(series, day);
    setSlice(opened);
    // A failed request becomes a value as well: the opened slice with listState "error", so title
    // and metrics remain. The const assertion keeps "error" from widening to string, which
    // GrowthSlice would not accept.
    const outcome = await fetchGrowthDetail(series, date).then(
      (detail) => withPeople(opened, series, detail),
      () => ({ ...opened, listState: 'error' as const }),
    );
    // The answer counts only if its slice is still the one open. Press 2026-05-11 and then
    // 2026-05-12, and a late answer for the first finds another key and is dropped. If the sheet
    // was closed meanwhile, current is null and stays null, so the answer does not open it again.
    setSlice((current) => (current?.key === opened.key ? outcome : current));
  }

  return (
    <PageShell
      header={
        <PageHeader
          title={title ?? (view === 'locations' ? '画像洞察' : '数据看板')}
          description="平台规模、注册来源、激活质量、转化与用户来源。IP 仅对系统管理员展示，省市为近似位置。"
          actions={
            <Button variant="secondary" size="sm" paused={state.kind === 'loading'} onClick={refresh}>
              <RefreshCw aria-hidden="true" className={classNames(state.kind === 'loading' && 'animate-spin')} />
              刷新数据
            </Button>
          }
        />
      }
    >
      {sectionOnly ? null : <GrowthViewSwitch view={view} onChange={setView} />}
      <PanelStateView
        state={state}
        loadingTitle="正在读取平台数据"
        loadingDescription="正在汇总规模、趋势、功能使用、订单与系统健康。用户分布会在切换后加载。"
        onRetry={reload}
      >
        {(bundle) => (
          <>
            {view === 'locations' ? (
              <LocationsView state={locations.state} onRetry={refresh} />
            ) : (
              <div
                role="tabpanel"
                id="growth-panel-overview"
                aria-label="增长概览"
                className="flex min-w-0 flex-col gap-4 max-md:gap-2"
              >
                <GrowthOverview
                  bundle={bundle}
                  onShowLocations={() => (onNavigateView ?? setView)('locations')}
                  onShowDay={(series, date) => showDay(bundle.growth, series, date)}
                  onShowSlice={setSlice}
                />
              </div>
            )}
            <p className="text-ink-3 text-note max-md:px-4">统计时间 {formatLocalTime(bundle.growth.generatedAt)}</p>
          </>
        )}
      </PanelStateView>
      <GrowthSliceSheet slice={slice} onClose={() => setSlice(null)} />
    </PageShell>
  );
}

function GrowthViewSwitch({ view, onChange }: { view: GrowthView; onChange: (view: GrowthView) => void }) {
  return (
    <Tabs
      id="growth"
      ariaLabel="增长大盘视图"
      tabs={VIEWS.map(({ value, name, note }) => ({
        value,
        label: (
          <span className="block text-left">
            {name}
            <span className="block font-normal text-ink-3 text-note">{note}</span>
          </span>
        ),
      }))}
      value={view}
      onChange={onChange}
    />
  );
}
