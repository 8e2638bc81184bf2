import type { AttentionEntry } from '../contract/insights.ts';

/** Those to show: whoever is not at school anyway needs no attention for being missing. */
export const needsAttention = ({ exceptionCount, enrollmentStatus }: AttentionEntry, hideLongLeave: boolean): boolean =>
  exceptionCount > 0 && enrollmentStatus !== 'SUSPENDED' && !(hideLongLeave && enrollmentStatus === 'LONG_LEAVE');
