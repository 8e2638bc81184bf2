/*
 * Checks how one person's edits are merged with a record that others save meanwhile.
 */
import { expect, test } from 'vitest';
import { layOver, withChange } from './use-edits.ts';

const stored = { phone: '1', name: '陈岚', tags: ['合唱', '篮球'] };

test('what she changed lies over what others have saved meanwhile; lists keep what both have added and removed', () => {
  const edits = withChange({ before: {}, now: {} }, stored, { phone: '2', tags: ['篮球', '围棋'] });
  const byOthers = { phone: '3', name: '陈岚岚', tags: ['合唱', '篮球', '书法'] };
  expect(layOver(edits, byOthers)).toEqual({ phone: '2', name: '陈岚岚', tags: ['篮球', '围棋', '书法'] });

  const { tags } = layOver(edits, byOthers);
  // Her form has already shown 书法, so it joins what stood there before; leaving it out now counts
  // as her own removal.
  const more = withChange(edits, byOthers, { tags: tags.filter((tag) => tag !== '书法') });
  expect(layOver(more, byOthers).tags).toEqual(['篮球', '围棋']);
  expect(more.before.phone).toBe('1'); // so that 3 is still shown as news
});
