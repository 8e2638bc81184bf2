/*
 * Moves one follow-up from status to status with a fixed clock and looks at what is filled in on
 * the way: the day of the review and the measure.
 */
import { expect, test } from 'vitest';
import { type BehaviorStatsState, type FollowUp, noBehaviorStats } from '../contract/behavior-stats.ts';
import { defaultLatenessRule } from './behavior-stats.ts';
import { setFollowUpStatus } from './follow-ups.ts';

const NOW = new Date('2024-03-06T04:00:00.000Z');
const item: FollowUp = {
  ...{ id: '1', studentId: 'a', behaviorId: 'attendance-late', periodKey: '2024-03', thresholdId: 'late-9', count: 9 },
  ...{ status: 'observing', measure: '', ownerName: '林晓雨', createdAt: '', updatedAt: '' },
};
/**
 * Without rules there is no tier to take a measure from, which leaves the general wording.
 */
const moved = (from: FollowUp, status: FollowUp['status'], rules: BehaviorStatsState['rules'] = []) =>
  setFollowUpStatus({ ...noBehaviorStats, rules, followups: [from] }, from, status, NOW).followups[0] as FollowUp;

test('a review is due in seven days, and keeps its day when the student is followed on', () => {
  const inReview = moved(item, 'review');
  expect(inReview).toMatchObject({ status: 'review', reviewDate: '2024-03-13', updatedAt: NOW.toISOString() });
  // The 20th is kept though seven days from NOW would be the 13th, since only a move to review
  // writes the day.
  expect(moved({ ...inReview, reviewDate: '2024-03-20' }, 'observing').reviewDate).toBe('2024-03-20');
});

test('who writes no measure takes that of the tier', () => {
  expect(moved(item, 'confirmed', [defaultLatenessRule]).measure).toBe('联系家长并共同制定改进计划');
  expect(moved(item, 'confirmed').measure).toBe('与学生沟通并约定改进目标');
  expect(moved({ ...item, measure: '每天打卡' }, 'confirmed').measure).toBe('每天打卡');
});
