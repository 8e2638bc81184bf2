/*
 * Checks that merging a list just read keeps a shown row if that one is newer, and takes the read
 * row otherwise.
 */
import { expect, test } from 'vitest';
import type { TaskSubmission } from '../contract/checkin.ts';
import { withoutOlder } from './task-submissions.ts';

const row = (studentId: string, version: number, assignmentVersion: number, remark: string) =>
  ({ studentId, version, assignmentVersion, remark }) as TaskSubmission;

test('what was saved of a student while the list was read stays; everything else is as it was read', () => {
  // `a` is newer by `version`, `b` by `assignmentVersion` alone, `c` is equal; `left` was not
  // read, so it drops out.
  const read = [row('a', 1, 0, 'read'), row('b', 0, 2, 'read'), row('c', 1, 1, 'read'), row('new', 0, 0, 'read')];
  const shown = [row('a', 2, 0, 'shown'), row('b', 0, 3, 'shown'), row('c', 1, 1, 'shown'), row('left', 9, 9, 'shown')];
  const merged = withoutOlder(read, shown).map(({ studentId, remark }) => `${studentId} ${remark}`);
  expect(merged).toEqual(['a shown', 'b shown', 'c read', 'new read']);
  expect(withoutOlder(read)).toEqual(read);
});
