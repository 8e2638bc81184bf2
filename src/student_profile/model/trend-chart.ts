import type { GrowthDimensionKey } from '#growth/model/growth-dimensions.ts';

export type GrowthTrendMetric = 'TOTAL' | GrowthDimensionKey | 'BEAN';

export const TREND_METRICS: readonly { key: GrowthTrendMetric; label: string }[] = [
  { key: 'TOTAL', label: '总分' },
  { key: 'MORAL', label: '德' },
  { key: 'INTELLECTUAL', label: '智' },
  { key: 'PHYSICAL', label: '体' },
  { key: 'AESTHETIC', label: '美' },
  { key: 'LABOR', label: '劳' },
  { key: 'BEAN', label: '星粒' },
];

export interface GrowthTrendPoint {
  monthKey: string;
  monthLabel: string;
  growthValueDelta: number;
  beanDelta: number;
  /** Without those in which nothing happened. */
  dimensions: Partial<Record<GrowthDimensionKey, number>>;
}

interface Position {
  x: number;
  y: number;
}

export const TREND_WIDTH = 520;
/** Of the curve; the drawing goes on below it. */
const TREND_HEIGHT = 150;
const MARGIN = 16;
const TENSION = 0.2;

export function trendMetricValue(point: GrowthTrendPoint, metric: GrowthTrendMetric): number {
  if (metric === 'TOTAL') return point.growthValueDelta;
  return metric === 'BEAN' ? point.beanDelta : (point.dimensions[metric] ?? 0);
}

/** Where each month stands. Zero always lies within the chart. */
export function trendChartPoints(
  points: readonly GrowthTrendPoint[],
  metric: GrowthTrendMetric,
  width = TREND_WIDTH,
  height = TREND_HEIGHT,
  margin = MARGIN,
): Position[] {
  const values = points.map((point) => trendMetricValue(point, metric));
  const low = Math.min(0, ...values);
  const span = Math.max(0, ...values) - low || 1;
  const [innerWidth, innerHeight] = [width - 2 * margin, height - 2 * margin];
  return values.map((value, place) => ({
    x: margin + (values.length === 1 ? innerWidth / 2 : (innerWidth * place) / (values.length - 1)),
    y: margin + innerHeight - ((value - low) / span) * innerHeight,
  }));
}

const written = ({ x, y }: Position) => `${x.toFixed(2)} ${y.toFixed(2)}`;

/** The control point beside `from`, on the way that its neighbours take. */
const control = (from: Position, before: Position, after: Position, direction: 1 | -1): Position => ({
  x: from.x + direction * (after.x - before.x) * TENSION,
  y: from.y + direction * (after.y - before.y) * TENSION,
});

export function smoothCurvePath(positions: readonly Position[]): string {
  const [first, ...rest] = positions;
  if (!first) return '';
  const steps = rest.map((to, place) => {
    const from = positions[place] as Position;
    const before = positions[place - 1] ?? from;
    const after = positions[place + 2] ?? to;
    return ` C ${written(control(from, before, to, 1))}, ${written(control(to, from, after, -1))}, ${written(to)}`;
  });
  return `M ${written(first)}${steps.join('')}`;
}

/** The curve, the area below it down to the chart's edge, and the dots on it. */
export function trendChartPaths(
  points: readonly GrowthTrendPoint[],
  metric: GrowthTrendMetric,
  width = TREND_WIDTH,
  height = TREND_HEIGHT,
  margin = MARGIN,
) {
  const dots = trendChartPoints(points, metric, width, height, margin);
  const [first, last] = [dots[0], dots.at(-1)];
  if (!first || !last) return { line: '', area: '', dots };
  const line = smoothCurvePath(dots);
  return {
    line,
    area: `${line} L ${written({ x: last.x, y: height })} L ${written({ x: first.x, y: height })} Z`,
    dots,
  };
}
