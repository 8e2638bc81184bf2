import * as z from 'zod/mini';
import { expectedVersion, reason } from './growth-rules.ts';

const MOST_STUDENTS = 500;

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

export const growthBalancePeriods = ['TODAY', 'THIS_WEEK', 'LAST_WEEK', 'THIS_MONTH'] as const;

export type GrowthEvaluationBatch = z.input<typeof growthEvaluationBatch>;
