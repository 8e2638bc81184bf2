import * as z from 'zod/mini';

/** The class as an operations cockpit: one row a student, class figures, and what is to be done today. */

export const LONGEST_SEARCH = 100;
const LARGEST_PAGE = 100;

const choice = <const Values extends readonly [string, ...string[]]>(values: Values) =>
  z.catch(z.enum(values), values[0]);
const wholeNumber = (largest: number, standard: number) =>
  z.catch(z.pipe(z.pipe(z.string(), z.transform(Number)), z.int().check(z.minimum(1), z.maximum(largest))), standard);

/** As it stands in an address. What is missing or unknown reads as the default, the first of each list. */
export const cockpitQuery = z.object({
  view: choice(['ALL', 'ATTENTION', 'ARCHIVED']),
  q: z.catch(
    z.pipe(
      z.string(),
      z.transform((text) => text.slice(0, LONGEST_SEARCH)),
    ),
    '',
  ),
  attendance: choice(['ALL', 'EXCEPTION']),
  homework: z.pipe(
    z.transform((value) => (value === 'ACTIONABLE' ? 'BELOW_60' : value)), // a former name
    choice(['ALL', 'BELOW_60', 'BETWEEN_60_99', 'COMPLETE']),
  ),
  sort: choice(['STUDENT_NO', 'NAME', 'RECENT_UPDATED']),
  order: choice(['ASC', 'DESC']),
  page: wholeNumber(Number.MAX_SAFE_INTEGER, 1),
  pageSize: wholeNumber(LARGEST_PAGE, LARGEST_PAGE),
});
export type CockpitQuery = z.infer<typeof cockpitQuery>;

/** The state of one part of an answer; its figures hold only when READY. */
export type SectionState = 'READY' | 'EMPTY' | 'FORBIDDEN' | 'UNAVAILABLE' | 'CONFLICT';

export type AttendanceDayStatus = 'PRESENT' | 'LATE' | 'ABSENT' | 'LEAVE' | 'NO_RECORD';

export const COCKPIT_ACTIONS = [
  'CLASS_COCKPIT_VIEW',
  'CLASS_COCKPIT_VIEW_ATTENDANCE',
  'CLASS_COCKPIT_VIEW_HOMEWORK',
  'CLASS_COCKPIT_VIEW_GROWTH',
  'CLASS_COCKPIT_VIEW_FOLLOWUPS',
  'CLASS_COCKPIT_VIEW_GUARDIAN',
] as const;
type CockpitAction = (typeof COCKPIT_ACTIONS)[number];

export interface CockpitMetric {
  state: SectionState;
  value: number | null;
  total: number | null;
}

export interface CockpitTodo {
  id: string;
  kind: string;
  title: string;
  count: number;
  /** A path of the workbench with its query. */
  deepLink: string;
}

export interface CockpitStudentRow {
  studentId: string;
  studentNo: string;
  fullName: string;
  gender: string | null;
  status: 'ACTIVE' | 'PROVISIONAL' | 'ARCHIVED';
  enrollmentStatus: 'ATTENDING' | 'LONG_LEAVE' | 'SUSPENDED' | null;
  residencyType: 'DAY' | 'BOARDING' | 'HALF_DAY' | null;
  classPositions: string[];
  /** Those of the club classes, then the student's own. */
  clubTags: string[];
  clubMembershipTags: string[];
  /** Sent back with a change of class positions. */
  membershipVersion: number;
  attendanceState: SectionState;
  attendanceDays: { date: string; status: AttendanceDayStatus }[];
  homeworkState: SectionState;
  /** 0 to 100. */
  homeworkCompletionRate: number | null;
  pendingSubmitCount: number;
  revisionRequiredCount: number;
  awaitingReviewCount: number;
  growthState: SectionState;
  beanBalance: number | null;
  followupState: SectionState;
  openFollowupCount: number;
  guardianState: SectionState;
  activeGuardianCount: number;
  recentUpdatedAt: string | null;
  recentUpdatedSource: string | null;
  /** Why the student needs attention, as HOMEWORK_ACTIONABLE or GUARDIAN_UNBOUND. */
  attentionKinds: string[];
}

export interface RosterOverview {
  classGroupId: string;
  className: string;
  classCode: string | null;
  generatedAt: string;
  allowedActions: readonly CockpitAction[];
  summary: Record<'attendance' | 'homework' | 'followups' | 'guardianBinding', CockpitMetric>;
  todos: { state: SectionState; items: CockpitTodo[] };
  /** The days of the attendance strips, oldest first, today last. */
  teachingDays: string[];
  students: CockpitStudentRow[];
  pagination: { page: number; pageSize: number; total: number; totalPages: number };
}
