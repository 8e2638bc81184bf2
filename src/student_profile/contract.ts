/*
 * Describes the combined profile of one student as it is read, and the request bodies that change
 * parts of it. The read side is plain interfaces, which exist for the compiler only; each area is
 * wrapped in a SourceSection with a state of its own. The write side is zod schemas, which can
 * check a body at run time, and the request types are inferred from them so that the two can't
 * drift apart. All four schemas ask for a reason.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { GrowthDimensionKey } from '#growth/model/growth-dimensions.ts';
import type { SectionState } from '#roster/contract/roster-overview.ts';
import type { termOfComments } from './contract/term-comments.ts';

/** One student from all sides, as every area of the workbench knows the child. */

/** What one area answers, on its own: another that fails or refuses leaves it as it is. */
export interface SourceSection<Data> {
  state: SectionState;
  /**
   * May be null, so state has to be looked at first; readyData hands it out only for READY.
   */
  data: Data | null;
}

export interface StudentProfile360 {
  studentId: string;
  /** The class that keeps the student's file. */
  classGroupId: string | null;
  /**
   * Plain strings, not ProfileAction, so the compiler won't notice a misspelt action in a
   * comparison.
   */
  allowedActions: string[];
  attendance: SourceSection<AttendanceSummary>;
  grades: SourceSection<{ recent: RecentScore[] }>;
  growth: SourceSection<GrowthSummary>;
  observations: SourceSection<{ total: number; items: Observation[] }>;
  termComment: SourceSection<TermCommentSummary>;
  guardianBinding: SourceSection<{ activeCount: number }>;
  attention: SourceSection<{ total: number; items: AttentionItem[] }> & {
    /** Who asks may not see it: some may be missing. */
    isHomeworkHidden?: boolean;
  };
  timeline: SourceSection<{ total: number; items: TimelineItem[] }>;
  keywords: SourceSection<{ maxItems: number; items: StudentKeyword[] }>;
  honors: SourceSection<{ total: number; items: StudentHonor[] }>;
}

export type ProfileAction =
  | 'PROFILE_360_VIEW'
  | 'PROFILE_360_VIEW_OBSERVATIONS'
  | 'PROFILE_360_VIEW_TERM_COMMENT'
  | 'PROFILE_360_VIEW_GUARDIAN_BINDING'
  | 'PROFILE_360_MANAGE_GROWTH_TARGETS'
  | 'PROFILE_360_MANAGE_HONORS';

interface AttendanceSummary {
  /**
   * The length of the period that counts covers; the material for a comment quotes it, as 近 30 天.
   */
  windowDays: number;
  /** By the code of a mark, as PRESENT. */
  counts: Record<string, number>;
  leavePlans: { id: string; startDate: string; endDate: string; status: string }[];
}

export interface RecentScore {
  examId: string;
  examTitle: string;
  subjectName: string | null;
  occurredOn: string;
  /** In words, as 缺考. */
  scoreStatus: string;
  /**
   * null is quoted as — in the material for a comment, while 0 is a score and is quoted as 0.
   */
  rawScore: number | null;
  fullScore: number | null;
}

export interface GrowthSummary {
  growthValueBalance: number;
  beanBalance: number;
  recentTransactions: GrowthTransaction[];
  dimensions: GrowthDimensionScore[];
  /** Oldest first. */
  monthlyTrend: GrowthMonth[];
}

export interface GrowthTransaction {
  evaluationId: string | null;
  occurredAt: string;
  growthValueDelta: number;
  beanDelta: number;
  ruleName: string | null;
  dimensionKey: GrowthDimensionKey | null;
  dimensionLabel: string | null;
  evaluatorName: string | null;
  reversed: boolean;
  reason: string | null;
}

export interface GrowthDimensionScore {
  dimensionKey: GrowthDimensionKey;
  label: string;
  rawValue: number;
  targetValue: number;
  /** null while the standard target holds. */
  targetVersion: number | null;
  normalizedScore: number;
  targetSource: 'CLASS' | 'DEFAULT';
}

export interface GrowthMonth {
  /** 2026-11 */
  month: string;
  growthValueDelta: number;
  beanDelta: number;
  dimensions: { dimensionKey: GrowthDimensionKey; value: number }[];
}

export interface Observation {
  id: string;
  dimensionKey: string;
  label: string;
  /**
   * Of no fixed shape. materialValueText puts text, numbers, booleans and lists into words and
   * gives null for the rest.
   */
  value: unknown;
  /** PRIVATE or ORGANIZATION */
  sensitivity: string;
  observedAt: string;
}

interface TermCommentSummary {
  academicYear: string;
  termName: string;
  /** DRAFT or PUBLISHED */
  status: string;
  updatedAt: string | null;
}

export interface AttentionItem {
  id: string;
  kind: string;
  source: string;
  title: string;
  reason: string;
  occurredAt: string | null;
  sourceId: string | null;
  /** A path of the workbench. */
  deepLink: string;
}

export interface TimelineItem {
  id: string;
  source: string;
  sourceId: string;
  title: string;
  summary: string;
  occurredAt: string | null;
  deepLink: string;
}

interface StudentKeyword {
  id: string;
  keyword: string;
  version: number;
  createdAt: string;
  updatedAt: string;
}

export interface StudentHonor {
  id: string;
  title: string;
  /** A key of HONOR_LEVELS. */
  level: string;
  awardedOn: string;
  issuer: string | null;
  description: string | null;
  version: number;
  createdAt: string;
  updatedAt: string;
}

// What is asked and written

export const STUDENT_PROFILE = '/api/kelvo/v1/student-profile';

/**
 * The id is encoded as one segment of the path and URLSearchParams encodes the term, so neither a
 * slash in the id nor an & in the term name changes the shape of the address.
 */
export const panoramaPath = (studentId: string, { academicYear, termName }: TermSelection): string =>
  `${STUDENT_PROFILE}/students/${encodeURIComponent(studentId)}?${new URLSearchParams({ academicYear, termName })}`;

const reason = trimmedText(500, 2);
/**
 * Whole numbers from 1: 0 and 1.5 are refused. Where there is no version yet, growthTarget takes
 * null, not 0.
 */
const expectedVersion = z.int().check(z.minimum(1));

export const MOST_KEYWORDS = 8;
const LONGEST_KEYWORD = 30;
export const LONGEST_HONOR_TITLE = 100;
export const LONGEST_HONOR_ISSUER = 100;
export const LONGEST_HONOR_DESCRIPTION = 500;
export const LARGEST_GROWTH_TARGET = 1_000_000;

/**
 * HonorLevel and the check in newHonor are both derived from these keys, so a level added here is
 * typed and accepted at once.
 */
export const HONOR_LEVELS = {
  CLASS: '班级',
  SCHOOL: '校级',
  DISTRICT: '区级',
  CITY: '市级',
  PROVINCE: '省级',
  NATIONAL: '国家级',
  OTHER: '其他',
} as const;
export type HonorLevel = keyof typeof HONOR_LEVELS;

export const newKeyword = z.object({ keyword: trimmedText(LONGEST_KEYWORD), reason });
export const recordRemoval = z.object({ expectedVersion, reason });
/**
 * z.enum wants a tuple with at least one member, but Object.keys is typed as string[]; the cast
 * bridges this and holds while HONOR_LEVELS has a key. issuer and description may be null, but
 * leaving them out fails.
 */
export const newHonor = z.object({
  title: trimmedText(LONGEST_HONOR_TITLE),
  level: z.enum(Object.keys(HONOR_LEVELS) as [HonorLevel, ...HonorLevel[]]),
  awardedOn: z.iso.date(),
  issuer: z.nullable(trimmedText(LONGEST_HONOR_ISSUER)),
  description: z.nullable(trimmedText(LONGEST_HONOR_DESCRIPTION)),
  reason,
});
/**
 * The dimensions are written out because GrowthDimensionKey is imported as a type and can't be
 * listed at run time; one added there has to be added here too. The smallest target is 1, so 0
 * can't be used to clear one.
 */
export const growthTarget = z.object({
  dimensionKey: z.enum(['MORAL', 'INTELLECTUAL', 'PHYSICAL', 'AESTHETIC', 'LABOR']),
  targetValue: z.int().check(z.minimum(1), z.maximum(LARGEST_GROWTH_TARGET)),
  /** null while the standard target holds. */
  expectedVersion: z.nullable(expectedVersion),
  reason,
});

/**
 * Inferred through a type-only import, so nothing of term-comments.ts is loaded for it at run
 * time.
 */
export type TermSelection = z.infer<typeof termOfComments>;
export type NewKeyword = z.infer<typeof newKeyword>;
export type RecordRemoval = z.infer<typeof recordRemoval>;
export type NewHonor = z.infer<typeof newHonor>;
export type GrowthTarget = z.infer<typeof growthTarget>;
