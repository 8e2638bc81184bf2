/*
 * Checks `stateAfter` with a table of steps, each from one state to the next, or to undefined
 * where the step must be refused.
 */
import { expect, test } from 'vitest';
import { type ResourceState, type ResourceStep, stateAfter } from './resource-states.ts';

/**
 * Splits 'DRAFT REJECTED' into status and review state, in that order; the cast means that a
 * misspelt word isn't noticed by the compiler.
 */
const states = (words: string) => {
  const [status, reviewState] = words.split(' ');
  return { status, reviewState } as ResourceState;
};

test.each<[from: string, step: ResourceStep, to: string | undefined]>([
  ['DRAFT REJECTED', 'SUBMIT', 'DRAFT PENDING_REVIEW'],
  ['DRAFT PENDING_REVIEW', 'EDIT', undefined],
  ['DRAFT DRAFT', 'APPROVE', undefined],
  ['OFFLINE PENDING_REVIEW', 'APPROVE', 'PUBLISHED APPROVED'],
  ['PUBLISHED PENDING_REVIEW', 'REJECT', 'PUBLISHED REJECTED'],
  ['PUBLISHED APPROVED', 'REVISE', 'PUBLISHED DRAFT'],
  ['PUBLISHED DRAFT', 'REVISE', undefined],
  ['PUBLISHED PENDING_REVIEW', 'TAKE_OFFLINE', 'OFFLINE PENDING_REVIEW'],
  ['OFFLINE APPROVED', 'TAKE_OFFLINE', undefined],
])('%s, %s: %s', (from, step, to) => {
  // An undefined `to` is passed on as it is, not split.
  expect(stateAfter(states(from), step)).toEqual(to && states(to));
});
