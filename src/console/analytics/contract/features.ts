export const FEATURE_WINDOWS = [7, 30, 90] as const;

/** What was done with the workbench in the last `windowDays` × 24 hours; the most used actions alone. */
export interface UsageEventAggregate {
  windowDays: number;
  /** Accounts that did anything at all: what shares are counted of. */
  activeTeachers: number;
  generatedAt: string;
  events: { name: string; events: number; teachers: number }[];
  /** The pages that most teachers have seen. */
  routes: { route: string; teachers: number; views: number }[];
}

export interface UsageEventDetail {
  windowDays: number;
  totals: { events: number; teachers: number; guestEvents: number };
  calendarTimeZone: string | null;
  /** Calendar days with today, so not the same time as the totals. */
  daily: { date: string; events: number; teachers: number }[];
  routes: { route: string; events: number; teachers: number }[];
  generatedAt: string;
}

/** Since when failures are collected: for a part of the window, for all of it, or never. */
export type FailureCoverage = 'PARTIAL' | 'COLLECTING' | 'NONE';

/** `failures` is null where nobody collects them. */
export interface FeatureFigures {
  successes: number;
  failures: number | null;
  reachedTeachers: number;
  /** With two successes or more. */
  repeatUsers: number;
}

interface Covered {
  failureCoverage: FailureCoverage;
  coverageSince: string | null;
}

export interface FeatureAnalysisReport {
  activeTeachers: number;
  windowDays: number;
  generatedAt: string;
  failureCollectionStartedAt: string | null;
  features: (FeatureFigures & Covered & { key: string; label: string })[];
  pages: { key: string; label: string; teachers: number; views: number }[];
}

export interface FeatureAnalysisDetail extends Covered {
  feature: { label: string };
  totals: FeatureFigures;
  daily: ({ date: string } & Omit<FeatureFigures, 'repeatUsers'>)[];
  users: {
    total: number;
    items: {
      userId: number;
      displayName: string;
      successes: number;
      failures: number | null;
      lastSeenAt: string | null;
    }[];
  };
}
