/*
 * Draws a row of points as bars or as a curve with dots, with a caption above and the labels of
 * the first and last point below. `MiniChart` holds no state: variant and selected key come from
 * outside, and presses go back through the callbacks. It hands `buttonOf` to `Bars` or `Line`, so
 * that tooltip, selection and press work alike in both. Without points it shows just the empty
 * label, in a box of the plot's size.
 */
import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { buildCurve } from '../../model/curve.ts';
import { CurvePath } from './CurvePath.tsx';
import { PressGroup } from './PressGroup.tsx';

export interface ChartPoint {
  /**
   * React key, argument of `onSelect` and what `selectedKey` is compared with: it must be unique
   * within one chart.
   */
  key: string;
  value: number;
  /** Under the chart, of the first and the last point. */
  axisLabel: string;
  tooltipTitle: string;
  tooltipRows: readonly { label: string; value: string }[];
}

export type ChartVariant = 'bar' | 'line';

interface MiniChartProps {
  points: readonly ChartPoint[];
  title: string;
  peakLabel: ReactNode;
  /** The colour of bars, dots and line, as `{ background: 'var(--color-chart-1)' }`. */
  barStyle?: CSSProperties;
  onSelect?: (key: string) => void;
  selectedKey?: string | null;
  emptyLabel?: string;
  variant?: ChartVariant;
  /**
   * Without it no switch is drawn, and the chart stays with `variant`.
   */
  onVariantChange?: (variant: ChartVariant) => void;
  /**
   * Has to give the plot a height: bars are sized in percent of it, and the curve is laid over it
   * absolutely.
   */
  plotClassName?: string;
}

const variants = [
  { value: 'bar', label: '柱状图' },
  { value: 'line', label: '曲线图' },
] as const;

const usualStyle = { background: 'var(--color-chart-1)' };

/** A short trend as bars or as a line. */
export function MiniChart({
  points,
  title,
  peakLabel,
  barStyle = usualStyle,
  onSelect,
  selectedKey,
  emptyLabel = '窗口内没有数据。',
  variant = 'bar',
  onVariantChange,
  plotClassName = 'h-20',
}: MiniChartProps) {
  if (points.length === 0) {
    return (
      <p className={classNames('flex items-center justify-center text-ink-3 text-small', plotClassName)}>
        {emptyLabel}
      </p>
    );
  }
  // `data-selected` is either true or left out: React would write a `false` into the page as well,
  // and the ring, which asks only whether the attribute is there, would then show on unselected
  // points too.
  const buttonOf = ({ key, tooltipTitle, tooltipRows }: ChartPoint) => {
    const rows = tooltipRows.map(({ label, value }) => `${label} ${value}`);
    return {
      type: 'button' as const,
      'aria-label': `${tooltipTitle}：${rows.join('，')}`,
      'data-tooltip': [tooltipTitle, ...rows, ...(onSelect ? ['点击查看明细'] : [])].join('\n'),
      'data-tooltip-soon': true,
      'data-selected': key === selectedKey || undefined,
      onClick: () => onSelect?.(key),
    };
  };
  // Works on a span inside a button that has the class `group`; both plots must keep that class on
  // their buttons.
  const ring = 'group-data-selected:outline-2 group-data-selected:outline-focus group-data-selected:outline-offset-1';

  return (
    <figure>
      <figcaption className="flex min-h-7 flex-wrap items-center gap-3 text-small">
        <span className="font-semibold text-ink">{title}</span>
        {onVariantChange ? (
          <PressGroup label={`${title}图表类型`} options={variants} value={variant} onPress={onVariantChange} />
        ) : null}
        <span className="ml-auto text-ink-3 text-note">{peakLabel}</span>
      </figcaption>
      <div data-variant={variant} className={classNames('relative mt-2 flex items-end gap-[3px]', plotClassName)}>
        {variant === 'bar' ? (
          <Bars points={points} barStyle={barStyle} buttonOf={buttonOf} ring={ring} />
        ) : (
          <Line points={points} barStyle={barStyle} buttonOf={buttonOf} ring={ring} />
        )}
      </div>
      <p className="mt-1 flex justify-between text-ink-3 text-note">
        <span>{points[0]?.axisLabel}</span>
        <span>{points.at(-1)?.axisLabel}</span>
      </p>
    </figure>
  );
}

interface PlotProps {
  points: readonly ChartPoint[];
  barStyle: CSSProperties;
  buttonOf: (point: ChartPoint) => object;
  ring: string;
}

function Bars({ points, barStyle, buttonOf, ring }: PlotProps) {
  // At least 1, so that a plot of zeros doesn't divide by zero. Values 5 and 20 give the scale 20
  // and heights of 25% and 100%.
  const scale = Math.max(1, ...points.map(({ value }) => value));
  return points.map((point) => (
    // As high as the plot, so that a low bar is as easily met as a high one.
    <button key={point.key} {...buttonOf(point)} className="group flex h-full min-w-0 flex-1 items-end">
      <span
        className={classNames('min-h-0.5 w-full rounded-t-[2px] transition-opacity group-hover:opacity-75', ring)}
        style={{ ...barStyle, height: `${Math.round((point.value / scale) * 100)}%` }}
      />
    </button>
  ));
}

function Line({ points, barStyle, buttonOf, ring }: PlotProps) {
  // `curve.points` is read by the index of `points`, its x and y as percent of the plot. The dots
  // are HTML buttons laid over the drawing: inside it, the stretched view box would pull them out
  // of shape.
  const curve = buildCurve(points.map(({ value }) => value));
  return (
    <>
      <svg
        viewBox="0 0 100 100"
        preserveAspectRatio="none"
        aria-hidden="true"
        className="pointer-events-none absolute inset-0 size-full overflow-visible"
        style={{ color: String(barStyle.background ?? barStyle.backgroundColor ?? 'var(--color-chart-1)') }}
      >
        <CurvePath {...curve} />
      </svg>
      {points.map((point, index) => (
        <button
          key={point.key}
          {...buttonOf(point)}
          className="group absolute grid size-5 -translate-x-1/2 -translate-y-1/2 place-items-center rounded-full"
          style={{ left: `${curve.points[index]?.x}%`, top: `${curve.points[index]?.y}%` }}
        >
          <span className={classNames('size-1.5 rounded-full group-hover:size-2.5', ring)} style={barStyle} />
        </button>
      ))}
    </>
  );
}
