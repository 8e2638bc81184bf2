/*
 * Answers the questions about client errors straight from the table client_errors: a summary of a
 * window, one group in detail, the groups of one day and the single log entries. Small SQL
 * fragments for bounds and figures are put together into each query, so that the answers count
 * alike. Summary, detail and day go through keptAnswer under a key naming what was asked; the logs
 * are queried on every call.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  ErrorDayPage,
  ErrorGroup,
  ErrorGroupDetail,
  ErrorLogEntry,
  ErrorLogFilters,
  ErrorLogPage,
  ErrorSummary,
  ErrorTotals,
} from '../../contract/errors.ts';
import { dayOf, daysAfter, daysUntil, instant, midnight } from '../days.ts';

const MOST_GROUPS = 20;
const MOST_RECENT = 20;

const from = (day: string) => sql`at >= ${instant(midnight(day))}`;
/**
 * Today is one of the days, hence 1 - days: on 2026-05-12 a window of 7 starts at midnight of
 * 2026-05-06.
 */
const lastDays = (days: number) => from(daysAfter(beijingToday(), 1 - days));

/**
 * Left without a cast because groups compares it with 0 while totals turns it into a number.
 */
const unresolved = sql`count(*) filter (where resolved_at is null)`;
/**
 * A distinct count skips null, so errors of guests add to events but not to affectedUsers.
 */
const figures = sql`count(*)::int as events, count(distinct user_id)::int as "affectedUsers"`;
const totals = sql`${figures}, ${unresolved}::int as unresolved`;

/**
 * A null route forms a group of its own. Message and route end the order so that ties can't change
 * places between pages.
 */
const groups = (where: SQL) => sql`
  select message, route, ${figures}, ${unresolved} > 0 as unresolved, to_json(max(at)) as "lastSeenAt"
  from client_errors where ${where} group by message, route
  order by events desc, max(at) desc, message, route`;

/**
 * Meant for aggregates without "group by", which give one row even when nothing matches; for other
 * queries the row may be undefined.
 */
async function one<Row extends Record<string, unknown>>(db: Db, query: SQL): Promise<Row> {
  const { rows } = await db.execute<Row>(query);
  return rows[0] as Row;
}

/** Every day of the window, also one without errors. */
async function daily(db: Db, days: number, where: SQL) {
  const { rows } = await db.execute<{ date: string; events: number }>(sql`
    select ${dayOf(sql`at`)}::text as date, count(*)::int as events from client_errors where ${where} group by 1`);
  // Days without errors have no row, so the calendar supplies the dates and the map fills in the
  // counts. Both sides must write a day as the same text.
  const counted = new Map(rows.map(({ date, events }) => [date, events]));
  return daysUntil(beijingToday(), days).map((date) => ({ date, events: counted.get(date) ?? 0 }));
}

export const errorSummary = (db: Db, days: number): Promise<ErrorSummary> =>
  keptAnswer(db, `errors ${days}`, async () => {
    const where = lastDays(days);
    const { rows: top } = await db.execute<ErrorGroup & Record<string, unknown>>(
      sql`${groups(where)} limit ${MOST_GROUPS}`,
    );
    return {
      windowDays: days,
      generatedAt: new Date().toISOString(),
      totals: await one<ErrorTotals & Record<string, unknown>>(
        db,
        sql`select ${totals} from client_errors where ${where}`,
      ),
      daily: await daily(db, days, where),
      top,
    };
  });

export function errorDetail(db: Db, asked: { message: string; route?: string; days: number }) {
  const { message, route, days } = asked;
  return keptAnswer(db, `error ${JSON.stringify(asked)}`, async (): Promise<ErrorGroupDetail> => {
    // With "=" a null route would match nothing; "is not distinct from" finds the group without a
    // page. The cast gives the bare null a type.
    const where = sql`${lastDays(days)} and message = ${message} and route is not distinct from ${route ?? null}::text`;
    const { rows: browsers } = await db.execute<{ browser: string; events: number }>(sql`
      select coalesce(browser, '') as browser, count(*)::int as events from client_errors
      where ${where} group by 1 order by events desc, browser`);
    const { rows: recent } = await db.execute<{ occurredAt: string; browser: string; unresolved: boolean }>(sql`
      select to_json(at) as "occurredAt", coalesce(browser, '') as browser, resolved_at is null as unresolved
      from client_errors where ${where} order by at desc, id desc limit ${MOST_RECENT}`);
    return {
      totals: await one<ErrorGroupDetail['totals'] & Record<string, unknown>>(
        db,
        sql`select ${totals}, to_json(min(at)) as "firstSeenAt", to_json(max(at)) as "lastSeenAt"
          from client_errors where ${where}`,
      ),
      daily: await daily(db, days, where),
      browsers,
      recent,
    };
  });
}

export async function errorsOfDay(
  db: Db,
  date: string,
  { limit, offset }: { limit: number; offset: number },
): Promise<ErrorDayPage> {
  // All groups of the day are kept under the date alone and the page is cut afterwards, so limit
  // and offset needn't be in the key. Of 3 groups, limit 2 and offset 2 leave one item and total
  // 3.
  const { all, ...rest } = await keptAnswer(db, `errors of ${date}`, async () => {
    // The next midnight is excluded, so an error at that moment counts for the following day only.
    const where = sql`${from(date)} and at < ${instant(midnight(daysAfter(date, 1)))}`;
    const { rows } = await db.execute<ErrorGroup & Record<string, unknown>>(groups(where));
    return {
      totals: await one<ErrorTotals & Record<string, unknown>>(
        db,
        sql`select ${totals} from client_errors where ${where}`,
      ),
      all: rows as ErrorGroup[],
    };
  });
  return { ...rest, total: all.length, offset, limit, items: all.slice(offset, offset + limit) };
}

/** Each error by itself. The text is met as it was typed, wherever it stands in the message. */
export async function errorLogs(
  db: Db,
  { days, resolution, route, message, limit, offset }: ErrorLogFilters & { limit: number },
): Promise<ErrorLogPage> {
  // The window is always there, so the joined condition is never empty.
  const conditions = [lastDays(days)];
  if (resolution !== 'ALL') conditions.push(sql`(resolved_at is null) = ${resolution === 'UNRESOLVED'}`);
  if (route) conditions.push(sql`route = ${route}`);
  // strpos takes % and _ literally, where LIKE would read them as wildcards.
  if (message) conditions.push(sql`strpos(lower(message), lower(${message})) > 0`);
  const where = sql.join(conditions, sql` and `);
  // The id in the order is qualified because a bare id would mean the converted output column.
  const { rows: items } = await db.execute<ErrorLogEntry & Record<string, unknown>>(sql`
    select id::float8 as id, to_json(at) as "occurredAt", coalesce(route, '') as route, message,
      coalesce(browser, '') as browser, resolved_at is null as unresolved
    from client_errors where ${where} order by at desc, client_errors.id desc limit ${limit} offset ${offset}`);
  const { total } = await one<{ total: number }>(
    db,
    sql`select count(*)::int as total from client_errors where ${where}`,
  );
  return {
    items,
    total,
    offset,
    limit,
    windowDays: days,
    timeZone: 'Asia/Shanghai',
    generatedAt: new Date().toISOString(),
  };
}
