/*
 * Adds up performance samples for a day or an hour, as a whole, by page and, for a day, by hour.
 * The SQL fragments at the top define the figures once, so the queries agree on them. Both
 * exported functions let keptAnswer hold the complete answer and cut out the asked pages
 * afterwards, so paging does not add up the samples again.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  EntryTimings,
  PerformanceHourDetail,
  PerformanceOverview,
  PerformanceSummary,
  Timing,
} from '../../contract/performance.ts';
import { collectionStart } from '../collection.ts';
import { daysAfter, instant, midnight } from '../days.ts';

interface Page {
  limit: number;
  offset: number;
}

const HOUR_MS = 3_600_000;

// What is kept is short: added up as it is, it would lose its last digits.
const timing = (name: string) => {
  // Raw text, because a column name cannot be a parameter; the names are constants of this file.
  const column = sql.raw(`${name}_ms`);
  // count over the column skips nulls, so samples tells how many measurements there were, not how
  // many rows.
  return sql`json_build_object('avgMs', avg(${column}::float8), 'samples', count(${column}), 'maxMs', max(${column}))`;
};
const entries = (name: string) => {
  const [count, duration, longest] = ['count', 'duration_ms', 'max_ms'].map((part) => sql.raw(`${name}_${part}`));
  const total = sql`sum(${duration}::float8)`;
  // The average is by entry: 100 ms over 1 entry and 0 ms over 9 give 10. Counts without a
  // duration stay out of the divisor, and nullif turns a divisor of 0 into null instead of an
  // error. The filter on the maximum keeps a stored 0 from passing for the longest of no entries.
  return sql`json_build_object('samples', count(${count}), 'count', sum(${count}),
    'maxMs', max(${longest}) filter (where ${count} > 0),
    'totalMs', ${total}, 'avgMs', ${total} / nullif(sum(${count}) filter (where ${duration} is not null), 0))`;
};

const summary = sql`count(*)::int as samples,
  (count(*) filter (where ended_by = 'timer' and not truncated))::int as "completeSamples",
  (count(*) filter (where truncated))::int as "truncatedSamples", sum(observed_ms::float8) as "observedMs",
  ${timing('ttfb')} as ttfb, ${timing('dom_ready')} as "domReady", ${timing('load')} as load, ${timing('fcp')} as fcp,
  ${entries('resource')} as resources, ${entries('long_task')} as "longTasks"`;

type Row = PerformanceSummary & Record<string, unknown>;

const nothing: Timing = { avgMs: null, samples: 0, maxMs: null };
const noEntries: EntryTimings = { ...nothing, count: null, totalMs: null };
/**
 * Over no rows SQL counts 0 but sums to null; this gives observedMs as 0 instead.
 */
const noSamples: PerformanceSummary = {
  samples: 0,
  completeSamples: 0,
  truncatedSamples: 0,
  observedMs: 0,
  ttfb: nothing,
  domReady: nothing,
  load: nothing,
  fcp: nothing,
  resources: noEntries,
  longTasks: noEntries,
};

/**
 * The end is excluded, so a sample at midnight belongs to one day and not to two.
 */
const within = (from: Date, to: Date): SQL => sql`at >= ${instant(from)} and at < ${instant(to)}`;

/** The whole time and each page in one look, the pages with most samples first. */
async function readPages(db: Db, from: Date, to: Date) {
  // The empty grouping set adds one row for the whole, told apart by its null pageId, and it comes
  // even when nothing matches. Ordering by page_id after the samples keeps pages with equal counts
  // in a fixed order, which slicing needs.
  const { rows } = await db.execute<Row & { pageId: string | null }>(sql`
    select page_id as "pageId", ${summary} from performance_samples where ${within(from, to)}
    group by grouping sets ((), (page_id)) order by samples desc, page_id`);
  const pages = rows.flatMap(({ pageId, ...figures }) => (pageId === null ? [] : [{ pageId, summary: figures }]));
  const { pageId: _, ...whole } = rows.find(({ pageId }) => pageId === null) ?? { pageId: null, ...noSamples };
  return { whole: whole.samples > 0 ? whole : noSamples, pages };
}

export async function performanceOverview(
  db: Db,
  { date = beijingToday(), limit, offset }: Page & { date?: string },
): Promise<PerformanceOverview> {
  // The key holds the date but neither limit nor offset, so what is kept must contain all pages.
  const { pages, ...day } = await keptAnswer(db, `performance ${date}`, async () => {
    const [from, to] = [midnight(date), midnight(daysAfter(date, 1))];
    const { whole, pages } = await readPages(db, from, to);
    const { rows } = await db.execute<Row & { hour: number }>(sql`
      select extract(hour from at at time zone 'Asia/Shanghai')::int as hour, ${summary}
      from performance_samples where ${within(from, to)} group by 1`);
    // Hours without samples return no row. The list below is built from 0 to 23, so it has 24
    // entries with null in the gaps.
    const hours = new Map(rows.map(({ hour, ...figures }) => [hour, figures]));
    return {
      date,
      timeZone: 'Asia/Shanghai',
      generatedAt: new Date().toISOString(),
      collectionStartedAt: (await collectionStart(db, 'performance_samples'))?.toISOString() ?? null,
      summary: whole,
      hours: Array.from({ length: 24 }, (_, hour) => ({ hour, summary: hours.get(hour) ?? null })),
      pages,
    };
  });
  // The total is taken before slicing; an offset beyond the end gives an empty list.
  return { ...day, pages: pages.slice(offset, offset + limit), total: pages.length, offset, limit };
}

export async function performanceOfHour(
  db: Db,
  { date, hour, limit, offset }: Page & { date: string; hour: number },
): Promise<PerformanceHourDetail> {
  // The hour is part of the key, which keeps it apart from the answer for the whole day.
  const { pages, ...rest } = await keptAnswer(db, `performance ${date} ${hour}`, async () => {
    // Hours can be added to midnight because Beijing's clocks do not change: hour 8 runs from
    // 08:00 up to 09:00.
    const from = new Date(midnight(date).getTime() + hour * HOUR_MS);
    const { whole, pages } = await readPages(db, from, new Date(from.getTime() + HOUR_MS));
    return { date, hour, generatedAt: new Date().toISOString(), summary: whole, pages };
  });
  return { ...rest, pages: pages.slice(offset, offset + limit), total: pages.length, offset, limit };
}
