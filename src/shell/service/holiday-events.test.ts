import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { TooMuchWork } from '#service/thread.ts';
import { readHolidayEvents } from './holiday-events.ts';

beforeAll(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-01T00:00:00Z') });
});
afterAll(() => vi.useRealTimers());

const calendarOf = (...events: string[]) =>
  ['BEGIN:VCALENDAR', ...events.flatMap((event) => ['BEGIN:VEVENT', event, 'END:VEVENT']), 'END:VCALENDAR'].join(
    '\r\n',
  );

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
  expect(events.map(({ startsAt }) => startsAt.slice(0, 10))).toEqual(['2025-09-10', '2026-09-10', '2027-09-10']);
  expect(new Set(events.map(({ id }) => id)).size).toBe(3);
});

test('what is called off or has no day is left out; what is no calendar is refused', async () => {
  const calledOff = 'SUMMARY:春游\r\nDTSTART;VALUE=DATE:20260901\r\nSTATUS:CANCELLED';
  expect(await readHolidayEvents(calendarOf(calledOff, 'SUMMARY:某日'))).toEqual([]);
  await expect(readHolidayEvents('<html>404</html>')).rejects.toThrow();
});

test('a day that never comes is given up', async () => {
  const never = 'SUMMARY:二月三十日\r\nDTSTART:20260101T080000\r\nRRULE:FREQ=DAILY;BYMONTH=2;BYMONTHDAY=30';
  await expect(readHolidayEvents(calendarOf(never))).rejects.toThrow(TooMuchWork);
}, 10_000);
