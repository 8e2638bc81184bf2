import * as z from 'zod/mini';
import { behaviorCountMap } from '../model/behavior-counts.ts';

/** Everything that a class keeps of its behavior statistics: one document, saved whole. */

const text = z.string().check(z.maxLength(500));
const day = z.iso.date();
const moment = z.iso.datetime({ offset: true });
const count = z.int().check(z.minimum(0), z.maximum(1_000_000));

const behaviorDefinition = z.object({ id: text, name: text, aliases: z.optional(z.array(text)) });

const behaviorEvent = z.object({
  id: text,
  studentId: text,
  behaviorId: text,
  /** The day on which it happened, or on which an exclusion is booked. */
  date: day,
  amount: count,
  source: z.literal('manual'),
  note: z.optional(text),
  /** excluded: takes counts out of the statistics; missing on a registration. */
  kind: z.optional(z.literal('excluded')),
  reversesEventId: z.optional(text),
  reason: z.optional(text),
  createdAt: moment,
});

const thresholdTier = z.object({ id: text, count, measure: text });

const thresholdRule = z.object({
  behaviorId: text,
  period: z.enum(['MONTH', 'WEEK', 'TERM']),
  /** From this count on the student's row carries a warning. Follow-ups begin with the tiers in `thresholds`. */
  warningAt: count,
  active: z.boolean(),
  thresholds: z.array(thresholdTier),
  effectiveFromDate: z.optional(day),
});

const followUp = z.object({
  id: text,
  studentId: text,
  behaviorId: text,
  periodKey: text,
  thresholdId: text,
  /** The count at which the tier begins; the student may have more by now. */
  count,
  status: z.enum(['pending', 'confirmed', 'observing', 'review', 'completed']),
  measure: text,
  ownerId: z.optional(text),
  ownerName: text,
  createdAt: moment,
  updatedAt: moment,
  reviewDate: z.optional(day),
  note: z.optional(text),
});

const behaviorStatsState = z.object({
  records: behaviorCountMap,
  /** Counts taken out of the statistics; the records stay. */
  revoked: behaviorCountMap,
  custom: z.array(behaviorDefinition),
  events: z.array(behaviorEvent),
  rules: z.array(thresholdRule),
  followups: z.array(followUp),
});

/** `expectedVersion` 0: the class has never saved any. */
export const behaviorStatsSave = z.object({ state: behaviorStatsState, expectedVersion: count });

export type BehaviorDefinition = z.output<typeof behaviorDefinition>;
export type BehaviorEvent = z.output<typeof behaviorEvent>;
export type ThresholdTier = z.output<typeof thresholdTier>;
export type ThresholdRule = z.output<typeof thresholdRule>;
export type FollowUp = z.output<typeof followUp>;
export type BehaviorStatsState = z.output<typeof behaviorStatsState>;

/** What a class begins with. */
export const noBehaviorStats: BehaviorStatsState = {
  records: {},
  revoked: {},
  custom: [],
  events: [],
  rules: [],
  followups: [],
};

export interface BehaviorStatsResult {
  state: BehaviorStatsState;
  version: number;
}
