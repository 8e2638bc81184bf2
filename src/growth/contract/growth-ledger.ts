import * as z from 'zod/mini';
import { numberOr, textOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { expectedVersion, reason, toneOrPraise } from './growth-rules.ts';

const MOST_STUDENTS = 500;

/** An entry never changes. */
export const ENTRY_VERSION = 1;

/** For so long an evaluation may wait in a browser; then its key is forgotten. */
export const OLDEST_EVALUATION_DAYS = 30;

const targetMode = z.enum(['INDIVIDUAL', 'GROUP']);

export const growthEvaluationBatch = z.object({
  classId: z.uuid(),
  growthRuleId: z.uuid(),
  studentIds: z.array(z.uuid()).check(z.minLength(1), z.maxLength(MOST_STUDENTS)),
  targetMode,
  targetReference: z.optional(z.nullable(z.string().check(z.maxLength(200)))),
  reason: z.optional(z.nullable(z.string().check(z.maxLength(500)))),
  /** When it happened, if it could only be sent on a later day. */
  occurredAt: z.optional(z.iso.datetime({ offset: true })),
});

export const growthReversal = z.object({ expectedVersion, reason });

/** Weeks begin on Monday. */
export const growthBalancePeriods = ['TODAY', 'THIS_WEEK', 'LAST_WEEK', 'THIS_MONTH'] as const;
export type GrowthBalancePeriod = (typeof growthBalancePeriods)[number];

export const evaluationTotals = z.catch(
  rowOf({ count: numberOr(0), growthValueDelta: numberOr(0), beanDelta: numberOr(0) }),
  { count: 0, growthValueDelta: 0, beanDelta: 0 },
);

/** The entries of a student's ledger. They never change: a reversal is a further entry that names the reversed one. */
export const growthTransactions = listOf(
  rowOf({
    evaluationId: z.string(),
    batchId: textOrEmpty,
    ruleId: textOrNull,
    ruleName: textOr('已停用规则'),
    type: textOr('EVALUATION'),
    targetMode: z.catch(targetMode, 'INDIVIDUAL'),
    growthValueDelta: numberOr(0),
    beanDelta: numberOr(0),
    reason: textOrEmpty,
    occurredAt: textOrEmpty,
    reversalOfId: textOrNull,
    version: numberOr(1),
  }),
);

export const growthBalances = listOf(
  rowOf({
    studentId: z.string(),
    studentNo: textOrEmpty,
    fullName: z.string(),
    /** For the face that is drawn. */
    gender: textOrNull,
    growthValueBalance: numberOr(0),
    /** In 星粒. */
    beanBalance: numberOr(0),
    lastOccurredAt: textOrNull,
  }),
);

/** How often each rule was used, for one student and for the whole class. */
export const growthEvaluationSummary = listOf(
  rowOf({
    ruleId: z.string(),
    ruleName: z.string(),
    category: textOr('德'),
    tone: toneOrPraise,
    summaryTerm: textOrNull,
    icon: textOrNull,
    growthValueDelta: numberOr(0),
    beanDelta: numberOr(0),
    studentCount: numberOr(0),
    classCount: numberOr(0),
  }),
);

export type GrowthTransaction = z.output<typeof growthTransactions>[number];
export type GrowthBalance = z.output<typeof growthBalances>[number];
export type GrowthEvaluationBatch = z.input<typeof growthEvaluationBatch>;
export type GrowthEvaluationBatchBody = z.output<typeof growthEvaluationBatch>;
