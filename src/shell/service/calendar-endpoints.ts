/*
 * Ties the calendar's addresses to the functions that do the work. Reading is open to whoever has
 * an account, while entering an event, changing the holiday feed and syncing it ask for
 * SCHOOL_MANAGE.
 */
import * as z from 'zod/mini';
import { addCalendarDays } from '#core/time/school-dates.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inAccount } from '#service/endpoint-options.ts';
import { holidayFeed, schoolEvent } from '../calendar/contract.ts';
import { listCalendarEvents } from './calendar-events.ts';
import { createCalendarEvent } from './entered-events.ts';
import { getSubscription, saveSubscription, syncSubscription } from './holiday-feeds.ts';

const CALENDAR = '/api/kelvo/v1/calendar';

const day = z.iso.date({ abort: true }); // only days can be compared
/**
 * Days written as year, month and day sort as text in the order of time, so plain comparison is
 * enough. From 2026-01-01 the last day allowed is 2027-01-02, 366 days later.
 */
const dayRange = z
  .object({ from: day, to: day })
  .check(z.refine(({ from, to }) => from <= to && to <= addCalendarDays(from, 366), '日期范围应在一年以内'));

export function calendarEndpoints(api: Api) {
  api.get(`${CALENDAR}/events`, { ...account, query: dayRange }, ({ db, ctx, query }) =>
    listCalendarEvents(db, ctx, query),
  );
  api.post(`${CALENDAR}/events`, { ...inAccount('SCHOOL_MANAGE'), body: schoolEvent }, ({ db, ctx, body }) =>
    createCalendarEvent(db, { accountId: ctx.account.id, userId: ctx.user.id }, body),
  );

  const subscription = `${CALENDAR}/subscription`;
  api.get(subscription, account, ({ db, ctx }) => getSubscription(db, ctx.account.id));
  // These wait for an address outside, and the second time they do nothing new.
  const waits = { ...inAccount('SCHOOL_MANAGE'), transaction: false } as const;
  // Whoever saves a feed gets the state of the subscription back in the same answer, so the
  // request lasts as long as the fetch.
  api.put(subscription, { ...waits, body: holidayFeed }, ({ db, ctx, body }) =>
    saveSubscription(db, ctx.account.id, body),
  );
  api.post(`${subscription}/sync`, waits, ({ db, ctx }) => syncSubscription(db, ctx.account.id));
}
