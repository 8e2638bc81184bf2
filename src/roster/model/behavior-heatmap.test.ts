import { expect, test } from 'vitest';
import { behaviorCountMap, countBehavior, defaultBehaviors } from '#growth/model/behavior-counts.ts';
import { heatmapBehaviorList } from './behavior-heatmap.ts';

test('behaviors of the class are offered once they were counted', () => {
  const counts = behaviorCountMap.parse({
    '2026-09-01': { a: { 'late-study-water': 1, 'custom-2': 1, shouting: 2 } },
    '2026-09-02': { b: { 'custom-1': 1, 'custom-9': 1 }, c: null },
  });
  const own = ['custom-1', 'custom-2', 'custom-3'].map((id) => ({ id, name: `叫${id}` }));
  const added = heatmapBehaviorList(counts, own).slice(defaultBehaviors.length);
  expect(added.map(({ name }) => name)).toEqual(['叫custom-1', '叫custom-2', 'shouting', '自定义行为9']);
});

test.each([
  ['a list', []],
  ['text', 'x'],
  ['a count that is none', { '2026-09-01': { a: { talking: 'x' } } }],
])('%s in the browser counts nothing', (_, stored) => {
  const talking = { id: 'talking', name: '讲话' };
  expect(countBehavior(behaviorCountMap.parse(stored), ['2026-09-01'], 'a', talking)).toBe(0);
});

test('fetching water adds to leaving the evening study', () => {
  const counts = { '2026-09-01': { a: { 'late-study-water': 2, 'late-study-restroom': 1 } } };
  const [, leaving = { id: '', name: '' }] = defaultBehaviors;
  expect(countBehavior(counts, ['2026-09-01', '2026-09-02'], 'a', leaving)).toBe(3);
});
