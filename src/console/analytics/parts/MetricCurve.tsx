import type { MouseEvent } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { formatMetricNumber } from '../../model/formats.ts';
import { CurvePath } from '../../parts/widgets/CurvePath.tsx';
import { buildMetricSeries, pointerBucketIndex } from '../model/metric-series.ts';

export interface CurveBucket {
  key: string | number;
  /** None leaves a gap. */
  value: number | null | undefined;
  /** What the point says when the pointer is on it, in lines. */
  tooltip: string;
  /** The same for screen readers, when the tooltip is not enough. */
  name?: string;
}

/** A curve over equal times with a point for each value. Missing ones stay empty. */
export function MetricCurve({
  label,
  buckets,
  emptyLabel,
  axisLabels,
  selectedKey,
  onSelect,
  pressAnywhere = false,
  className = 'h-52',
}: {
  label: string;
  buckets: readonly CurveBucket[];
  emptyLabel: string;
  /** Spread evenly below the plot. */
  axisLabels: readonly string[];
  selectedKey?: CurveBucket['key'] | null;
  onSelect?: (key: CurveBucket['key']) => void;
  /** A press anywhere on the plot chooses what lies there, not on a point alone. */
  pressAnywhere?: boolean;
  className?: string;
}) {
  const series = buildMetricSeries(buckets.map(({ value }) => value));

  function press(event: MouseEvent<HTMLElement>) {
    // Pressed by the keyboard, a point has chosen itself.
    if (!pressAnywhere || event.detail === 0) return;
    const { left, width } = event.currentTarget.getBoundingClientRect();
    const bucket = buckets[pointerBucketIndex(event.clientX, left, width, buckets.length)];
    if (bucket && bucket.value != null) onSelect?.(bucket.key);
  }

  return (
    <div className="flex gap-2">
      <div
        aria-hidden="true"
        className={classNames('flex w-9 shrink-0 flex-col justify-between text-right text-ink-3 text-note', className)}
      >
        <span>{formatMetricNumber(Math.max(1, series.peak))}</span>
        <span>0</span>
      </div>
      <div className="min-w-0 flex-1">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the points are buttons */}
        <div
          role="group"
          aria-label={label}
          className={classNames('relative', pressAnywhere && onSelect && 'cursor-pointer', className)}
          onClick={press}
        >
          <svg
            viewBox="0 0 100 100"
            preserveAspectRatio="none"
            aria-hidden="true"
            className="pointer-events-none absolute inset-0 size-full overflow-visible text-chart-1"
          >
            {[8, 50, 92].map((y) => (
              <line
                key={y}
                x1="0"
                x2="100"
                y1={y}
                y2={y}
                className="stroke-line-strong"
                strokeDasharray="3 4"
                vectorEffect="non-scaling-stroke"
              />
            ))}
            <CurvePath path={series.path} area={series.area} />
          </svg>
          {buckets.map(({ key, tooltip, name }, index) => {
            const point = series.points[index];
            if (!point) return null;
            const isSelected = key === selectedKey;
            const isAlone = !series.points[index - 1] && !series.points[index + 1];
            const properties = {
              'data-tooltip': tooltip,
              'data-tooltip-soon': true,
              className: 'group absolute grid size-5 -translate-x-1/2 -translate-y-1/2 place-items-center rounded-full',
              style: { left: `${point.x}%`, top: `${point.y}%` },
            };
            const dot = (
              <span
                className={classNames(
                  'size-2 rounded-full bg-chart-1 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100',
                  isSelected && 'outline-2 outline-focus outline-offset-2',
                  // The line shows where the others are.
                  !isSelected && !isAlone && 'opacity-0',
                )}
              />
            );
            if (!onSelect) {
              return (
                <span key={key} {...properties}>
                  <span className="sr-only">{name ?? tooltip}</span>
                  {dot}
                </span>
              );
            }
            return (
              <button
                key={key}
                type="button"
                aria-label={name ?? tooltip}
                aria-pressed={isSelected}
                // A pointer's press on a plot that can be pressed anywhere is the plot's.
                onClick={(event) => (pressAnywhere && event.detail > 0) || onSelect(key)}
                {...properties}
              >
                {dot}
              </button>
            );
          })}
          {series.points.some(Boolean) ? null : (
            <p className="absolute inset-0 grid place-items-center text-ink-3 text-small">
              <span className="bg-sheet px-2">{emptyLabel}</span>
            </p>
          )}
        </div>
        <p aria-hidden="true" className="mt-1 flex justify-between text-ink-3 text-note">
          {axisLabels.map((text) => (
            <span key={text}>{text}</span>
          ))}
        </p>
      </div>
    </div>
  );
}
