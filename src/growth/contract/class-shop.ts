import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { expectedVersion, reason } from './growth-rules.ts';

/** The highest price, and the largest stock. */
export const MOST_IN_SHOP = 1_000_000;
const MOST_ITEMS = 200;

const classId = z.uuid();
const name = trimmedText(60);
const description = z.nullable(z.string().check(z.maxLength(500)));
const beanCost = z.int().check(z.minimum(1), z.maximum(MOST_IN_SHOP));
const stock = z.int().check(z.minimum(0), z.maximum(MOST_IN_SHOP));

/** An ordinary reward, or a card with which a student renames or changes the pet. */
const classRewardKinds = ['GENERIC', 'PET_RENAME', 'PET_SPECIES_CHANGE'] as const;

export const newClassReward = z.object({
  classId,
  name,
  description,
  beanCost,
  stock,
  reason,
  kind: z._default(z.enum(classRewardKinds), 'GENERIC'),
});

export const newRedemption = z.object({ classId, studentId: z.uuid(), rewardId: z.uuid() });
export const redemptionCancelling = z.object({ expectedVersion, reason });

export const rewardSchemeDraft = z.object({
  classId,
  name,
  items: z
    .array(z.object({ name, description, beanCost, defaultStock: stock }))
    .check(z.minLength(1), z.maxLength(MOST_ITEMS)),
  reason,
});
export const rewardSchemeUse = z.object({ classId, expectedVersion, reason });

export type ClassRewardKind = (typeof classRewardKinds)[number];
export type NewClassReward = z.input<typeof newClassReward>;
export type NewClassRewardBody = z.output<typeof newClassReward>;
export type RewardSchemeDraft = z.input<typeof rewardSchemeDraft>;
export type RewardSchemeBody = z.output<typeof rewardSchemeDraft>;
