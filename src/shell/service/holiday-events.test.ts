/*
 * Feeds small hand-written calendars to the holiday reader and checks the events it finds: their
 * times in Shanghai, repetitions, exceptions and what it refuses. The date is held at 1 June 2026,
 * which fixes the range that the reader covers, from 31 May 2025 to 1 June 2028.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { TooMuchWork } from '#service/thread.ts';
import { readHolidayEvents } from './holiday-events.ts';

beforeAll(() => {
  // Only Date is faked. Timers stay real because the reader works in a thread with a time limit.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-01T00:00:00Z') });
});
afterAll(() => vi.useRealTimers());

/**
 * Each argument holds the lines of one event, already joined by CRLF.
 */
const calendarOf = (...events: string[]) =>
  ['BEGIN:VCALENDAR', ...events.flatMap((event) => ['BEGIN:VEVENT', event, 'END:VEVENT']), 'END:VCALENDAR'].join(
    '\r\n',
  );

// A whole-day end is the day after the last one, UTC moves by eight hours, a duration is added to
// the start, and an event without an end closes when it starts.
test.each([
  [
    'SUMMARY:国庆节\r\nDTSTART;VALUE=DATE:20261001\r\nDTEND;VALUE=DATE:20261008',
    '2026-10-01T00:00:00+08:00',
    '2026-10-08T00:00:00+08:00',
  ],
  [
    'SUMMARY:升旗\r\nDTSTART:20260907T000000Z\r\nDURATION:PT30M',
    '2026-09-07T08:00:00+08:00',
    '2026-09-07T08:30:00+08:00',
  ],
  ['SUMMARY:升旗\r\nDTSTART:20260907T080000', '2026-09-07T08:00:00+08:00', '2026-09-07T08:00:00+08:00'],
])('%s', async (event, startsAt, endsAt) => {
  expect(await readHolidayEvents(calendarOf(event))).toMatchObject([{ startsAt, endsAt }]);
});

test('a yearly day comes for the years around now, whenever it began', async () => {
  const events = await readHolidayEvents(
    calendarOf('UID:t\r\nSUMMARY:教师节\r\nDTSTART;VALUE=DATE:19850910\r\nRRULE:FREQ=YEARLY'),
  );
  // 10 September 2028 lies beyond the range. The three share a UID, and their ids differ because
  // the start is part of each.
  expect(events.map(({ startsAt }) => startsAt.slice(0, 10))).toEqual(['2025-09-10', '2026-09-10', '2027-09-10']);
  expect(new Set(events.map(({ id }) => id)).size).toBe(3);
});

/**
 * Falls on three Mondays: 1, 8 and 15 June.
 */
const weekly = (...more: string[]) =>
  ['UID:w', 'SUMMARY:例会', 'DTSTART:20260601T080000', 'RRULE:FREQ=WEEKLY;COUNT=3', ...more].join('\r\n');
/**
 * Stands for a single date of the repeating event with the same UID; RECURRENCE-ID names the date
 * it replaces.
 */
const instead = (of: string, ...more: string[]) => ['UID:w', `RECURRENCE-ID:${of}`, ...more].join('\r\n');

test.each([
  ['a date that is called off', [weekly(), instead('20260608T080000', 'DTSTART:20260608T080000', 'STATUS:CANCELLED')]],
  ['an excluded date', [weekly('EXDATE:20260608T080000')]],
])('of an event that repeats %s is left out', async (_, events) => {
  const times = (await readHolidayEvents(calendarOf(...events))).map(({ startsAt }) => startsAt.slice(5, 16));
  expect(times).toEqual(['06-01T08:00', '06-15T08:00']);
});

test('a date that was moved stands where it was moved to, and in no other event', async () => {
  const moved = instead('20260608T080000', 'SUMMARY:例会（改期）', 'DTSTART:20260609T090000');
  const other = weekly().replace('UID:w', 'UID:other');
  // The move applies to UID w alone, so "other" keeps its 8 June. The one whose main event is
  // absent still appears by itself.
  const events = await readHolidayEvents(calendarOf(weekly(), moved, other, moved.replace('UID:w', 'UID:gone')));
  expect(events.map(({ title, startsAt }) => `${startsAt.slice(5, 16)} ${title}`)).toEqual([
    '06-01T08:00 例会',
    '06-09T09:00 例会（改期）',
    '06-15T08:00 例会',
    ...['06-01T08:00 例会', '06-08T08:00 例会', '06-15T08:00 例会'],
    '06-09T09:00 例会（改期）',
  ]);
});

test('what began long ago still repeats today', async () => {
  const weekly = 'UID:w\r\nSUMMARY:升旗\r\nDTSTART:19900901T070000\r\nRRULE:FREQ=WEEKLY';
  const days = (await readHolidayEvents(calendarOf(weekly))).map(({ startsAt }) => startsAt.slice(0, 10));
  expect(days).toContain('2026-06-06');
  // A Saturday, and the first day of the range: that day is included.
  expect(days[0]).toBe('2025-05-31');
});

// Tokyo is an hour ahead of Shanghai, and Berlin in summer six behind. An unknown zone is read as
// Shanghai time.
test.each([
  ['Asia/Tokyo', '07:00'],
  ['"Europe/Berlin"', '14:00'], // in summer
  ['China Standard Time', '08:00'],
  ['Unknown/Place', '08:00'],
])('eight in %s, which the calendar only names, is %s in Shanghai', async (zone, time) => {
  const [event] = await readHolidayEvents(calendarOf(`SUMMARY:会\r\nDTSTART;TZID=${zone}:20260701T080000`));
  expect(event?.startsAt).toBe(`2026-07-01T${time}:00+08:00`);
});

test('what is called off or has no day is left out; what is no calendar is refused', async () => {
  const calledOff = 'SUMMARY:春游\r\nDTSTART;VALUE=DATE:20260901\r\nSTATUS:CANCELLED';
  expect(await readHolidayEvents(calendarOf(calledOff, 'SUMMARY:某日'))).toEqual([]);
  await expect(readHolidayEvents('<html>404</html>')).rejects.toThrow();
});

test('a day that never comes is given up', async () => {
  // No date matches 30 February, so the search would not end by itself and has to be stopped by
  // the limit.
  const never = 'SUMMARY:二月三十日\r\nDTSTART:20260101T080000\r\nRRULE:FREQ=DAILY;BYMONTH=2;BYMONTHDAY=30';
  await expect(readHolidayEvents(calendarOf(never))).rejects.toThrow(TooMuchWork);
}, 10_000);
