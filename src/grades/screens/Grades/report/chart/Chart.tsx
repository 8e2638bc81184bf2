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
  () =>
    import('./DrawnChart.tsx').then(
      (module) => module.DrawnChart,
      () => MissingChart,
    ),
  <Skeleton className="size-full opacity-40" />,
);

const MissingChart = () => <p className="text-small">图表未能加载，请检查网络后刷新页面。</p>;

export const Chart = (props: ChartProps) => (
  <div className="h-64">
    <DrawnChart {...props} />
  </div>
);
