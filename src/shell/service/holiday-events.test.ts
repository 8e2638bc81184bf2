import { afterAll, beforeAll, expect, test, vi } from 'vitest';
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
])('%s', (event, startsAt, endsAt) => {
  expect(readHolidayEvents(calendarOf(event))).toMatchObject([{ startsAt, endsAt }]);
});

test('a yearly day comes for the years around now, whenever it began', () => {
  const events = readHolidayEvents(
    calendarOf('UID:t\r\nSUMMARY:教师节\r\nDTSTART;VALUE=DATE:19850910\r\nRRULE:FREQ=YEARLY'),
  );
  expect(events.map(({ startsAt }) => startsAt.slice(0, 10))).toEqual(['2025-09-10', '2026-09-10', '2027-09-10']);
  expect(new Set(events.map(({ id }) => id)).size).toBe(3);
});

test('what is called off or has no day is left out; what is no calendar is refused', () => {
  const calledOff = 'SUMMARY:春游\r\nDTSTART;VALUE=DATE:20260901\r\nSTATUS:CANCELLED';
  expect(readHolidayEvents(calendarOf(calledOff, 'SUMMARY:某日'))).toEqual([]);
  expect(() => readHolidayEvents('<html>404</html>')).toThrow();
});
