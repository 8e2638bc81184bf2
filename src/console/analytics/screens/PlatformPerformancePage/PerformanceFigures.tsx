/*
 * Shows one performance summary in two forms: a line on how much was observed, and the figures
 * that belong to a tab. The tab gives the metric keys, and the catalogue gives each key its label,
 * unit and a function that reads the value from the summary.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import type { PerformanceSummary } from '../../contract/performance.ts';
import {
  type PerformanceMetricKey,
  type PerformanceTab,
  performanceMetricCatalogue,
  performanceTabMetrics,
  TIMINGS,
  withMilliseconds,
} from '../../model/performance-model.ts';

/** How much was watched, and whether whole. */
export function SampleLine({ summary, className }: { summary: PerformanceSummary; className?: string }) {
  const { samples, completeSamples, truncatedSamples, observedMs, resources, longTasks } = summary;
  // With 12 samples of which 9 are complete, the line takes the warning colour and adds a note.
  // With equal counts, zero included, it stays plain.
  const isPartial = samples > completeSamples;
  return (
    <p role="status" className={classNames('text-note', isPartial ? 'text-warn' : 'text-ink-3', className)}>
      {samples === 0
        ? '所选时段尚无观察样本。'
        : `观察样本 ${formatMetricNumber(samples)} 份，完整 10 秒且未截断 ${formatMetricNumber(completeSamples)} 份，截断 ${formatMetricNumber(truncatedSamples)} 份；累计观察 ${formatMetricNumber(observedMs / 1000)} 秒。`}
      {isPartial ? ' 部分窗口提前结束或截断，不代表完整会话。' : null} 资源可测窗口{' '}
      {formatMetricNumber(resources.samples)} 份，长任务可测窗口 {formatMetricNumber(longTasks.samples)} 份。
    </p>
  );
}

/**
 * Finds the timing block of a metric, or undefined for a key outside TIMINGS. The detour through
 * find narrows the key to a name that can index the summary without a cast.
 */
const timingOf = (summary: PerformanceSummary, key: PerformanceMetricKey) => {
  const name = TIMINGS.find((timing) => timing === key);
  return name && summary[name];
};

export function PerformanceFigures({ summary, tab }: { summary: PerformanceSummary; tab: PerformanceTab }) {
  // A tab with a single key is laid out in two columns, others in four.
  const keys: readonly PerformanceMetricKey[] = performanceTabMetrics[tab];
  return (
    <FigureGrid columns={keys.length === 1 ? 2 : 4}>
      {keys.map((key) => {
        const { label, unit, value: read } = performanceMetricCatalogue[key];
        // Null means there is no value, and the unit is then dropped; a measured 0 keeps its unit.
        const value = read(summary);
        const timing = timingOf(summary, key);
        return (
          <Figure key={key} label={label} value={formatMetricNumber(value)} unit={value === null ? null : unit}>
            {timing ? `有效样本 ${formatMetricNumber(timing.samples)} · 最大 ${withMilliseconds(timing.maxMs)}` : null}
          </Figure>
        );
      })}
    </FigureGrid>
  );
}
