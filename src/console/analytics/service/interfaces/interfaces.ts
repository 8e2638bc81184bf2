/*
 * Answers how the service's endpoints fared over a window of time, as a ranking of them all or as
 * the trend of one. A request is first turned into a window of whole minutes, which also forms the
 * key under which the answer is kept. The trend comes from minute tables grouped into points,
 * while the ranking joins hour rows with the loose minutes at the ends. Rates and averages are
 * worked out last, from sums, in one place.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  InterfaceBucket,
  InterfaceCoverage,
  InterfaceDetail,
  InterfaceMetrics,
  InterfaceOrder,
  InterfaceOverview,
  RankedInterface,
} from '../../contract/interfaces.ts';
import { share } from '../../model/share.ts';
import { instant } from '../days.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** A minute is written down when it is over: it is asked for a little later. */
const WRITTEN_MS = 5000;

/** How many minutes a point of the trend stands for. A point can be looked at by itself, too. */
export const STEPS = new Map([
  [1, 1],
  [30, 1],
  [60, 1],
  [240, 30],
  [1440, 30],
  [10_080, 240],
]);

/**
 * The start belongs to the stretch and the end does not, so neighbouring stretches can meet
 * without counting a minute twice.
 */
const within = (from: number, to: number) => sql`at >= ${instant(from)} and at < ${instant(to)}`;

/**
 * Postgres widens the sum of integers to a type that the driver hands over as text; float8 arrives
 * as a number. The aliases must match the fields of Sums.
 */
const sums = sql`sum(requests)::float8 as requests, sum(errors)::float8 as errors,
  sum(duration_samples)::float8 as samples, sum(duration_ms) as duration, max(max_duration_ms) as longest,
  sum(slow_requests)::float8 as slow`;

/**
 * It extends Record because execute asks for rows with an index signature, which an interface does
 * not have by itself.
 */
interface Sums extends Record<string, unknown> {
  requests: number | null;
  errors: number | null;
  samples: number | null;
  duration: number | null;
  longest: number | null;
  slow: number | null;
}

/**
 * A missing row gives counts of 0 but no average and no longest time. The average divides by
 * samples, not requests, as some answers are counted without a time: 3 requests with 2 samples of
 * 100 ms together give 50.
 */
function metricsOf(row: Sums | undefined): InterfaceMetrics {
  const { requests, errors, samples, duration, longest, slow } = row ?? ({} as Partial<Sums>);
  return {
    requests: requests ?? 0,
    errors: errors ?? 0,
    errorRate: share(errors ?? 0, requests ?? 0),
    avgDurationMs: samples ? (duration ?? 0) / samples : null,
    maxDurationMs: longest ?? null,
    durationSamples: samples ?? 0,
    slowRequests: slow ?? 0,
  };
}

interface Window {
  from: number;
  to: number;
  windowMinutes: number;
  stepMinutes: number;
}

/** Whole minutes up to `until`, or up to now. */
function windowOf(windowMinutes: number, until: Date | undefined): Window {
  // Only the present is moved back by the 5 seconds. At 10:20:03 the end becomes 10:19, at
  // 10:20:05 it becomes 10:20 and takes in the minute 10:19. A given time is merely cut to its
  // minute.
  const end = until?.getTime() ?? Date.now() - WRITTEN_MS;
  const to = end - (end % MINUTE_MS);
  return {
    from: to - windowMinutes * MINUTE_MS,
    to,
    windowMinutes,
    stepMinutes: STEPS.get(windowMinutes) ?? windowMinutes,
  };
}

/** The points of the trend, counted from the start of the window. */
const bucket = ({ from, stepMinutes }: Window) =>
  sql`floor(extract(epoch from at - ${instant(from)}) / ${stepMinutes * 60})::int`;

const isoOf = (ms: number) => new Date(ms).toISOString();

/** What all did together, or one endpoint alone. */
async function readTrend(db: Db, window: Window, endpoint?: string): Promise<InterfaceDetail> {
  const { from, to, windowMinutes, stepMinutes } = window;
  // Several processes may report the same minute, so minutes are counted as distinct times. One
  // incomplete report makes the whole minute incomplete: 5 observed minutes with one such among
  // them leave 4 complete.
  const { rows: reported } = await db.execute<Sums & { bucket: number; observed: number; complete: number }>(sql`
    select ${bucket(window)} as bucket, count(distinct at)::int as observed,
      (count(distinct at) - count(distinct at) filter (where not is_complete))::int as complete, ${sums}
    from api_minutes where ${within(from, to)} group by 1`);
  const reports = new Map(reported.map((row) => [row.bucket, row]));
  // For a single endpoint only the figures are exchanged. Whether a point is a gap is still
  // decided by the reports, since an endpoint nobody called has no rows of its own.
  let figures: Map<number, Sums> = reports;
  if (endpoint) {
    const { rows } = await db.execute<Sums & { bucket: number }>(sql`
      select ${bucket(window)} as bucket, ${sums} from api_endpoint_minutes
      where endpoint = ${endpoint} and ${within(from, to)} group by 1`);
    figures = new Map(rows.map((row) => [row.bucket, row]));
  }

  // Each minute falls into exactly one point, so the distinct counts of the points can be added up
  // for the window.
  const coverageOf = (minutes: number, rows: { observed: number; complete: number }[]): InterfaceCoverage => {
    const observedMinutes = rows.reduce((sum, { observed }) => sum + observed, 0);
    const completeMinutes = rows.reduce((sum, { complete }) => sum + complete, 0);
    return { minutes, observedMinutes, completeMinutes, interfaceMinutes: observedMinutes };
  };
  // The index equals the bucket number from the query; both count from the start of the window. A
  // day in steps of 30 minutes gives 48 points, including those for which no row came back.
  const series = Array.from({ length: windowMinutes / stepMinutes }, (_, index): InterfaceBucket => {
    const since = from + index * stepMinutes * MINUTE_MS;
    const report = reports.get(index);
    // Null means that nobody reported; a report without figures for the endpoint becomes zeros.
    return {
      since: isoOf(since),
      until: isoOf(since + stepMinutes * MINUTE_MS),
      metrics: report ? metricsOf(figures.get(index)) : null,
      coverage: coverageOf(stepMinutes, report ? [report] : []),
    };
  });
  return {
    since: isoOf(from),
    until: isoOf(to),
    generatedAt: isoOf(Date.now()),
    coverage: coverageOf(windowMinutes, reported),
    metrics: reported.length > 0 ? metricsOf(together([...figures.values()])) : null,
    series,
  };
}

/**
 * Adds up sums so that the average is formed afterwards and weighted by samples. One answer of 300
 * ms and nine of 100 ms give 1200 / 10 = 120, where the mean of the two averages would be 200.
 */
function together(rows: Sums[]): Sums {
  const total = (key: 'requests' | 'errors' | 'samples' | 'duration' | 'slow') =>
    rows.reduce((sum, row) => sum + (row[key] ?? 0), 0);
  // Math.max of nothing is -Infinity, so points without a time are dropped and an empty list stays
  // null.
  const longest = rows.flatMap((row) => (row.longest == null ? [] : [row.longest]));
  return {
    requests: total('requests'),
    errors: total('errors'),
    samples: total('samples'),
    duration: total('duration'),
    longest: longest.length > 0 ? Math.max(...longest) : null,
    slow: total('slow'),
  };
}

/** Whole hours as they are added up, and the minutes at both ends: a week of minutes alone would take too long. */
function endpointRows({ from, to }: Window): SQL {
  const columns = sql`endpoint, requests, errors, duration_samples, duration_ms, max_duration_ms, slow_requests`;
  // Rounded inwards, so that only hours lying wholly in the window are used. A week from 10:20 to
  // 10:20 takes hours from 11:00 on the first day to 10:00 on the last.
  const [first, last] = [Math.ceil(from / HOUR_MS) * HOUR_MS, Math.floor(to / HOUR_MS) * HOUR_MS];
  const minutes = (since: number, until: number) =>
    sql`select ${columns} from api_endpoint_minutes where ${within(since, until)}`;
  // From 9:20 to 10:20 both bounds are 10:00: no whole hour fits, and the minutes are read alone.
  if (first >= last) return minutes(from, to);
  return sql`select ${columns} from api_endpoint_hours where ${within(first, last)}
    union all ${minutes(from, first)} union all ${minutes(last, to)}`;
}

/**
 * The larger number comes first. An endpoint without a measured time gets -1 and so stands behind
 * one with an average of 0 ms.
 */
const ranks: Record<InterfaceOrder, (metrics: InterfaceMetrics) => number> = {
  requests: ({ requests }) => requests ?? 0,
  errors: ({ errors }) => errors ?? 0,
  latency: ({ avgDurationMs }) => avgDurationMs ?? -1,
  slow: ({ slowRequests }) => slowRequests ?? 0,
};

async function readInterfaces(db: Db, window: Window): Promise<RankedInterface[]> {
  // The order by endpoint settles ties later, because the sort by rank is stable.
  const { rows } = await db.execute<Sums & { endpoint: string }>(sql`
    select endpoint, ${sums} from (${endpointRows(window)}) minutes group by endpoint order by endpoint`);
  return rows.map((row) => {
    const [method = '', path = ''] = row.endpoint.split(' ');
    return { endpointId: row.endpoint, endpoint: { method, path }, metrics: metricsOf(row) };
  });
}

export async function interfaceOverview(
  db: Db,
  asked: { windowMinutes: number; until?: Date; order: InterfaceOrder; limit: number; offset: number },
): Promise<InterfaceOverview> {
  const { order, limit, offset } = asked;
  const window = windowOf(asked.windowMinutes, asked.until);
  // Order, limit and offset are not in the key since the kept part does not depend on them.
  // Whatever else the two reads come to depend on must be added to it.
  const { trend, interfaces } = await keptAnswer(db, `interfaces ${window.windowMinutes} ${window.to}`, async () => ({
    trend: await readTrend(db, window),
    interfaces: await readInterfaces(db, window),
  }));
  const rank = ranks[order];
  // Sorted as a copy, so that the kept list is not reordered for others who may hold it.
  const ranked = [...interfaces].sort((a, b) => rank(b.metrics) - rank(a.metrics));
  return {
    ...trend,
    windowMinutes: window.windowMinutes,
    stepMinutes: window.stepMinutes,
    items: ranked.slice(offset, offset + limit),
    total: ranked.length,
    offset,
    limit,
  };
}

export function interfaceDetail(db: Db, asked: { windowMinutes: number; until?: Date; endpointId: string }) {
  const window = windowOf(asked.windowMinutes, asked.until);
  // The endpoint is part of the key, as its figures are part of what is kept.
  return keptAnswer(db, `interface ${window.windowMinutes} ${window.to} ${asked.endpointId}`, () =>
    readTrend(db, window, asked.endpointId),
  );
}
