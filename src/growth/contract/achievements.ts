import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

// Badges and exam honours as they travel. The gallery shows a book whole or not at all: the first field that is wrong, in
// the order in which they stand here, is named.

const badgeScopes = ['CLASS', 'PERSONAL'] as const;
const badgeStatuses = ['EARNED', 'IN_PROGRESS', 'UNAVAILABLE', 'SEALED'] as const;
/** The least first. */
export const badgeTiers = ['BRONZE', 'SILVER', 'GOLD', 'PLATINUM', 'EPIC', 'LEGENDARY'] as const;

export type BadgeScope = (typeof badgeScopes)[number];
export type BadgeStatus = (typeof badgeStatuses)[number];
export type BadgeTier = (typeof badgeTiers)[number];

const text = z.string();
const textOrNull = z.nullable(text);
const amount = z.number().check(z.minimum(0));
const missingIsNull = <Field extends z.ZodMiniType>(field: Field) => z._default(z.nullable(field), null as never);

/** One of these texts; what is no text at all is missing, as any other field. */
const oneOf = <const Values extends readonly string[]>(values: Values, complaint?: string) =>
  z.enum(values, { error: ({ input }) => (typeof input === 'string' ? complaint : undefined) });

const badge = z.object(
  {
    status: oneOf(badgeStatuses),
    /** The number of its picture among those of the scope. */
    iconIndex: z.nullable(z.int().check(z.minimum(0))),
    id: text,
    /** What it is earned by; badges of `attendance` tell the present streak. */
    family: text,
    familyLabel: text,
    /** A `BadgeTier` as a rule. */
    tier: text,
    name: textOrNull,
    description: text,
    condition: text,
    progress: z.nullable(amount),
    /** How many days in a row it is now; null: that can't be told yet. */
    currentProgress: z.optional(z.nullable(amount)),
    target: amount,
    unit: text,
    earnedAt: textOrNull,
    earnedCount: amount,
    unavailableReason: textOrNull,
  },
  '勋章数据格式无效',
);

export const achievementBook = z.object(
  {
    scope: oneOf(badgeScopes),
    badges: z.array(badge, '勋章数据缺少 badges'),
    /** The class or student whose book it is. */
    subjectId: text,
    subjectName: text,
    asOf: text,
  },
  '勋章服务返回格式无效',
);

const eligibleExam = z.object(
  {
    id: text,
    title: text,
    occurredOn: textOrNull,
    fullScore: amount,
    subjectId: text,
    subjectName: text,
    termId: text,
    termName: text,
    cohortSize: amount,
  },
  '考试荣誉配置中的考试数据无效',
);

const priorAssessment = z.object(
  {
    status: oneOf(['FINALIZED', 'INVALIDATED', 'SUPERSEDED'], '考试荣誉配置中的结算状态无效'),
    id: text,
    title: text,
    finalizedAt: textOrNull,
    cohortSize: amount,
    comparisonAssessmentId: textOrNull,
    isCurrent: z.boolean(),
  },
  '考试荣誉配置中的既有结算数据无效',
);

const INCOMPLETE = '考试荣誉配置缺少必要数据';
export const examHonourSetup = z.object(
  {
    state: oneOf(['READY', 'GRADE_CONFIGURATION_REQUIRED', 'COHORT_UNAVAILABLE'], '考试荣誉配置状态无效'),
    eligibleExams: z.array(eligibleExam, INCOMPLETE),
    priorAssessments: z.array(priorAssessment, INCOMPLETE),
    unavailableReason: missingIsNull(text),
    classId: text,
    className: text,
    canManage: z.boolean(),
    academicYear: missingIsNull(text),
    gradeLevel: missingIsNull(text),
    /** All students of the grade, in whatever class. */
    cohortSize: missingIsNull(amount),
  },
  '考试荣誉配置服务返回格式无效',
);

export const examHonourDraft = z.object(
  {
    status: z.literal('DRAFT', '考试荣誉草稿状态无效'),
    id: text,
    cohortSize: amount,
    comparisonAssessmentId: textOrNull,
  },
  '考试荣誉草稿返回格式无效',
);

export const finalizedExamHonour = z.object(
  { status: z.literal('FINALIZED', '考试荣誉结算状态无效'), id: text, cohortSize: amount, finalizedAt: text },
  '考试荣誉结算返回格式无效',
);

export const achievementSync = z.object({ classId: z.uuid(), studentId: z.optional(z.uuid()) });

export const LONGEST_HONOUR_TITLE = 120;
const MOST_EXAMS = 30;
/** A share of the full score. */
const rate = z.number().check(z.gt(0), z.maximum(1));

export const newExamHonour = z
  .object({
    classId: z.uuid(),
    title: trimmedText(LONGEST_HONOUR_TITLE),
    examIds: z.array(z.uuid()).check(z.minLength(1), z.maxLength(MOST_EXAMS)),
    passingRate: rate,
    excellentRate: rate,
    comparisonAssessmentId: z.nullable(z.uuid()),
    supersedesAssessmentId: z.nullable(z.uuid()),
  })
  .check(z.refine(({ passingRate, excellentRate }) => passingRate <= excellentRate));

export type AchievementBook = z.infer<typeof achievementBook>;
export type BadgeRecord = z.infer<typeof badge>;
export type ExamHonourSetup = z.infer<typeof examHonourSetup>;
export type EligibleExam = z.infer<typeof eligibleExam>;
export type ExamHonourAssessment = z.infer<typeof priorAssessment>;
export type ExamHonourDraft = z.infer<typeof examHonourDraft>;
export type FinalizedExamHonour = z.infer<typeof finalizedExamHonour>;
export type ExamHonourDraftRequest = z.infer<typeof newExamHonour>;
