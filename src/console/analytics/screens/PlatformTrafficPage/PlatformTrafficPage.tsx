/*
 * Polls today's traffic and shows it as totals, an hourly curve and a page ranking, either as a
 * page of its own or as a section of another. The chosen hour is held at the top: a click on the
 * curve sets it, the curve marks it, and the detail sheet reads it. The sheet stands outside the
 * state view, so it does not depend on how the overview is drawn. Yesterday's summary appears on
 * the standalone page alone.
 */
import { type ReactNode, useState } from 'react';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { formatBeijingTime } from '../../../model/formats.ts';
import { NamedStateView } from '../../../parts/widgets/NamedStateView.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { fetchTrafficOverview } from '../../client/traffic-api.ts';
import type { TrafficMetric, TrafficOverview } from '../../contract/traffic.ts';
import type { HourSelection } from '../../parts/HourSheet.tsx';
import { RefreshButton } from '../../parts/RefreshButton.tsx';
import { usePolledState } from '../../parts/use-polled-state.ts';
import { HourDetailSheet } from './HourDetailSheet.tsx';
import { HourlyTrafficChart } from './HourlyTrafficChart.tsx';
import { PageRankingTable } from './PageRankingTable.tsx';
import { TrafficTotalsStrip } from './TrafficTotalsStrip.tsx';
import { TRAFFIC_METRICS } from './traffic-texts.ts';
import { YesterdaySummary } from './YesterdaySummary.tsx';

/**
 * PressGroup takes `value` where the metric texts have `key`; the order of the buttons is that of
 * TRAFFIC_METRICS.
 */
const METRICS = TRAFFIC_METRICS.map(({ key, label }) => ({ value: key, label }));

/** How the workbench is visited today. `embedded`: as a part of a section. */
export default function PlatformTrafficPage({ embedded = false }: { embedded?: boolean }) {
  // Null means that no hour is chosen. The curve and the sheet share this one value, so closing
  // the sheet also takes the mark off the curve.
  const [selection, setSelection] = useState<HourSelection | null>(null);
  const { state, isRefreshing, refresh } = usePolledState(fetchTrafficOverview, 'today', {
    fallback: '访问流量暂不可用',
    followsToday: true,
    // The day is taken from the answer, not from the browser's clock.
    dayOf: ({ date }) => date,
    // A selection names an hour of a certain date, so it must not outlive the data it was picked
    // from.
    onReset: () => setSelection(null),
  });
  // The line above the state view and yesterday's summary need the overview too, and must do
  // without it until it is ready.
  const overview = state.kind === 'ready' ? state.data : null;

  // YesterdaySummary is given the time of the overview, so each newly generated overview makes it
  // read again. Before there is one, the kind of state serves as the key, and a change from one
  // kind to another has the same effect.
  return (
    <Frame embedded={embedded}>
      <div className="flex items-center gap-3 max-md:px-4">
        <p aria-live="polite" className="flex-1 text-ink-3 text-small">
          {overview ? `${overview.date} · 更新于 ${formatBeijingTime(overview.generatedAt)}` : '今日访问数据'}
          {isRefreshing ? ' · 正在刷新…' : ' · 页面可见时每分钟刷新'}
        </p>
        <RefreshButton isRefreshing={isRefreshing} onClick={refresh} />
      </div>
      {embedded ? null : <YesterdaySummary after={overview?.generatedAt ?? state.kind} />}
      <NamedStateView
        state={state}
        name="访问流量"
        loading="正在汇总今日访客、访问会话和页面浏览。"
        forbidden="请确认拥有平台数据查看权限，且后台授权仍有效。"
        onRetry={refresh}
      >
        {(today) => <Today overview={today} selection={selection} onSelect={setSelection} />}
      </NamedStateView>
      <HourDetailSheet selection={selection} onSelect={setSelection} />
    </Frame>
  );
}

/**
 * The same content gets a page shell with its own title, or a plain section with a second-level
 * heading where another page already has the shell.
 */
function Frame({ embedded, children }: { embedded: boolean; children: ReactNode }) {
  if (!embedded) {
    return (
      <PageShell title="数据看板" description="教师 Web 访问流量 · 北京时间自然日 · 不含后台、演示和其他端">
        {children}
      </PageShell>
    );
  }
  return (
    <section className="flex min-w-0 flex-col gap-4">
      <header className="max-md:px-4">
        <h2 className="font-semibold text-ink text-lead">今日实时访问</h2>
        <p className="text-small">
          与数据看板共用教师 Web 访问数据 · 北京时间自然日 · 页面可见时每分钟刷新，非秒级实时
        </p>
      </header>
      {children}
    </section>
  );
}

function Today({
  overview,
  selection,
  onSelect,
}: {
  overview: TrafficOverview;
  selection: HourSelection | null;
  onSelect: (selection: HourSelection) => void;
}) {
  // The metric is kept here, below the state view: it outlasts a refresh as long as this component
  // stays mounted, and starts with visitors again after a new mount.
  const [metric, setMetric] = useState<TrafficMetric>('uv');
  const { date, collectionStartedAt, totals, comparisons, hourly, pages } = overview;
  // Without a start of collection the totals are dashes and a note says why. A click on an hour
  // begins at offset 0, so a page reached in another hour's ranking is not carried over.
  return (
    <>
      {collectionStartedAt ? null : (
        <p role="status" className="text-small max-md:px-4">
          尚未收到有效访问事件。开始采集后展示真实统计，不回填历史数据。
        </p>
      )}
      <TrafficTotalsStrip totals={totals} comparisons={comparisons} isCollected={collectionStartedAt !== null} />
      <Sheet aria-label="访问小时趋势">
        <SheetHead title="今日访问趋势">
          <PressGroup label="趋势指标" options={METRICS} value={metric} onPress={setMetric} />
        </SheetHead>
        <SheetPart>
          <HourlyTrafficChart
            hourly={hourly}
            metric={metric}
            selectedHour={selection?.hour ?? null}
            onSelect={(hour) => onSelect({ date, hour, offset: 0 })}
          />
          <p className="mt-3 text-ink-3 text-note">
            点击小时数据点查看明细；空白时段为尚未采集或未来时段，不代表零。当前小时仍在进行中。
          </p>
        </SheetPart>
      </Sheet>
      <Sheet>
        <SheetHead title="今日页面访问排行" description="前 20 名 · 按页面浏览量排序" />
        <PageRankingTable pages={pages} />
      </Sheet>
      <p className="text-ink-3 text-note max-md:px-4">
        浏览器访客不等于注册用户；换设备或清理浏览器存储会重新计数。连续 30
        分钟无页面浏览后开始新访问，跨午夜不强制重开。
        小时访客分别去重，不能相加得到全天访客。数据按服务器接收时间统计，网络丢失可能造成少计。
        {collectionStartedAt ? ` 采集起点：${formatBeijingTime(collectionStartedAt)}。` : null}
      </p>
    </>
  );
}
