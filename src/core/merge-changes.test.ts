/*
 * Checks the text form used for comparing values and the merge of local changes into a stored
 * record, including additions and removals on either side.
 */
import { expect, test } from 'vitest';
import { canonicalJson, mergeChanges } from './merge-changes.ts';

test('the order of fields makes no difference', () => {
  expect(canonicalJson({ b: 1, a: [2, { d: null, c: 'x' }] })).toBe('{"a":[2,{"c":"x","d":null}],"b":1}');
});

test('what was changed here and what was changed there are both kept', () => {
  const before = { isOn: false, title: '周', names: ['练习', '默写'], states: [{ status: 'DONE', points: 1 }] };
  // Here '练习' goes and '背诵' comes, while '阅读' was added in `stored`; the result lists the entries
  // of `now` first, then the new one from `stored`.
  const now = { ...before, isOn: true, names: ['默写', '背诵'] };
  const stored = { ...before, title: '日', names: ['练习', '默写', '阅读'], states: [{ status: 'DONE', points: 3 }] };
  expect(mergeChanges(before, now, stored, { id: 'status' })).toEqual({
    isOn: true,
    title: '日',
    names: ['默写', '背诵', '阅读'],
    states: [{ status: 'DONE', points: 3 }],
  });
});

test.each([
  ['taken away here', { id: 1, at: 2 }, null, { id: 1, at: 2 }, null],
  ['chosen here', null, { id: 1, at: 2 }, null, { id: 1, at: 2 }],
  ['taken away there', { id: 1, at: 2 }, { id: 1, at: 3 }, null, { id: 1, at: 3 }],
])('what can be missing and was %s', (_, before, now, stored, merged) => {
  // Each case has null in `now` or `stored`, so the field is not merged by entry and the value
  // from here wins.
  const of = (channel: object | null) => ({ channel });
  expect(mergeChanges(of(before), of(now), of(stored))).toEqual(of(merged));
});
