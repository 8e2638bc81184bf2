/*
 * Counts page views, visits and visitors from `page_views`, for today by the hour, for one chosen
 * hour, or for a finished day. All three take their figures from `countedIn`, so that a visit is
 * cut the same way everywhere. The start of collection decides whether a time without views is
 * shown as 0 or as unknown. The overview and the hour go through `keptAnswer`, while finished days
 * are held in memory for each database.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  TrafficComparison,
  TrafficFigures,
  TrafficHour,
  TrafficHourDetail,
  TrafficHourStatus,
  TrafficOverview,
  TrafficPage,
} from '../../contract/traffic.ts';
import { collectionStart } from '../collection.ts';
import { DAY_MS, daysAfter, instant, midnight } from '../days.ts';
import type { Span } from '../stored-days.ts';

const HOUR_MS = 3_600_000;
const NOTHING: TrafficFigures = { uv: 0, visits: 0, pv: 0 };
/** Page views are kept 33 days, the first of them in part. */
const WHOLE_DAYS = 32;
/** What came in a day's last moment may be stored a little after its end. */
const SETTLED_MS = 60_000;

/** A visit ends after half an hour without a page view, also over midnight, and counts where it begins. */
const countedIn = ({ from, to }: Span) => sql`
  count(distinct visitor_id)::int as uv, (count(*) filter (where begins))::int as visits, count(*)::int as pv
  from (
    select at, visitor_id,
      coalesce(at - lag(at) over (partition by visitor_id order by at) >= interval '30 minutes', true) as begins
    from page_views where at > ${instant(from)} - interval '30 minutes' and at < ${instant(to)}
  ) views
  where at >= ${instant(from)}`;

/** Figures for each hour, and under null for the whole time. */
async function countHours(db: Db, span: Span) {
  // The empty grouping set gives the row with a null hour. Visitors cannot be added up over hours:
  // one who comes at 9 and at 10 is 1 in each hour and 1 in the whole.
  const { rows } = await db.execute<TrafficFigures & { hour: number | null }>(sql`
    select extract(hour from at at time zone 'Asia/Shanghai')::int as hour, ${countedIn(span)}
    group by grouping sets ((1), ())`);
  // Hours without views have no entry, so the reader has to fill them in.
  return new Map(rows.map(({ hour, ...figures }) => [hour, figures]));
}

/**
 * Like `countHours`, this also reads the half hour before the span, for `lag` to see whether a
 * visit was already going on. A view at 09:50 keeps one at 10:05 from beginning a visit in hour
 * 10, yet is not counted there itself.
 */
async function totalsOf(db: Db, span: Span) {
  const { rows } = await db.execute<{ [Key in keyof TrafficFigures]: TrafficFigures[Key] }>(sql`
    select ${countedIn(span)}`);
  return rows[0] ?? NOTHING;
}

/**
 * Equal page views are ordered by page id; otherwise a page could appear in two slices of the
 * list, or in none.
 */
async function rankPages(db: Db, { from, to }: Span, { limit, offset }: { limit: number; offset: number }) {
  const { rows } = await db.execute<{ [Key in keyof TrafficPage as Key]: TrafficPage[Key] }>(sql`
    select page_id as "pageId", count(*)::int as pv, count(distinct visitor_id)::int as uv
    from page_views where at >= ${instant(from)} and at < ${instant(to)}
    group by 1 order by 2 desc, 1 limit ${limit} offset ${offset}`);
  return rows;
}

/** An hour that has not begun, or was over before anything was collected, has no figures: that is no 0. */
function statusOf(begin: number, now: number, startedAt: Date | null): TrafficHourStatus {
  const end = begin + HOUR_MS;
  // With collection started at 09:20, hour 8 is unavailable, but hour 9 has figures although only
  // its last 40 minutes were collected.
  if (!startedAt || end <= startedAt.getTime() || begin > now) return 'unavailable';
  return end > now ? 'in_progress' : 'complete';
}

export const trafficOverview = (db: Db) => keptAnswer(db, 'traffic', () => countOverview(db));

async function countOverview(db: Db): Promise<TrafficOverview> {
  // One moment serves the date, the states of the hours and the comparisons, so they agree even if
  // midnight passes while the queries run.
  const now = new Date();
  const date = beijingToday(now.getTime());
  const begin = midnight(date);
  const span = { from: begin, to: new Date(begin.getTime() + DAY_MS) };
  const startedAt = await collectionStart(db, 'page_views');
  const figures = await countHours(db, span);

  async function comparison(days: number): Promise<TrafficComparison> {
    const from = midnight(daysAfter(date, -days));
    // The earlier day must be collected from its midnight on, or a part of it would be compared
    // with a whole.
    if (!startedAt || startedAt > from) return { metrics: null, reason: 'insufficient_history' };
    // At 15:20 this compares with 00:00 to 15:20 of the earlier day, not with all of it.
    const to = new Date(now.getTime() - days * DAY_MS);
    return { metrics: await totalsOf(db, { from, to }), reason: 'same_period' };
  }
  const hourly = Array.from({ length: 24 }, (_, hour): TrafficHour => {
    const status = statusOf(begin.getTime() + hour * HOUR_MS, now.getTime(), startedAt);
    return { hour, status, metrics: status === 'unavailable' ? null : (figures.get(hour) ?? NOTHING) };
  });
  return {
    date,
    timeZone: 'Asia/Shanghai',
    generatedAt: now.toISOString(),
    collectionStartedAt: startedAt?.toISOString() ?? null,
    totals: figures.get(null) ?? NOTHING,
    comparisons: { yesterday: await comparison(1), lastWeek: await comparison(7) },
    hourly,
    pages: await rankPages(db, span, { limit: 20, offset: 0 }),
  };
}

export interface HourQuery {
  date: string;
  hour: number;
  limit: number;
  offset: number;
}

/**
 * The whole query is in the key, so each hour and each slice of its pages has an answer of its
 * own.
 */
export const trafficHour = (db: Db, query: HourQuery) =>
  keptAnswer(db, `traffic ${JSON.stringify(query)}`, async (): Promise<TrafficHourDetail> => {
    const from = new Date(midnight(query.date).getTime() + query.hour * HOUR_MS);
    const span = { from, to: new Date(from.getTime() + HOUR_MS) };
    const now = new Date();
    // Counts pages without limit and offset, so that a reader of one slice knows how many there
    // are.
    const { rows } = await db.execute<{ total: number }>(sql`
      select count(distinct page_id)::int as total from page_views
      where at >= ${instant(span.from)} and at < ${instant(span.to)}`);
    return {
      ...query,
      status: statusOf(from.getTime(), now.getTime(), await collectionStart(db, 'page_views')),
      generatedAt: now.toISOString(),
      totals: await totalsOf(db, span),
      pages: await rankPages(db, span, query),
      total: rows[0]?.total ?? 0,
    };
  });

/**
 * Holds promises, not figures: callers that ask for a settled day at the same time share one
 * count. The weak key lets a database go together with its days.
 */
const finishedDays = new WeakMap<Db, Map<string, Promise<TrafficFigures>>>();

/** The traffic of a day that is over, counted once; null when it was not collected whole, or is kept no longer. */
export async function trafficOfDay(db: Db, day: string): Promise<TrafficFigures | null> {
  const from = midnight(day);
  const startedAt = await collectionStart(db, 'page_views');
  // Dates written year first compare correctly as text. The oldest day accepted is 32 days back,
  // since the one before it is kept only in part.
  if (!startedAt || startedAt > from || day < daysAfter(beijingToday(), -WHOLE_DAYS)) return null;
  const to = new Date(from.getTime() + DAY_MS);
  const known = finishedDays.get(db) ?? new Map<string, Promise<TrafficFigures>>();
  finishedDays.set(db, known);
  const figures = known.get(day) ?? totalsOf(db, { from, to });
  // Until a minute after the day's end each call counts anew, so late views are not missed for
  // good.
  if (Date.now() > to.getTime() + SETTLED_MS) known.set(day, figures);
  // A failed count is forgotten, so the next call tries again; the present caller still gets the
  // error.
  figures.catch(() => known.delete(day));
  return figures;
}
