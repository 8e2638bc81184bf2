/*
 * Pins down the calendar's day arithmetic and its choice of events: which days an event covers,
 * how a day is sorted, how large the grids are, and which sources are shown or named as missing.
 * The events are built by `event`, with Shanghai offsets, so the results don't hang on the
 * device's time zone.
 */
import { expect, test } from 'vitest';
import {
  buildMonthGrid,
  type CalendarEvent,
  type CalendarSourceResult,
  eventsOnDay,
  groupEventsByDay,
  stepViewDate,
  unavailableCalendarSources,
  viewDates,
  viewRange,
} from './calendar-events.ts';
import { calendarSourceStatusLabel } from './calendar-sources.ts';

/**
 * The title serves as the id too. An undefined status falls back to `ACTIVE`, which is how `at`
 * below leaves it out.
 */
const event = (startsAt: string, endsAt: string, title = '家长会', status = 'ACTIVE'): CalendarEvent => ({
  id: title,
  source: 'MANUAL',
  title,
  startsAt,
  endsAt,
  status,
  isAllDay: true,
});
/**
 * The keys come in the order in which the days were added, so the first and last key are the ends
 * of the span.
 */
const daysOf = (startsAt: string, endsAt: string) => Object.keys(groupEventsByDay([event(startsAt, endsAt)]));

// An end at midnight on 8 October still gives seven days, as does one at 23:59:59 on the 7th.
// Without any length, midnight stays on its own day. An end before its start counts if both lie on
// the same day, otherwise no day is covered.
test.each([
  ['2026-10-01T00:00:00+08:00', '2026-10-08T00:00:00+08:00', '2026-10-01', '2026-10-07', 7],
  ['2026-10-01T00:00:00+08:00', '2026-10-07T23:59:59+08:00', '2026-10-01', '2026-10-07', 7],
  ['2026-10-01T00:00:00+08:00', '2026-10-01T00:00:00+08:00', '2026-10-01', '2026-10-01', 1],
  ['2026-10-01T10:00:00+08:00', '2026-10-01T09:00:00+08:00', '2026-10-01', '2026-10-01', 1],
  ['2026-10-02T10:00:00+08:00', '2026-10-01T09:00:00+08:00', undefined, undefined, 0],
  ['', '2026-10-01T09:00:00+08:00', undefined, undefined, 0],
  ['2026-10-01T09:00:00+08:00', 'never', undefined, undefined, 0],
])('%s to %s covers %s to %s', (startsAt, endsAt, first, last, count) => {
  const days = daysOf(startsAt, endsAt);
  expect([days[0], days[days.length - 1], days.length]).toEqual([first, last, count]);
});

test('events of a day stand by time, then by pinyin, without those that were called off', () => {
  const at = (hour: string, title: string, status?: string) =>
    event(`2026-09-01T${hour}:00:00+08:00`, `2026-09-01T${hour}:30:00+08:00`, title, status);
  // 周 starts first, 陈 (chen) comes before 张 (zhang) at the same hour, and 李 is cancelled.
  const events = [at('09', '张'), at('09', '陈'), at('08', '周'), at('07', '李', 'CANCELLED')];
  expect(groupEventsByDay(events)['2026-09-01']?.map(({ title }) => title)).toEqual(['周', '陈', '张']);
});

test('a month is always six weeks high', () => {
  const busy = ['一', '二', '三', '四', '五'].map((title) =>
    event('2021-02-10T08:00:00+08:00', '2021-02-10T09:00:00+08:00', title),
  );
  // February 2021 starts on a Monday and has 28 days, so it fills four rows exactly and the last
  // 14 cells belong to March. The 10th is at index 9; five events less three visible ones leave 2.
  const cells = buildMonthGrid({ year: 2021, monthIndex: 1 }, busy, '2021-02-10');
  expect(cells).toHaveLength(42);
  expect(cells.filter(({ currentMonth }) => !currentMonth)).toEqual(cells.slice(28));
  expect(cells.filter(({ today }) => today)).toEqual([cells[9]]);
  expect(cells[9]).toMatchObject({ day: 10, overflowCount: 2, visibleEvents: [{}, {}, {}] });
  expect(cells[0]?.overflowCount).toBe(0);
});

test('views begin on Monday and step by their own length', () => {
  expect(viewRange('2026-09-06', 'week')).toEqual({ from: '2026-08-31', to: '2026-09-06' });
  expect(viewDates('2026-09-06', 'day')).toEqual(['2026-09-06']);
  // 31 August to 4 October: five weeks, unlike the fixed 42 cells of `buildMonthGrid`.
  expect(viewDates('2026-09-06', 'month')).toHaveLength(35);
  expect(stepViewDate('2026-01-31', 'month', 1)).toBe('2026-02-01');
  expect(stepViewDate('2026-01-31', 'week', -1)).toBe('2026-01-24');
  expect(stepViewDate('2026-01-31', 'day', 1)).toBe('2026-02-01');
});

test('only the chosen sources are shown and missed', () => {
  const lesson = event('2026-09-01T08:00:00+08:00', '2026-09-01T08:45:00+08:00');
  const results: CalendarSourceResult[] = [
    { source: 'MANUAL', status: 'ready', events: [lesson] },
    { source: 'EXAMS', status: 'error', events: [] },
    { source: 'LEAVE', status: 'forbidden', events: [] },
  ];
  expect(eventsOnDay(results, '2026-09-01', ['MANUAL'])).toEqual([lesson]);
  expect(eventsOnDay(results, '2026-09-01', ['EXAMS'])).toEqual([]);
  // `EXAMS` failed as well, but isn't chosen and so isn't named.
  expect(unavailableCalendarSources(results, ['MANUAL', 'LEAVE'])).toEqual(['LEAVE']);
  expect(['ready', 'stale', 'loading'].map((status) => calendarSourceStatusLabel(status))).toEqual([
    '0 项',
    '上次数据',
    '待加载',
  ]);
});
