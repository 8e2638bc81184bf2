import * as z from 'zod/mini';
import { expectedVersion, reason } from './growth-rules.ts';

const MOST_STUDENTS = 500;

/** An entry never changes. */
export const ENTRY_VERSION = 1;

/** For so long an evaluation may wait in a browser; then its key is forgotten. */
export const OLDEST_EVALUATION_DAYS = 30;

export const growthEvaluationBatch = z.object({
  classId: z.uuid(),
  growthRuleId: z.uuid(),
  studentIds: z.array(z.uuid()).check(z.minLength(1), z.maxLength(MOST_STUDENTS)),
  targetMode: z.enum(['INDIVIDUAL', 'GROUP']),
  targetReference: z.optional(z.nullable(z.string().check(z.maxLength(200)))),
  reason: z.optional(z.nullable(z.string().check(z.maxLength(500)))),
  /** When it happened, if it could only be sent on a later day. */
  occurredAt: z.optional(z.iso.datetime({ offset: true })),
});

export const growthReversal = z.object({ expectedVersion, reason });

/** Weeks begin on Monday. */
export const growthBalancePeriods = ['TODAY', 'THIS_WEEK', 'LAST_WEEK', 'THIS_MONTH'] as const;
export type GrowthBalancePeriod = (typeof growthBalancePeriods)[number];

export type GrowthEvaluationBatch = z.input<typeof growthEvaluationBatch>;
export type GrowthEvaluationBatchBody = z.output<typeof growthEvaluationBatch>;
