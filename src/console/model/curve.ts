/** In a box of 100 × 100; y grows downwards. */
export interface CurvePoint {
  x: number;
  y: number;
}

export interface CurvePaths {
  path: string;
  /** Down to the lower edge. */
  area: string;
}

/**
 * Without grouping, since a comma would split a number in path data; tiny fractions are written
 * out instead of as 1e-7.
 */
const decimal = new Intl.NumberFormat('en-US', { useGrouping: false, maximumFractionDigits: 20 });
const at = (x: number, y: number) => `${decimal.format(x)} ${decimal.format(y)}`;

/** A smooth line through the points. One whose flag is false has no value and leaves a gap. */
export function buildCurvePaths(points: readonly CurvePoint[], flags: readonly boolean[]): CurvePaths {
  const runs: CurvePoint[][] = [];
  points.forEach((point, index) => {
    if (!flags[index]) return;
    // If the previous point had a value too, it is the end of the last run, so this one continues
    // it. Otherwise a new run begins.
    if (index > 0 && flags[index - 1]) runs.at(-1)?.push(point);
    else runs.push([point]);
  });
  const lines = runs.map((run) => run.map((point, index) => stepTo(point, run[index - 1])).join(' '));
  const areas = runs.map((run, index) => {
    const [first, last] = [run[0] as CurvePoint, run.at(-1) as CurvePoint];
    return `${lines[index]} L ${at(last.x, 100)} L ${at(first.x, 100)} Z`;
  });
  return { path: lines.join(' '), area: areas.join(' ') };
}

/**
 * Both control points lie halfway in x, each at the height of its own end. The line thus leaves
 * and arrives level and never swings beyond the two heights.
 */
function stepTo({ x, y }: CurvePoint, before: CurvePoint | undefined): string {
  if (!before) return `M ${at(x, y)}`;
  const middle = (before.x + x) / 2;
  return `C ${at(middle, before.y)}, ${at(middle, y)}, ${at(x, y)}`;
}

export function buildCurve(values: readonly number[]): CurvePaths & { points: CurvePoint[] } {
  // At least 1, so that nothing is divided by 0 when all values are 0 or there are none. Values 5
  // and 10 give y 50 and 8.
  const scale = Math.max(1, ...values);
  const points = values.map((value, index) => ({
    x: ((index + 0.5) / values.length) * 100,
    y: 92 - (value / scale) * 84,
  }));
  return {
    points,
    ...buildCurvePaths(
      points,
      points.map(() => true),
    ),
  };
}
