import { expect, test } from 'vitest';
import { defaultPeriods } from './periods.ts';
import {
  findActiveAndNextOccurrence,
  personalEntryConflictHint,
  personalOccurrencesOn,
  relativeMinutesLabel,
} from './personal-day.ts';
import { normalizePersonalTimetableEntry, type PersonalTimetableEntry } from './personal-entry.ts';

const MONDAY = '2026-09-07';
const TERM = '2026-09-01'; // a Tuesday: 2026-09-07 is in week 2

function entry(id: string, fields: object = {}): PersonalTimetableEntry {
  const kind = 'date' in fields ? {} : { kind: 'WEEKLY', dayOfWeek: 1 };
  const time = 'startTime' in fields || ('kind' in fields && fields.kind === 'DATE_CANCEL') ? {} : { periodNo: 1 };
  const title = 'kind' in fields && fields.kind === 'DATE_CANCEL' ? {} : { title: id };
  const made = normalizePersonalTimetableEntry({ id, scopeKind: 'UNBOUND', ...kind, ...time, ...title, ...fields });
  if (!made) throw new Error(`not an entry: ${id}`);
  return made;
}

const cancelled = (baseEntryId: string) => entry('停课', { kind: 'DATE_CANCEL', date: MONDAY, baseEntryId });
const replaced = (baseEntryId: string, fields = {}) =>
  entry('代课', { kind: 'DATE_REPLACE', date: MONDAY, baseEntryId, ...fields });

test.each<[string, PersonalTimetableEntry[], string[]]>([
  [
    'by period, then own times',
    [entry('晚', { startTime: '07:00', endTime: '07:30' }), entry('八', { periodNo: 8 })],
    ['八', '晚'],
  ],
  [
    'only within its dates',
    [entry('a', { effectiveFrom: MONDAY, effectiveTo: MONDAY }), entry('b', { effectiveFrom: '2026-09-08' })],
    ['a'],
  ],
  ['by the parity of the week', [entry('单', { weekParity: 'ODD' }), entry('双', { weekParity: 'EVEN' })], ['双']],
  ['a replacement in its place', [entry('a'), entry('b', { periodNo: 2 }), replaced('a')], ['代课', 'b']],
  ['a replacement of what is not held has no effect', [entry('a', { weekParity: 'ODD' }), replaced('a')], []],
  ['a cancellation after a replacement', [entry('a'), replaced('a'), cancelled('a')], []],
  ['a replacement after a cancellation', [entry('a'), cancelled('a'), replaced('a')], []],
  [
    'what is added comes besides',
    [entry('a'), entry('加', { kind: 'DATE_ADD', date: MONDAY, periodNo: 3 })],
    ['a', '加'],
  ],
  ['other days keep theirs', [entry('a'), { ...cancelled('a'), date: '2026-09-14' }], ['a']],
])('the lessons of a day: %s', (_case, entries, titles) => {
  expect(personalOccurrencesOn(entries, MONDAY, TERM).map(({ title }) => title)).toEqual(titles);
});

test('without a term no odd or even course is held, unless all weeks are shown', () => {
  const entries = [entry('单', { weekParity: 'ODD' })];
  expect(personalOccurrencesOn(entries, MONDAY, null)).toEqual([]);
  expect(personalOccurrencesOn(entries, MONDAY, null, true)).toHaveLength(1);
  expect(personalOccurrencesOn(entries, '2026-02-30', null, true)).toEqual([]);
});

test('now and next: the first that runs, else the one that comes soonest', () => {
  const at = (time: string) => new Date(`${MONDAY}T${time}:00`);
  const day = personalOccurrencesOn(
    [
      entry('一'),
      entry('长', { startTime: '08:00', endTime: '09:30' }),
      entry('五', { periodNo: 5 }),
      entry('九', { periodNo: 9 }),
    ],
    MONDAY,
    TERM,
  );
  const ask = (time: string) => findActiveAndNextOccurrence(day, defaultPeriods, at(time));
  expect(ask('08:45').active).toMatchObject({ occurrence: { title: '一' }, minutes: 0, period: { periodNo: 1 } });
  expect(ask('09:00').active?.occurrence.title).toBe('长');
  expect(ask('09:31')).toMatchObject({ active: null, next: { occurrence: { title: '五' }, minutes: 269 } });
  expect(ask('20:00')).toEqual({ active: null, next: null });
});

test.each([
  [59.6, '1 小时后'],
  [59, '59 分钟后'],
  [75, '1 小时 15 分钟后'],
  [361, '6 小时后'],
  [2880, '48 小时后'],
  [2881, '2 天后'],
  [-5, '0 分钟后'],
  [Number.NaN, ''],
])('%d minutes are "%s"', (minutes, label) => {
  expect(relativeMinutesLabel(minutes)).toBe(label);
});

test('a lesson that ends says so', () => {
  expect(relativeMinutesLabel(30, 'end')).toBe('30 分钟后下课');
});

test.each<[string, PersonalTimetableEntry, PersonalTimetableEntry, boolean]>([
  ['the same slot', entry('a'), entry('b'), true],
  ['odd and even weeks', entry('a', { weekParity: 'ODD' }), entry('b', { weekParity: 'EVEN' }), false],
  ['odd and every week', entry('a', { weekParity: 'ODD' }), entry('b'), true],
  ['other periods', entry('a'), entry('b', { periodNo: 2 }), false],
  [
    'the same times',
    entry('a', { startTime: '19:00', endTime: '20:00' }),
    entry('b', { startTime: '19:00', endTime: '20:00' }),
    true,
  ],
  ['a weekly course and one of a day', entry('a'), entry('b', { kind: 'DATE_ADD', date: MONDAY }), false],
  ['two of a day', replaced('x'), entry('b', { kind: 'DATE_ADD', date: MONDAY }), true],
  ['itself', entry('a'), entry('a'), false],
])('courses that meet: %s', (_case, stored, candidate, meets) => {
  expect(personalEntryConflictHint([stored], candidate) !== null).toBe(meets);
});
