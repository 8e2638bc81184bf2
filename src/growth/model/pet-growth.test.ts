/*
 * Pins the limits at which a pet's level, stage and mood change, and the species a student gets
 * without a profile.
 */
import { expect, test } from 'vitest';
import { classPetMood, defaultPetSpecies, petLevelProgress, petMood, petStageForLevel } from './pet-growth.ts';

// Rows stand on both sides of a limit. 449 is level 9, which runs from 360 to 450: 89 / 90 is
// rounded down to 98 %.
test.each([
  [0, 1, 0, 'baby'],
  [9, 1, 90, 'baby'],
  [10, 2, 0, 'baby'],
  [12.7, 2, 10, 'baby'],
  [449, 9, 98, 'baby'],
  [450, 10, 0, 'growing'],
  [2_999, 24, 99, 'growing'],
  [3_000, 25, 0, 'evolved'],
  [48_509, 98, 99, 'evolved'],
  [1e9, 99, 100, 'evolved'],
  [-5, 1, 0, 'baby'],
  [Number.NaN, 1, 0, 'baby'],
])('with a growth value of %d a pet has level %d, %d %% of the next, and is %s', (value, level, percent, stage) => {
  const progress = petLevelProgress(value);
  expect([progress.level, progress.expPercent, petStageForLevel(progress.level).key]).toEqual([level, percent, stage]);
});

test('a pet is as awake as its student was lately praised', () => {
  const now = Date.parse('2026-10-01T08:00:00Z');
  const moodAfter = (ms: number) => petMood(new Date(now - ms).toISOString(), now);
  const day = 86_400_000;
  // Both day limits still belong to the better mood; a time in the future counts as happy.
  expect([7 * day, 7 * day + 1, 30 * day, 30 * day + 1, -day].map(moodAfter)).toEqual([
    'happy',
    'normal',
    'normal',
    'sleepy',
    'happy',
  ]);
  expect([petMood(null, now), petMood('soon', now), classPetMood([], now)]).toEqual(['sleepy', 'sleepy', 'sleepy']);
});

test('a student without a pet has always the same species', () => {
  // Reordering the catalog or altering the hash can give existing students another species, which
  // this is meant to show.
  expect([defaultPetSpecies('').key, defaultPetSpecies('abc').key]).toEqual(['shiba', 'owl']);
});
