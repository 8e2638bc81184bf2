/*
 * Shapes and choices for the funnel reports. Filters choose who enters a funnel and how long they
 * have to complete it; a report then holds several funnels, each with its cohort, its steps and
 * optional branches. A stage's users are listed page by page, either those who reached it or those
 * who dropped out.
 */
import { PLANS, REGISTRATION_METHODS } from '../../contract/people.ts';
import type { Coverage } from './coverage.ts';

export const FUNNEL_WINDOWS = [7, 14, 30] as const;
export const USUAL_FUNNEL_WINDOW = 30;

/** Of the three choices, `ALL` restricts nothing. */
export const FUNNEL_CHOICES = {
  registrationMethod: { ALL: '全部', ...REGISTRATION_METHODS, SSO: '学校 SSO' },
  plan: { ALL: '全部', ...PLANS },
  workspaceKind: { ALL: '全部', PERSONAL: '个人', ORGANIZATION: '组织' },
} as const;
/**
 * Follows the keys of the choices, so adding a fourth choice extends this type too.
 */
export type FunnelChoice = keyof typeof FUNNEL_CHOICES;

/**
 * The two day counts are separate: one is for entering, the other for completing. The three
 * choices are plain strings here, so the compiler does not hold them to the keys above.
 */
export interface FunnelFilters {
  entryDays: number;
  completionDays: number;
  registrationMethod: string;
  plan: string;
  workspaceKind: string;
}

export type FunnelTopic = 'activation' | 'adoption' | 'retention' | 'commercial';

export interface FunnelStep {
  key: string;
  label: string;
  /** What tells that somebody was there: a record, a reported success, or only a page that was seen. */
  evidence: 'FACT' | 'EVENT' | 'PAGE';
  users: number;
  /**
   * Suppose 200 entered, 100 reached the step before and 50 this one: the share is a quarter of
   * entry but half of the previous step. Both can be null, which is not a rate of 0.
   */
  rateOfEntry: number | null;
  rateOfPrevious: number | null;
}

interface FunnelBranch {
  key: string;
  title: string;
  /**
   * May be absent altogether. Branch steps relate to entry only and carry no evidence.
   */
  steps?: { key: string; label: string; users: number; rateOfEntry: number | null }[];
}

export interface Funnel {
  key: string;
  title: string;
  category: FunnelTopic;
  definitionVersion: string;
  cohort: {
    entryDefinition: string;
    /** Who entered and has had the whole window to complete it. */
    matureUsers: number;
    /**
     * Counted apart from `matureUsers`: their time to complete is still running.
     */
    observingUsers: number;
    entryStartsAt: string;
    entryEndsAt: string;
    observingEndsAt: string;
  };
  collection: { state: Coverage; startsAt: string | null };
  steps: FunnelStep[];
  /**
   * Even when present, each part may be missing, so check the step keys before looking them up in
   * `steps`.
   */
  largestDropoff: { fromStepKey?: string; toStepKey?: string; users?: number; rate?: number | null } | null;
  branches: FunnelBranch[] | null;
}

export interface FunnelReport {
  generatedAt: string;
  funnels: Funnel[];
}

export const FUNNEL_OUTCOMES = ['reached', 'dropped'] as const;
export type FunnelOutcome = (typeof FUNNEL_OUTCOMES)[number];

export interface FunnelStageUserPage {
  totalUsers: number;
  offset: number;
  limit: number;
  hasMore: boolean;
  users: {
    userId: number;
    displayName: string;
    publicCode: string;
    registrationMethod: string;
    entryAt: string | null;
    previousAt: string | null;
    stageAt: string | null;
    lastActiveAt: string | null;
  }[];
}
