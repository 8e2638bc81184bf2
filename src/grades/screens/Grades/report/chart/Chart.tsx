import type { EChartsCoreOption } from 'echarts/core';
import { Skeleton } from '#core/kit/Skeleton.tsx';
import { lazy } from '#core/lazy.tsx';

export interface ChartProps {
  /** Made once for the same data: a new one draws the chart anew. */
  option: EChartsCoreOption;
  /** Says in words what the chart shows. */
  label: string;
}

/** The renderer is larger than the rest of the page: the figures don't wait for it. */
const DrawnChart = lazy(
  async () => (await import('./DrawnChart.tsx')).DrawnChart,
  <Skeleton className="size-full opacity-40" />,
);

export const Chart = (props: ChartProps) => (
  <div className="h-64">
    <DrawnChart {...props} />
  </div>
);
