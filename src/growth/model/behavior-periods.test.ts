/*
 * Pins down which days the statistics and the threshold rules count, and under which key a rule's
 * period is known. Most cases look from one fixed Wednesday, so that the rolling week and the week
 * from Monday differ visibly. Days are plain ISO strings, which sort as text in the order of the
 * calendar.
 */
import { expect, test } from 'vitest';
import { countedTermStart, rulePeriodDates, rulePeriodKey, viewPeriodDates } from './behavior-periods.ts';

const WEDNESDAY = '2024-03-06';
/**
 * First day, last day and count are enough to tell an unbroken list of days.
 */
const edges = (days: string[]) => [days.at(0), days.at(-1), days.length];

test('the statistics show the last seven days, a rule counts the week from Monday', () => {
  // Six days back from 6 March crosses the leap day, so the week starts on 29 February.
  expect(edges(viewPeriodDates('WEEK', WEDNESDAY))).toEqual(['2024-02-29', WEDNESDAY, 7]);
  expect(edges(rulePeriodDates({ period: 'WEEK' }, WEDNESDAY))).toEqual(['2024-03-04', WEDNESDAY, 3]);
  expect(edges(viewPeriodDates('MONTH', WEDNESDAY))).toEqual(['2024-03-01', WEDNESDAY, 6]);
  expect(viewPeriodDates('DAY', WEDNESDAY)).toEqual([WEDNESDAY]);
});

test('a term needs its first day, and ends today', () => {
  // The viewed date is 1 March, yet the term runs on to today: 4 days of February and 6 of March
  // make 10.
  expect(edges(viewPeriodDates('TERM', '2024-03-01', '2024-02-26', WEDNESDAY))).toEqual(['2024-02-26', WEDNESDAY, 10]);
  // No start, an impossible date and a start after today all give no days rather than an error.
  for (const termStart of [null, undefined, '2024-02-30', '2024-03-07']) {
    expect(viewPeriodDates('TERM', WEDNESDAY, termStart)).toEqual([]);
    expect(rulePeriodDates({ period: 'TERM' }, WEDNESDAY, termStart)).toEqual([]);
  }
});

const AUTUMN = { semesterStartsOn: '2026-09-01', semesterEndsOn: '2027-01-19' };
const SPRING = { semesterStartsOn: '2027-02-22', semesterEndsOn: '2027-07-12' };
// Another term is assumed only if the entered one is over and began before the assumed start. On
// 2027-02-28 that start is still 2026-08-01, earlier than the entered September, so September
// stays; a day later it is 2027-02-01 and wins.
test.each([
  ['in its own days', AUTUMN, '2026-11-02', '2026-09-01'],
  ['in the holidays after it', AUTUMN, '2027-02-28', '2026-09-01'],
  ['once lessons are held again', AUTUMN, '2027-03-01', '2027-02-01'],
  ['half a year later', AUTUMN, '2027-09-01', '2027-08-01'],
  ['in the next winter', AUTUMN, '2028-01-10', '2027-08-01'],
  ['in the summer holidays', SPRING, '2027-08-31', '2027-02-22'],
  ['in the next autumn', SPRING, '2027-09-01', '2027-08-01'],
  ['of a whole school year', { ...AUTUMN, semesterEndsOn: '2027-07-10' }, '2027-03-01', '2026-09-01'],
])('the entered term is counted %s, unless another has begun that nobody entered', (_, term, today, startsOn) => {
  expect(countedTermStart(term, today)).toBe(startsOn);
});

test('a rule counts anew from the day on which it was saved', () => {
  const rule = { period: 'MONTH', effectiveFromDate: '2024-03-05' } as const;
  expect(rulePeriodDates(rule, WEDNESDAY)).toEqual(['2024-03-05', WEDNESDAY]);
  // On a day before the saving nothing is counted, and the key below lacks the suffix with the
  // saving day.
  expect(rulePeriodDates(rule, '2024-03-04')).toEqual([]);
  expect(rulePeriodKey(rule, WEDNESDAY)).toBe('2024-03@2024-03-05');
  expect(rulePeriodKey(rule, '2024-03-04')).toBe('2024-03');
});

test.each([
  ['WEEK', undefined, '2024-03-04'],
  ['TERM', '2024-02-26', '2024-02-26'],
  ['TERM', null, '2024-TERM'],
] as const)('a rule by %s with the term from %s counts in %s', (period, termStart, key) => {
  // Without a first day the term's key falls back to the year of the date, although
  // rulePeriodDates then has no days.
  expect(rulePeriodKey({ period }, WEDNESDAY, termStart)).toBe(key);
});
