/*
 * Counts recorded actions and page views, with the people behind them, as an overview of all known
 * events or as the detail of one. Both fetch usage rows for a window, group them with countBy and
 * are kept under a key made from their arguments.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { UsageEventAggregate, UsageEventDetail } from '../../contract/features.ts';
import { type UsageEventName, usageEventNames } from '../../model/behavior-presets-model.ts';
import { countBy } from '../count-by.ts';
import { daysUntil } from '../days.ts';
import { countPeople, OTHER_ROUTE, usageRows } from '../usage-days.ts';
import { lastDays, lastHours } from '../windows.ts';

const MOST_ACTIONS = 50;
const MOST_PAGES = 20;

export const featureUsage = (db: Db, days: number) =>
  keptAnswer(db, `feature-usage ${days}`, async (): Promise<UsageEventAggregate> => {
    const window = lastHours(days);
    // The lists are cut by position further down, so they rely on the order in which countBy
    // returns its groups.
    const actions = await countBy(db, await usageRows(db, window, usageEventNames), sql`event_name`);
    // OTHER_ROUTE is dropped before the cut, so it doesn't take one of the 20 places.
    const pages = await countBy(db, await usageRows(db, window, ['page_view']), sql`route`);
    return {
      windowDays: days,
      activeTeachers: await countPeople(db, window),
      generatedAt: window.to.toISOString(),
      events: actions
        .slice(0, MOST_ACTIONS)
        .map(({ key, events, people }) => ({ name: key, events, teachers: people })),
      routes: pages
        .filter(({ key }) => key !== OTHER_ROUTE)
        .slice(0, MOST_PAGES)
        .map(({ key, events, people }) => ({ route: key, teachers: people, views: events })),
    };
  });

export const featureUsageDetail = (db: Db, eventName: UsageEventName, days: number) =>
  keptAnswer(db, `feature-usage ${eventName} ${days}`, async (): Promise<UsageEventDetail> => {
    const window = lastHours(days);
    const inWindow = await usageRows(db, window, [eventName]);
    // A single event name gives one group at most; without usage there is none, and the totals
    // become 0.
    const [total] = await countBy(db, inWindow, sql`event_name`);
    const pages = await countBy(db, inWindow, sql`route`);
    // The days use lastDays while the totals use lastHours, so the daily events needn't add up to
    // the total.
    const byDay = await countBy(db, await usageRows(db, lastDays(days), [eventName]), sql`day::text`);
    const counted = new Map(byDay.map((day) => [day.key, day]));
    return {
      windowDays: days,
      totals: { events: total?.events ?? 0, teachers: total?.people ?? 0, guestEvents: total?.guestEvents ?? 0 },
      calendarTimeZone: 'Asia/Shanghai',
      daily: daysUntil(beijingToday(), days).map((date) => {
        const day = counted.get(date);
        return { date, events: day?.events ?? 0, teachers: day?.people ?? 0 };
      }),
      routes: pages.slice(0, MOST_PAGES).map(({ key, events, people }) => ({ route: key, events, teachers: people })),
      generatedAt: window.to.toISOString(),
    };
  });
