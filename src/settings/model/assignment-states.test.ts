import { expect, test } from 'vitest';
import { homeworkStateLabel, withNewState } from './assignment-states.ts';

test('a new state never takes the number of another', () => {
  const [first] = withNewState([]);
  const [, second] = withNewState(first ? [first] : []);
  expect([first?.status, second?.status]).toEqual(['ASSIGNMENT_CUSTOM:1', 'ASSIGNMENT_CUSTOM:2']);
  const left = second ? [second] : [];
  expect(withNewState(left).map(({ status }) => homeworkStateLabel(status))).toEqual(['自定义 2', '自定义 3']);
  expect(['MISSING', 'LATER'].map(homeworkStateLabel)).toEqual(['缺交', 'LATER']);
});
