/*
 * Shows one tab of performance measurements for a day: date picker, samples, figures, hourly trend
 * and page ranking, with a sheet for a chosen hour. The date belongs to the parent, while offset,
 * metric and selected hour live here. Date and offset make up the polled request; the metric only
 * picks what is drawn from the reading. A change of day goes through show, which resets the local
 * state along with telling the parent.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { formatBeijingTime, formatHourLabel, formatHourRange, formatMetricNumber } from '../../../model/formats.ts';
import { useKeptFocus } from '../../../parts/use-kept-focus.ts';
import { NamedStateView } from '../../../parts/widgets/NamedStateView.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { fetchPerformanceOverview } from '../../client/performance-api.ts';
import type { PerformanceOverview } from '../../contract/performance.ts';
import {
  type PerformanceMetricKey,
  type PerformanceTab,
  performanceDateRange,
  performanceMetricCatalogue,
  performanceTabMetrics,
} from '../../model/performance-model.ts';
import type { HourSelection } from '../../parts/HourSheet.tsx';
import { MetricCurve } from '../../parts/MetricCurve.tsx';
import { RefreshButton } from '../../parts/RefreshButton.tsx';
import { usePolledState } from '../../parts/use-polled-state.ts';
import { PerformanceFigures, SampleLine } from './PerformanceFigures.tsx';
import { PerformanceHourSheet } from './PerformanceHourSheet.tsx';
import { PerformancePageRanking } from './PerformancePageRanking.tsx';

const navigationNote =
  '导航 TTFB、DOM 就绪和 load 时间从原始文档导航起点计算；FCP 是首次内容绘制。仅原始文档路由适用，SPA 切页不重复归属，不表示业务页面已就绪。';

/**
 * Typed as a record over the tabs, so a new tab without its note fails to compile. Report and
 * startup share one text.
 */
const notes: Record<PerformanceTab, string> = {
  report: navigationNote,
  startup: navigationNote,
  network: '只统计观察窗口内完整结束的同源资源；窗口从应用就绪后开始，不是完整首屏资源瀑布，不等同于服务端接口耗时。',
  runtime: '统计观察窗口内完整结束、至少 50 ms 的浏览器长任务。浏览器不支持时显示“—”，支持但未发生时条目数为 0。',
  experience: '本页仅提供真实 FCP 测量。LCP、CLS、INP 尚未采集，不显示为零，也不生成体验评分。',
};

/** One tab for one day; without `date` for today, also after midnight. */
export function PerformanceTabView({
  tab,
  date,
  onDate,
}: {
  tab: PerformanceTab;
  date: string | null;
  onDate: (date: string | null) => void;
}) {
  const [offset, setOffset] = useState(0);
  // Read from the tab only on mount. If the tab changed without a remount, a metric of the earlier
  // tab would remain here, so the parent has to key this component by tab.
  const [metric, setMetric] = useState<PerformanceMetricKey>(performanceTabMetrics[tab][0]);
  const [selection, setSelection] = useState<HourSelection | null>(null);
  // Day and offset form the key: today at offset 20 gives "null 20". Only the null date asks to
  // follow today, because a fixed day must stay put at midnight.
  const { state, isRefreshing, refresh } = usePolledState(
    (signal) => fetchPerformanceOverview(date, offset, signal),
    `${date} ${offset}`,
    {
      fallback: '性能数据暂不可用',
      followsToday: date === null,
      // The chosen hour belongs to the reading being left, so it is dropped whatever the reason.
      // The offset returns to 0 only when the day has turned; doing so for other reasons could
      // undo a page step that was just asked for.
      onReset: (reason) => {
        setSelection(null);
        if (reason === 'day') setOffset(0);
      },
    },
  );
  const ranking = useKeptFocus();
  // Computed on each render rather than once, so the limits are not frozen at the moment of
  // mounting.
  const { min, max } = performanceDateRange();

  // Moves to another day, or to today with null. The day already shown returns early, so pressing
  // the today button again keeps page, metric and selection. Otherwise the offset goes to 0, as
  // the ranking of another day may be shorter than the current offset.
  function show(next: string | null) {
    if (next === date) return;
    setOffset(0);
    setMetric(performanceTabMetrics[tab][0]);
    setSelection(null);
    onDate(next);
  }

  // Turns the picker's text into a day. Empty text and the last allowed day both become null, so
  // picking today by hand gives the view that follows the day and not a fixed one. Other days
  // count only from min up to max, and anything outside is ignored. The comparison is one of
  // strings, which needs a form whose text order is also its date order, as year-month-day with
  // padded zeros has.
  function choose(next: string) {
    if (!next || next === max) show(null);
    else if (next >= min && next < max) show(next);
  }

  // While today is followed, the input shows the date of the loaded reading, or max until there is
  // one. It can be cleared only on a fixed date, since clearing leads back to null, which is
  // already in force otherwise.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2 max-md:px-4">
        <span className="text-small">统计日期</span>
        <span className="w-40">
          <DateInput
            aria-label="性能统计日期"
            value={date ?? (state.kind === 'ready' ? state.data.date : max)}
            min={min}
            max={max}
            clearable={date !== null}
            onChange={choose}
          />
        </span>
        <Button variant="secondary" size="sm" onClick={() => show(null)}>
          今天
        </Button>
        <RefreshButton isRefreshing={isRefreshing} onClick={refresh} className="ml-auto" />
      </div>
      <NamedStateView
        state={state}
        name="性能数据"
        loading="正在汇总有效观察样本与北京时间小时数据。"
        onRetry={refresh}
      >
        {(overview) => (
          <>
            <div className="max-md:px-4">
              <p className="text-ink-3 text-note">
                {overview.date} · 更新于 {formatBeijingTime(overview.generatedAt)} ·{' '}
                {isRefreshing ? '正在刷新…' : '页面可见时每分钟刷新'}
                {date === null ? ' · 今日窗口跨午夜自动更新' : ' · 已固定历史日期'}
              </p>
              <SampleLine summary={overview.summary} />
            </div>
            <PerformanceFigures summary={overview.summary} tab={tab} />
            <p role={tab === 'experience' ? 'status' : undefined} className="text-ink-3 text-note max-md:px-4">
              {notes[tab]}
            </p>
            <HourTrend
              overview={overview}
              tab={tab}
              metric={metric}
              onMetric={setMetric}
              selectedHour={selection?.hour ?? null}
              onSelect={(hour) => setSelection({ date: overview.date, hour, offset: 0 })}
            />
            <Sheet ref={ranking} className="scroll-mt-(--top-bar) px-5 py-4 max-md:px-4">
              <PerformancePageRanking
                ranking={overview}
                metric={metric}
                onPage={(next) => {
                  // A page step in the day's ranking closes the hour detail, whose own paging runs
                  // on the offset inside the selection.
                  setSelection(null);
                  setOffset(next);
                }}
              />
            </Sheet>
            <p className="text-ink-3 text-note max-md:px-4">
              “—”表示未测量、未完成或浏览器不支持，不推断为 0。导航/FCP
              均值按有效测量样本计算，资源/长任务均值按条目加权；不是小时均值的平均。资源耗时可重叠，不能当作页面加载总时间。采样不含用户身份与资源地址。
              {overview.collectionStartedAt
                ? ` 采集起点：${formatBeijingTime(overview.collectionStartedAt)}。`
                : ' 尚未收到性能样本。'}
            </p>
          </>
        )}
      </NamedStateView>
      <PerformanceHourSheet selection={selection} onSelect={setSelection} tab={tab} metric={metric} />
    </>
  );
}

/**
 * Plots the chosen metric hour by hour and reports a pressed hour. The switch offers just the
 * metrics of the tab, so the metric passed in has to be one of them to match an option.
 */
function HourTrend({
  overview,
  tab,
  metric,
  onMetric,
  selectedHour,
  onSelect,
}: {
  overview: PerformanceOverview;
  tab: PerformanceTab;
  metric: PerformanceMetricKey;
  onMetric: (metric: PerformanceMetricKey) => void;
  /**
   * Hour 0 is a valid choice, so absence is null and has to be tested as such; a truthiness test
   * would lose midnight.
   */
  selectedHour: number | null;
  onSelect: (hour: number) => void;
}) {
  const keys: readonly PerformanceMetricKey[] = performanceTabMetrics[tab];
  const { label, unit, value: read } = performanceMetricCatalogue[metric];
  return (
    <Sheet aria-label="性能小时趋势">
      <SheetHead title="小时趋势">
        <PressGroup
          label="性能趋势指标"
          options={keys.map((key) => ({ value: key, label: performanceMetricCatalogue[key].label }))}
          value={metric}
          onPress={onMetric}
        />
      </SheetHead>
      <SheetPart>
        <MetricCurve
          label={`${label}小时趋势`}
          buckets={overview.hours.map(({ hour, summary }) => {
            // An hour without a summary keeps its missing value instead of turning into 0, which
            // would read as a measurement.
            const value = summary && read(summary);
            const hours = formatHourRange(hour);
            const tooltip = `${hours}，${label} ${formatMetricNumber(value)} ${unit}`;
            // The hour itself is the key, so selectedHour matches without conversion, and a
            // pressed key becomes the hour again through Number.
            return { key: hour, value, tooltip, name: `${tooltip}，查看性能明细` };
          })}
          emptyLabel="该指标暂无有效测量值"
          axisLabels={[0, 6, 12, 18, 23].map(formatHourLabel)}
          selectedKey={selectedHour}
          onSelect={(hour) => onSelect(Number(hour))}
          pressAnywhere
        />
        <p className="mt-3 text-ink-3 text-note">
          点击小时数据点查看汇总及页面排行。未来小时、未取得测量值的时段留空；均值不使用零补齐。
        </p>
      </SheetPart>
    </Sheet>
  );
}
