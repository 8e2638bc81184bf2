import type { Coverage } from './coverage.ts';

export const PATH_WINDOWS = [7, 30, 90] as const;
export const PATH_DEPTHS = [3, 5] as const;
export const PATH_LIMITS = [10, 20, 50] as const;
export const DAILY_WINDOWS = [30, 90, 180] as const;
export const WEEKLY_WINDOWS = [12, 26, 52] as const;

export interface BehaviorPathNode {
  eventName: string;
  route: string;
}

export interface BehaviorPath {
  key: string;
  nodes: BehaviorPathNode[];
  /** How often it was followed, by how many accounts. */
  segments: number;
  users: number;
}

export interface BehaviorPathReport {
  totalObservedUsers: number;
  paths: BehaviorPath[];
  coverage: Coverage;
  collectionStartedAt: string | null;
  generatedAt: string;
}

export const RETENTION_DAYS = [1, 7, 30] as const;

export interface RetentionMetric {
  day: number;
  /** A cohort is mature for a day that is over. */
  state: 'MATURE' | 'OBSERVING' | 'NO_DATA';
  value: number | null;
  activeUsers: number;
  /** Those for whom the day is over. */
  denominator: number;
  observingUsers: number;
}

export interface DailyRetentionReport {
  cohortUsers: number;
  cohortStartDate: string | null;
  cohortEndDate: string | null;
  /** With what a cohort begins; null: with anything. */
  eventName: string | null;
  coverage: Coverage;
  generatedAt: string;
  summary: { metrics: RetentionMetric[] };
  cohorts: { cohortDate: string; cohortUsers: number; metrics: RetentionMetric[] }[];
}

export const RETENTION_WEEKS = [1, 2, 4] as const;

/** Where a cohort begins: in the week of registration, or of the first teaching action. */
export const WEEKLY_BASES = ['registration', 'activation'] as const;
export type WeeklyBasis = (typeof WEEKLY_BASES)[number];

export const WEEKLY_OUTCOMES = ['retained', 'not_retained'] as const;
export type WeeklyOutcome = (typeof WEEKLY_OUTCOMES)[number];

export interface WeeklyRetentionCell {
  week: number;
  /** UNKNOWN: that week began before anything was collected. */
  state: 'MATURE' | 'OBSERVING' | 'UNKNOWN' | 'NO_DATA';
  value: number | null;
  retainedUsers: number | null;
  denominator: number | null;
  targetWeekStart: string;
  targetWeekEndExclusive: string;
}

export interface WeeklyRetentionCohort {
  /** Its Monday. */
  cohortWeek: string;
  cohortUsers: number;
  cells: WeeklyRetentionCell[];
}

export interface WeeklyRetentionReport {
  coverageStartedAt: string | null;
  generatedAt: string;
  cohorts: WeeklyRetentionCohort[];
}

export interface WeeklyRetentionUserPage {
  totalUsers: number;
  offset: number;
  limit: number;
  hasMore: boolean;
  users: {
    userId: number;
    displayName: string;
    publicCode: string;
    registeredAt: string | null;
    activationAt: string | null;
    /** In the observed week. */
    teachingActionAt: string | null;
  }[];
}
