/*
 * Declares the PostgreSQL tables for growth rules and their ledger, the class shop, pets, quiet
 * times, badges and exam honours. In the shop, ids form a chain from reward to redemption to pet
 * card to pet request. The declarations contain no foreign keys, so the code that writes has to
 * keep such ids matching. The `enum` lists narrow the TypeScript types but add no check in the
 * database.
 */
import { doublePrecision, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import { badgeTiers } from '../contract/achievements.ts';
import type { Honours } from '../model/exam-honours.ts';
import type { Cohort, FrozenExam } from '../model/exam-results.ts';

/**
 * A rule carries two separate amounts, one for growth value and one for beans: a rule with 2 and 3
 * adds 2 to the first balance and 3 to the second. `summaryTerm` and `icon` may be null.
 */
export const growthRules = pgTable('growth_rules', {
  id: id(),
  classId: uuid('class_id').notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  growthValueDelta: integer('growth_value_delta').notNull(),
  beanDelta: integer('bean_delta').notNull(),
  dimensionKey: text('dimension_key').notNull(),
  category: text('category').notNull(),
  tone: text('tone', { enum: ['PRAISE', 'IMPROVE'] })
    .notNull()
    .default('PRAISE'),
  summaryTerm: text('summary_term'),
  icon: text('icon'),
  status: text('status', { enum: ['ACTIVE', 'RETIRED'] })
    .notNull()
    .default('ACTIVE'),
  revision: integer('revision').notNull().default(1),
  version: version(),
  createdAt: now('created_at'),
});

/** Only ever added to. Each entry keeps what its rule was called, so that a renamed rule changes no history. */
export const growthLedger = pgTable('growth_ledger', {
  id: id(),
  batchId: uuid('batch_id').notNull(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  /** null: booked by another area, without a rule. */
  ruleId: uuid('rule_id'),
  ruleName: text('rule_name').notNull(),
  dimensionKey: text('dimension_key'),
  type: text('type', { enum: ['EVALUATION', 'REVERSAL'] })
    .notNull()
    .default('EVALUATION'),
  targetMode: text('target_mode', { enum: ['INDIVIDUAL', 'GROUP'] })
    .notNull()
    .default('INDIVIDUAL'),
  targetReference: text('target_reference'),
  growthValueDelta: integer('growth_value_delta').notNull(),
  beanDelta: integer('bean_delta').notNull(),
  reason: text('reason'),
  reversalOfId: uuid('reversal_of_id'),
  createdBy: integer('created_by'),
  occurredAt: now('occurred_at'),
  createdAt: now('created_at'),
});

/**
 * A `kind` other than `GENERIC` means that a purchase also yields a pet card. `sequence` is filled
 * by the database, which refuses a value given in an ordinary insert. It runs across all classes,
 * so the numbers within one class may have gaps and serve for ordering only.
 */
export const classRewards = pgTable('class_rewards', {
  id: id(),
  classId: uuid('class_id').notNull(),
  name: text('name').notNull(),
  description: text('description'),
  beanCost: integer('bean_cost').notNull(),
  stock: integer('stock').notNull(),
  status: text('status').notNull().default('ACTIVE'),
  kind: text('kind', { enum: ['GENERIC', 'PET_RENAME', 'PET_SPECIES_CHANGE'] })
    .notNull()
    .default('GENERIC'),
  version: version(),
  /** The order in which they were added. */
  sequence: integer('sequence').generatedAlwaysAsIdentity(),
  createdAt: now('created_at'),
});

/**
 * Name and cost are copied from the reward at the time of purchase, so a later change of the
 * reward alters neither the history nor the beans spent. A cancelled redemption keeps its row and
 * changes its status.
 */
export const redemptions = pgTable('redemptions', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  rewardId: uuid('reward_id').notNull(),
  rewardName: text('reward_name').notNull(),
  beanCost: integer('bean_cost').notNull(),
  status: text('status', { enum: ['COMPLETED', 'CANCELLED'] })
    .notNull()
    .default('COMPLETED'),
  version: version(),
  redeemedBy: integer('redeemed_by'),
  redeemedAt: now('redeemed_at'),
  cancelledAt: instant('cancelled_at'),
});

/**
 * The shape of one entry in the JSON column `items`. It is known to the compiler only: changing it
 * does not convert rows already stored.
 */
interface SchemeItem {
  id: string;
  name: string;
  description: string | null;
  beanCost: number;
  /**
   * Becomes the stock of the new reward when the scheme is applied to a class.
   */
  defaultStock: number;
  /**
   * The place in the scheme, counted from 0.
   */
  position: number;
  kind: 'GENERIC' | 'PET_RENAME' | 'PET_SPECIES_CHANGE';
}

/**
 * Belongs to a user within an account and not to a class, which is why it can be applied to
 * another class. The items are one JSON value, so changing one of them writes the whole list.
 */
export const rewardSchemes = pgTable('reward_schemes', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  userId: integer('user_id').notNull(),
  name: text('name').notNull(),
  items: jsonb('items').$type<SchemeItem[]>().notNull(),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * A student has at most one pet in a class, and creating a second is refused. Approving a species
 * change for a student without a pet creates one. `nickname` is null while the pet has no name.
 */
export const petProfiles = pgTable('pet_profiles', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  speciesKey: text('species_key').notNull(),
  nickname: text('nickname'),
  version: version(),
  updatedAt: now('updated_at'),
});

/**
 * Starts as `ISSUED`, becomes `USED` when a request made with it is approved, and `VOID` when its
 * redemption is cancelled. A rejected request leaves it `ISSUED`. Generic rewards yield no card,
 * so that kind is absent here.
 */
export const petCards = pgTable('pet_cards', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  redemptionId: uuid('redemption_id').notNull(),
  kind: text('kind', { enum: ['PET_RENAME', 'PET_SPECIES_CHANGE'] }).notNull(),
  status: text('status', { enum: ['ISSUED', 'USED', 'VOID'] })
    .notNull()
    .default('ISSUED'),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * `kind` decides which proposal is filled: the nickname for a rename, the species key for a change
 * of species. A card can collect several requests over time, as a rejected one stays, but only one
 * may be pending. Cancelling the redemption voids a pending request along with the card.
 */
export const petRequests = pgTable('pet_requests', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  cardId: uuid('card_id').notNull(),
  kind: text('kind', { enum: ['PET_RENAME', 'PET_SPECIES_CHANGE'] }).notNull(),
  proposedNickname: text('proposed_nickname'),
  proposedSpeciesKey: text('proposed_species_key'),
  status: text('status', { enum: ['PENDING', 'APPROVED', 'REJECTED', 'VOID'] })
    .notNull()
    .default('PENDING'),
  reviewReason: text('review_reason'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/**
 * The reward is set when the session starts, so completing it pays the amount already shown.
 * Completion happens once and raises the version from 1 to 2; asking again returns the same row.
 */
export const hushSessions = pgTable('hush_sessions', {
  id: id(),
  classId: uuid('class_id').notNull(),
  durationMinutes: integer('duration_minutes').notNull(),
  woodReward: integer('wood_reward').notNull(),
  status: text('status', { enum: ['RUNNING', 'COMPLETED'] })
    .notNull()
    .default('RUNNING'),
  version: version(),
  startedBy: integer('started_by'),
  startedAt: now('started_at'),
  completedAt: instant('completed_at'),
});

/**
 * The one table here without an `id`, so a row has to be found by its other columns. The tiers
 * come from the contract, and a new one is added there.
 */
export const badgeAwards = pgTable('badge_awards', {
  classId: uuid('class_id').notNull(),
  /** null: earned by the class together. */
  studentId: uuid('student_id'),
  family: text('family').notNull(),
  tier: text('tier', { enum: badgeTiers }).notNull(),
  earnedCount: integer('earned_count').notNull(),
  earnedAt: now('earned_at'),
});

/**
 * `exams` and `cohort` hold the data itself as JSON, beside the plain ids in `examIds`, so honours
 * can be read without the exams' own rows. `honours` starts as an empty object and not as null.
 */
export const examHonours = pgTable('exam_honours', {
  id: id(),
  classId: uuid('class_id').notNull(),
  title: text('title').notNull(),
  status: text('status', { enum: ['DRAFT', 'FINALIZED', 'INVALIDATED', 'SUPERSEDED'] })
    .notNull()
    .default('DRAFT'),
  passingRate: doublePrecision('passing_rate').notNull(),
  excellentRate: doublePrecision('excellent_rate').notNull(),
  comparisonId: uuid('comparison_id'),
  supersedesId: uuid('supersedes_id'),
  examIds: uuid('exam_ids').array().notNull(),
  exams: jsonb('exams').$type<FrozenExam[]>().notNull(),
  cohort: jsonb('cohort').$type<Cohort>().notNull(),
  cohortSize: integer('cohort_size').notNull(),
  /** By the id of the class and of its students. */
  honours: jsonb('honours').$type<Record<string, Honours>>().notNull().default({}),
  createdBy: integer('created_by').notNull(),
  createdAt: now('created_at'),
  finalizedAt: instant('finalized_at'),
});
