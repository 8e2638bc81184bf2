/*
 * Carries a follow-up through its statuses, from pending to completed, with a way back from review
 * to observing. followUpActions lists the steps on offer; setFollowUpStatus fills in what the new
 * status needs and leaves the writing to patchFollowUp, which returns a new state and does not
 * touch the old one.
 */
import { localDateString } from '#core/kit/calendar-days.ts';
import type { BehaviorStatsState, FollowUp } from '../contract/behavior-stats.ts';

const REVIEW_AFTER_MS = 7 * 86_400_000;

/** What can be done next, in words, and where it leads. */
export const followUpActions: Record<FollowUp['status'], { label: string; to: FollowUp['status'] }[]> = {
  pending: [{ label: '确认措施', to: 'confirmed' }],
  confirmed: [{ label: '开始观察', to: 'observing' }],
  observing: [{ label: '提交复查', to: 'review' }],
  review: [
    { label: '继续跟进', to: 'observing' },
    { label: '完成', to: 'completed' },
  ],
  completed: [],
};

function patchFollowUp(
  state: BehaviorStatsState,
  id: string,
  fields: Partial<FollowUp>,
  now = new Date(),
): BehaviorStatsState {
  // updatedAt comes last, so it wins over one in fields; an unknown id changes no item.
  const patched = (item: FollowUp) => (item.id === id ? { ...item, ...fields, updatedAt: now.toISOString() } : item);
  return { ...state, followups: state.followups.map(patched) };
}

/** Nobody goes on without a measure, and a review has its day. */
export function setFollowUpStatus(
  state: BehaviorStatsState,
  { id, behaviorId, thresholdId, measure, reviewDate }: FollowUp,
  status: FollowUp['status'],
  now = new Date(),
): BehaviorStatsState {
  const rule = state.rules.find((each) => each.behaviorId === behaviorId);
  const suggested = rule?.thresholds.find((tier) => tier.id === thresholdId)?.measure;
  const reviewBy = reviewDate ?? localDateString(new Date(now.getTime() + REVIEW_AFTER_MS));
  // The follow-up's own measure goes before that of the tier, and this before the general
  // sentence; || lets a blank text fall through, which ?? would not.
  const fields: Partial<FollowUp> = {
    status,
    measure: measure || suggested || '与学生沟通并约定改进目标',
    ...(status === 'review' && { reviewDate: reviewBy }),
  };
  return patchFollowUp(state, id, fields, now);
}
