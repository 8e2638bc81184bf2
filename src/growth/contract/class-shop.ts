/*
 * Checks what is sent to a class's reward shop and reads what comes back from it. The request
 * schemas share the field rules declared first, so a reward entered singly and one inside a scheme
 * obey the same limits. The answer schemas fill gaps with fallback values instead, and say nothing
 * of those limits. The types at the end are taken from the schemas, so a changed field reaches
 * both at once.
 */
import * as z from 'zod/mini';
import { numberOr, textOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { expectedVersion, reason } from './growth-rules.ts';

/** The highest price, and the largest stock. */
export const MOST_IN_SHOP = 1_000_000;
const MOST_ITEMS = 200;

const classId = z.uuid();
const name = trimmedText(60);
/**
 * The key has to be present: null stands for no description, while leaving it out is refused.
 */
const description = z.nullable(z.string().check(z.maxLength(500)));
/**
 * A reward costs at least 1, so nothing is free; its stock, in contrast, may start at 0.
 */
const beanCost = z.int().check(z.minimum(1), z.maximum(MOST_IN_SHOP));
const stock = z.int().check(z.minimum(0), z.maximum(MOST_IN_SHOP));

/** An ordinary reward, or a card with which a student renames or changes the pet. */
const classRewardKinds = ['GENERIC', 'PET_RENAME', 'PET_SPECIES_CHANGE'] as const;

/**
 * A kind that is left out becomes GENERIC, but null or an unlisted kind is refused.
 */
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

/**
 * A scheme holds 1 to 200 items. Each has the stock rule under the name defaultStock, and neither
 * kind nor reason: the one reason belongs to the whole draft.
 */
export const rewardSchemeDraft = z.object({
  classId,
  name,
  items: z
    .array(z.object({ name, description, beanCost, defaultStock: stock }))
    .check(z.minLength(1), z.maxLength(MOST_ITEMS)),
  reason,
});
/**
 * The version is a whole number from 1, named by the sender along with the class that the scheme
 * is used for.
 */
export const rewardSchemeUse = z.object({ classId, expectedVersion, reason });

/** What students buy with their 星粒. */
export const classRewards = listOf(
  rowOf({
    id: z.string(),
    name: z.string(),
    description: textOrNull,
    beanCost: numberOr(0),
    stock: numberOr(0),
    status: textOr('ACTIVE'),
    kind: textOr('GENERIC'),
    version: numberOr(1),
  }),
);

export const redemptions = listOf(
  rowOf({
    id: z.string(),
    studentId: z.string(),
    studentNo: textOrEmpty,
    fullName: textOrEmpty,
    rewardId: z.string(),
    rewardName: textOrEmpty,
    beanCost: numberOr(0),
    /** COMPLETED or CANCELLED. */
    status: textOr('COMPLETED'),
    version: numberOr(1),
    redeemedAt: textOrEmpty,
    cancelledAt: textOrNull,
  }),
);

/** Rewards saved together, to be put into the shop of any class. */
export const rewardSchemes = listOf(
  rowOf({
    id: z.string(),
    name: z.string(),
    scope: textOr('PERSONAL'),
    version: numberOr(1),
    items: listOf(
      rowOf({
        id: z.string(),
        name: z.string(),
        description: textOrNull,
        beanCost: numberOr(0),
        defaultStock: numberOr(0),
        position: numberOr(0),
      }),
    ),
  }),
);

export type ClassReward = z.output<typeof classRewards>[number];
export type Redemption = z.output<typeof redemptions>[number];
export type RewardScheme = z.output<typeof rewardSchemes>[number];
export type ClassRewardKind = (typeof classRewardKinds)[number];
/**
 * The form before parsing, in which kind may be missing; in the body type below it is present,
 * because parsing has filled it in.
 */
export type NewClassReward = z.input<typeof newClassReward>;
export type NewClassRewardBody = z.output<typeof newClassReward>;
export type RewardSchemeDraft = z.input<typeof rewardSchemeDraft>;
export type RewardSchemeBody = z.output<typeof rewardSchemeDraft>;
