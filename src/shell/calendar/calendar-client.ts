/*
 * Talks to the calendar service over HTTP: reads events for a span of days, adds a school event,
 * and reads, saves and synchronises the holiday subscription. The calls share one `request` client
 * and one base path; those that change something go through `write`, which adds the write headers
 * and a JSON body. Answers are cast to their types and not checked field by field.
 */
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type { CalendarEvent, CalendarEventsResult, CalendarSourceResult } from './calendar-events.ts';
import type { CalendarSubscription, HolidayFeed, SchoolEvent } from './contract.ts';

const CALENDAR = '/api/kelvo/v1/calendar';
const request = createDataClient('日历服务暂时不可用');

const write = (method: 'POST' | 'PUT', path: string, body: unknown) =>
  request(`${CALENDAR}${path}`, {
    method,
    headers: writeHeaders(),
    body: JSON.stringify(body),
  });

/** Both days are included. A source that fails says so itself and doesn't hide the others. */
export async function listCalendarEvents(
  from: string,
  to: string,
  signal?: AbortSignal,
): Promise<CalendarEventsResult> {
  const answer = await request(`${CALENDAR}/events?${new URLSearchParams({ from, to })}`, { signal });
  // An answer that is no record becomes an empty object, so both fields are undefined and turn
  // into empty lists below.
  const { sources, events } = isRecord(answer) ? answer : {};
  return {
    sources: (Array.isArray(sources) ? sources : []) as CalendarSourceResult[],
    events: (Array.isArray(events) ? events : []) as CalendarEvent[],
  };
}

export async function createCalendarEvent(event: SchoolEvent): Promise<CalendarEvent> {
  return (await write('POST', '/events', event)) as CalendarEvent;
}

export async function getCalendarSubscription(signal?: AbortSignal): Promise<CalendarSubscription> {
  return (await request(`${CALENDAR}/subscription`, { signal })) as CalendarSubscription;
}

export async function saveCalendarSubscription(feed: HolidayFeed): Promise<CalendarSubscription> {
  // Picks the four fields by name: a whole `CalendarSubscription` also fits the parameter, and its
  // status and dates must not be sent back.
  const { providerKey, feedUrl, authorityUrl, enabled } = feed;
  return (await write('PUT', '/subscription', { providerKey, feedUrl, authorityUrl, enabled })) as CalendarSubscription;
}

/** Reads the feed now. When that fails, the events of the last time stay. */
export async function syncCalendarSubscription(): Promise<CalendarSubscription> {
  return (await write('POST', '/subscription/sync', {})) as CalendarSubscription;
}
