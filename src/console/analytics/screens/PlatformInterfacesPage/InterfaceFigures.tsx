/*
 * Renders two read-only summaries of interface measurements: a sentence on how complete the
 * collection was, and a grid of four figures. Both take plain data as props and keep no state, so
 * the caller decides which time span they describe.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import type { InterfaceCoverage, InterfaceMetrics } from '../../contract/interfaces.ts';
import { formatMilliseconds, formatPercent, isCoverageIncomplete } from '../../model/interface-texts.ts';

export function CoverageLine({ coverage, className }: { coverage: InterfaceCoverage; className?: string }) {
  // One test drives the role, the colour and the lead-in words, so the three agree. The status
  // role lets assistive technology announce an incomplete reading, while a complete one stays
  // plain text.
  const isIncomplete = isCoverageIncomplete(coverage);
  const { minutes, observedMinutes, completeMinutes, interfaceMinutes } = coverage;
  return (
    <p
      role={isIncomplete ? 'status' : undefined}
      className={classNames('text-note', isIncomplete ? 'text-warn' : 'text-ink-3', className)}
    >
      {isIncomplete ? '采集覆盖不完整：' : '采集覆盖：'}预期 {formatMetricNumber(minutes)} 分钟，上报{' '}
      {formatMetricNumber(observedMinutes)} 分钟，完整 {formatMetricNumber(completeMinutes)} 分钟，接口明细{' '}
      {formatMetricNumber(interfaceMinutes)} 分钟。仅描述已上报实例，不保证覆盖全部服务实例。
    </p>
  );
}

/**
 * Null or undefined metrics still draw the four tiles, because each read uses optional chaining
 * and hands undefined to the formatters.
 */
export function InterfaceFigures({ metrics }: { metrics: InterfaceMetrics | null | undefined }) {
  return (
    <FigureGrid columns={4}>
      <Figure label="请求数" value={formatMetricNumber(metrics?.requests)}>
        已完成响应
      </Figure>
      <Figure label="5xx 占比" value={formatPercent(metrics?.errorRate)}>
        5xx 次数 {formatMetricNumber(metrics?.errors)}
      </Figure>
      <Figure label="平均耗时" value={formatMilliseconds(metrics?.avgDurationMs)}>
        有效样本 {formatMetricNumber(metrics?.durationSamples)} · 最大 {formatMilliseconds(metrics?.maxDurationMs)}
      </Figure>
      <Figure label="慢请求数" value={formatMetricNumber(metrics?.slowRequests)}>
        有效耗时样本中 ≥ 1000 ms
      </Figure>
    </FigureGrid>
  );
}
