/*
 * Shows the growth of the latest months as a curve for one metric, with a row of chips to choose
 * it. The caller owns the metric: a chip reports its key through `onMetric`, and the new value
 * comes back as a prop. The chips stay usable while the content is loading or missing, and
 * `trendChartPaths` turns points and metric into the paths to be drawn.
 */
import { useId } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { dimensionLook } from '#growth/parts/evaluation/dimension-look.ts';
import type { ProfileCardContent } from '../../../model/profile-cards.ts';
import {
  type GrowthTrendMetric,
  type GrowthTrendPoint,
  TREND_METRICS,
  TREND_WIDTH,
  trendChartPaths,
} from '../../../model/trend-chart.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';

/** With room for nothing below the curve, so that it never touches the months. */
const DRAWN_HEIGHT = 178;

const labelOf = (metric: GrowthTrendMetric) => TREND_METRICS.find(({ key }) => key === metric)?.label ?? '成长';

/**
 * Returns a class that sets `--tone`, which the gradient and the strokes read. The total and the
 * beans have colours of their own, while the dimensions take theirs from `dimensionLook` by label,
 * so a changed label can change the colour.
 */
function trendMetricColour(metric: GrowthTrendMetric): string {
  if (metric === 'TOTAL') return '[--tone:var(--color-primary)]';
  return metric === 'BEAN' ? '[--tone:#d49722]' : dimensionLook(labelOf(metric));
}

export function GrowthTrendCard({
  content,
  metric,
  onMetric,
  action,
  className,
}: {
  content: ProfileCardContent<GrowthTrendPoint[]>;
  metric: GrowthTrendMetric;
  onMetric: (metric: GrowthTrendMetric) => void;
  action?: CardAction;
  className?: string;
}) {
  return (
    <ProfileCard title="成长趋势" description="最近 6 个自然月" action={action} className={className}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label="成长趋势指标" className="mb-3 flex flex-wrap gap-2">
        {TREND_METRICS.map(({ key, label }) => (
          <Chip key={key} pressed={key === metric} onClick={() => onMetric(key)}>
            {label}
          </Chip>
        ))}
      </div>
      <CardContent content={content}>{(points) => <TrendChart points={points} metric={metric} />}</CardContent>
    </ProfileCard>
  );
}

/**
 * The month labels stand in a grid of six columns, so the curve and the labels agree only with six
 * points.
 */
function TrendChart({ points, metric }: { points: readonly GrowthTrendPoint[]; metric: GrowthTrendMetric }) {
  // `url(#…)` looks through the whole document, so two charts need different ids. Characters such
  // as colons are taken out to keep the reference plain: ":r1:" becomes "r1".
  const gradient = `trend-gradient-${useId().replace(/[^\w-]/g, '')}`;
  const { line, area, dots } = trendChartPaths(points, metric);
  // Each dot is a line of no length, such as "M40 60h0", which round caps turn into a disc as wide
  // as the stroke. A circle would be stretched with the drawing. Drawn at 9.5 and again at 4.5 in
  // the sheet's colour, it leaves a ring (9.5 - 4.5) / 2 = 2.5 wide.
  const rounds = dots.map(({ x, y }) => `M${x} ${y}h0`).join('');
  // The view box is as high as the drawing's style height, so vertical units are pixels and only
  // the width is stretched to the card.
  return (
    <figure
      aria-label={`${labelOf(metric)}最近六个月趋势`}
      className={classNames('overflow-clip', trendMetricColour(metric))}
    >
      <svg
        viewBox={`0 0 ${TREND_WIDTH} ${DRAWN_HEIGHT}`}
        preserveAspectRatio="none"
        aria-hidden="true"
        className="block w-full"
        style={{ height: DRAWN_HEIGHT }}
      >
        <defs>
          <linearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
            <stop offset="0%" stopColor="var(--tone)" stopOpacity={0.35} />
            <stop offset="60%" stopColor="var(--tone)" stopOpacity={0.1} />
            <stop offset="100%" stopColor="var(--tone)" stopOpacity={0} />
          </linearGradient>
        </defs>
        <path d={area} fill={`url(#${gradient})`} />
        {/* The drawing is as wide as its card, its lines and dots are not drawn out with it. */}
        <g fill="none" stroke="var(--tone)" strokeLinecap="round" strokeLinejoin="round">
          <path d={line} strokeWidth={3} vectorEffect="non-scaling-stroke" />
          <path d={rounds} strokeWidth={9.5} vectorEffect="non-scaling-stroke" />
          <path d={rounds} stroke="var(--color-sheet)" strokeWidth={4.5} vectorEffect="non-scaling-stroke" />
        </g>
      </svg>
      {/* Wider than the curve, so that each month stands below its dot. */}
      <div className="-mx-[6.31%] grid grid-cols-6 text-center text-ink-3 text-note">
        {points.map(({ monthKey, monthLabel }) => (
          <span key={monthKey} className="truncate">
            {monthLabel}
          </span>
        ))}
      </div>
    </figure>
  );
}
