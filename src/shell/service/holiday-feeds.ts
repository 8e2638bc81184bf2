import { and, eq } from 'drizzle-orm';
import { boolean, json, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { shanghaiTimeOf, shanghaiToday } from '#core/time/school-dates.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { forEachAlone } from '#service/jobs.ts';
import { logError } from '#service/log.ts';
import { readOutside } from '#service/outside-request.ts';
import { type CalendarEvent, eventLastDay } from '../calendar/calendar-events.ts';
import { type CalendarSubscription, CHINA_WORKDAY, type HolidayFeed } from '../calendar/contract.ts';
import chinaWorkday from './china-workday.ics?raw';
import { readHolidayEvents } from './holiday-events.ts';

const holidayFeeds = pgTable('holiday_feeds', {
  accountId: uuid('account_id').primaryKey(),
  providerKey: text('provider_key').notNull(),
  feedUrl: text('feed_url').notNull(),
  authorityUrl: text('authority_url').notNull(),
  enabled: boolean('enabled').notNull(),
  /** As they were read last; null before the first time. */
  events: json('events').$type<CalendarEvent[]>(),
  lastSuccessAt: instant('last_success_at'),
  lastFailed: boolean('last_failed').notNull().default(false),
});
type FeedRow = typeof holidayFeeds.$inferSelect;

async function findFeed(db: Db, accountId: string): Promise<FeedRow | undefined> {
  const [row] = await db.select().from(holidayFeeds).where(eq(holidayFeeds.accountId, accountId));
  return row;
}

function statusOf({ enabled, lastFailed, lastSuccessAt }: FeedRow, lastHoliday: string | null): string {
  if (!enabled) return '已停用';
  if (lastFailed) return '同步失败';
  if (!lastHoliday || lastHoliday < shanghaiToday()) return '节假日已过期';
  return lastSuccessAt ? '同步正常' : '尚未同步';
}

export async function getSubscription(db: Db, accountId: string): Promise<CalendarSubscription> {
  const row = await findFeed(db, accountId);
  const lastHoliday = (await schoolHolidays(db, accountId)).map(eventLastDay).sort().at(-1) ?? null;
  if (!row) {
    const nothing = { feedUrl: '', authorityUrl: '', enabled: false, lastSuccessAt: null };
    return { providerKey: CHINA_WORKDAY, ...nothing, status: '未配置', lastHoliday };
  }
  const { providerKey, feedUrl, authorityUrl, enabled, lastSuccessAt } = row;
  return {
    providerKey,
    feedUrl,
    authorityUrl,
    enabled,
    status: statusOf(row, lastHoliday),
    lastHoliday,
    lastSuccessAt: lastSuccessAt && shanghaiTimeOf(lastSuccessAt),
  };
}

/** Keeps the feed and reads it at once. One that can't be read is kept all the same, and its status says so. */
export async function saveSubscription(db: Db, accountId: string, feed: HolidayFeed): Promise<CalendarSubscription> {
  if (!feed.feedUrl && feed.providerKey !== CHINA_WORKDAY) fail(400, 'INVALID_INPUT', '请填写 ICS 地址');
  if (feed.feedUrl && !feed.feedUrl.startsWith('https://')) fail(400, 'INVALID_INPUT', 'ICS 地址必须以 https:// 开头');
  await db
    .insert(holidayFeeds)
    .values({ accountId, ...feed })
    .onConflictDoUpdate({ target: holidayFeeds.accountId, set: feed });
  return feed.enabled ? syncSubscription(db, accountId) : getSubscription(db, accountId);
}

export async function syncSubscription(db: Db, accountId: string): Promise<CalendarSubscription> {
  const feed = (await findFeed(db, accountId)) ?? fail(409, 'NOT_CONFIGURED', '请先保存节假日订阅');
  const read = await readFeed(feed).catch(logError);
  // Saved anew meanwhile, the feed is another one, and this answer says nothing about it.
  const sameFeed = and(eq(holidayFeeds.accountId, accountId), eq(holidayFeeds.feedUrl, feed.feedUrl));
  await db
    .update(holidayFeeds)
    .set(read ? { events: read, lastSuccessAt: new Date(), lastFailed: false } : { lastFailed: true })
    .where(sameFeed);
  return getSubscription(db, accountId);
}

async function readFeed({ feedUrl }: FeedRow): Promise<CalendarEvent[]> {
  const events = await readHolidayEvents(feedUrl ? await readOutside(feedUrl) : chinaWorkday);
  // The calendar that comes with the workbench has its last day: that is no failure, and the settings tell of it.
  if (events.length === 0 && feedUrl) throw new Error('the holiday feed holds no events');
  return events;
}

/** Once a day, so that a new year's holidays are there before anybody looks for them. */
export async function syncHolidayFeeds(db: Db) {
  const feeds = await db
    .select({ accountId: holidayFeeds.accountId })
    .from(holidayFeeds)
    .where(eq(holidayFeeds.enabled, true));
  await forEachAlone(feeds, ({ accountId }) => syncSubscription(db, accountId));
}

/** The last good events; until the first time those that come with the workbench. */
export async function holidayEvents(db: Db, accountId: string) {
  const feed = await findFeed(db, accountId);
  if (!feed?.enabled) return { events: [] };
  const readStandIn = () => (feed.providerKey === CHINA_WORKDAY ? shippedEvents() : []);
  return { events: feed.events ?? (await readStandIn()), isStale: feed.lastFailed };
}

/** The holidays that timetables go by: those of the subscription, and without one those that come with the workbench. */
export async function schoolHolidays(db: Db, accountId: string): Promise<CalendarEvent[]> {
  const feed = await findFeed(db, accountId);
  return (feed?.enabled && feed.events) || shippedEvents();
}

let shipped: Promise<CalendarEvent[]> | undefined;

/** Read once: it takes a thread and 50 ms. */
function shippedEvents(): Promise<CalendarEvent[]> {
  shipped ??= readHolidayEvents(chinaWorkday).catch((error) => {
    shipped = undefined;
    throw error;
  });
  return shipped;
}
