/*
 * Holds the words for periods and follow-up states, and finds the next tier of a rule. Each Record
 * demands a word for every value of its type.
 */
import type { FollowUp, ThresholdRule } from '../../contract/behavior-stats.ts';
import type { BehaviorPeriod } from '../../model/behavior-periods.ts';

export const rulePeriodWords: Record<ThresholdRule['period'], string> = {
  MONTH: '本月',
  WEEK: '本周',
  TERM: '本学期',
};

/**
 * WEEK reads differently here than for rules, so the tables can't be swapped.
 */
export const viewPeriodWords: Record<BehaviorPeriod, string> = {
  TERM: '本学期',
  MONTH: '本月',
  WEEK: '近 7 天',
  DAY: '所选日期',
};

export const followUpLabels: Record<FollowUp['status'], string> = {
  pending: '待确认',
  confirmed: '已定措施',
  observing: '观察中',
  review: '待复查',
  completed: '已完成',
};

/** The first tier that a student with this count has not reached. */
export const nextTier = ({ thresholds }: ThresholdRule, count: number) => thresholds.find((tier) => tier.count > count);
