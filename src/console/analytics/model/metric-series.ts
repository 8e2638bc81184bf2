import { buildCurve, buildCurvePaths, type CurvePaths, type CurvePoint } from '../../model/curve.ts';

export interface MetricSeries extends CurvePaths {
  /** One for each value; none where there is no value. */
  points: ((CurvePoint & { value: number }) | null)[];
  /** The largest value, never below 0. */
  peak: number;
}

/** A line through these values. One that is missing leaves a gap: it is no 0. */
export function buildMetricSeries(values: readonly (number | null | undefined)[]): MetricSeries {
  const known = values.map((value) => value ?? 0);
  const { points } = buildCurve(known);
  return {
    ...buildCurvePaths(
      points,
      values.map((value) => value != null),
    ),
    points: points.map((point, index) => {
      const value = values[index];
      return value == null ? null : { ...point, value };
    }),
    peak: Math.max(0, ...known),
  };
}

/** Over which of `count` equal parts of the plot the pointer is; -1 when there is none. */
export function pointerBucketIndex(pointerX: number, left: number, width: number, count: number): number {
  if (width <= 0 || count <= 0) return -1;
  return Math.min(count - 1, Math.max(0, Math.floor(((pointerX - left) / width) * count)));
}
