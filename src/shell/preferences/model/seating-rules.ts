/*
 * Cuts a teacher's seating settings, given by class, down to what the account may hold. A class
 * passes if its settings parse; its rules, templates, plans and locks are then checked one by one
 * and charged against a budget for the class and one shared by the classes. Bad input is therefore
 * lost at different levels: a field, an item or the whole class, depending on the schema. The
 * result is built anew and keeps the order of the input, so earlier classes and lists have first
 * claim on the bytes.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { distinct, flag } from './schemas.ts';

// What the account keeps of the seating page's settings. The page has all of them in its browser; here bad classes and
// items are left out, and two budgets keep the preference small.

const BYTES_PER_CLASS = 64 * 1024;
/**
 * Enough for six classes that use their 64 KiB in full.
 */
const BYTES_IN_ALL = 384 * 1024;
const MOST_CLASSES = 200;
/**
 * Caps the entries looked at, not the sound ones found: a bad entry among the first 500 uses up a
 * place.
 */
const MOST_SEATS_AND_PAIRS = 500;
const LONGEST_ID = 128;

/**
 * Takes numbers as they are. Unlike the function of this name in schemas.ts it converts nothing,
 * so '4' is refused.
 */
const wholeNumber = (smallest: number, largest: number) => z.int().check(z.minimum(smallest), z.maximum(largest));
const calendarDate = z.iso.date();

/**
 * The default fills in for undefined alone; any other value that is no boolean fails the object
 * around it.
 */
const toggle = z._default(z.boolean(), false);
const strategyToggles = z.object({
  height: toggle,
  vision: toggle,
  gender: toggle,
  'peer-support': toggle,
  'academic-performance': toggle,
  'rotation-fairness': toggle,
  'group-balance': toggle,
  'exclude-suspended': toggle,
  'exclude-long-leave': toggle,
});
export type StrategyToggles = z.output<typeof strategyToggles>;

/** These six are as old as the settings: without them it is no record of a class. */
const OLDEST_TOGGLES = ['height', 'vision', 'gender', 'peer-support', 'exclude-suspended', 'exclude-long-leave'];

/**
 * A missing weight gets its usual value. One outside -1.5 to 1.5 is not clamped but fails, and
 * takes the class or template with it.
 */
const weight = (usual: number) => z._default(z.number().check(z.minimum(-1.5), z.maximum(1.5)), usual);
const strategyWeights = z.object({
  talking: weight(1),
  vision: weight(1.1),
  height: weight(0.6),
  genderBalance: weight(1),
  gradePlacement: weight(0.8),
  previousSeat: weight(1),
  previousNeighbor: weight(0.9),
  previousGroup: weight(0.7),
  groupBalance: weight(0.8),
});
export type StrategyWeights = z.output<typeof strategyWeights>;

const ruleExpiry = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('once') }),
  z.object({ kind: z.literal('untilDate'), date: calendarDate }),
  z.object({ kind: z.literal('rotationsRemaining'), remaining: wholeNumber(1, 50) }),
]);
export type RuleExpiry = z.output<typeof ruleExpiry>;

/**
 * A repeated id fails the list, so ids(2, 2) means two different students.
 */
const ids = (fewest: number, most: number) =>
  z.array(trimmedText(LONGEST_ID)).check(z.minLength(fewest), z.maxLength(most), distinct());

const shortText = z.string().check(z.maxLength(128));
/**
 * At most twelve parameters with names of up to 48 characters. Values are flat: a list may hold
 * short texts, but a nested record is refused.
 */
const ruleParameters = z
  .record(
    z.string().check(z.regex(/^[A-Za-z][\w-]{0,47}$/)),
    z.union([
      shortText,
      z.boolean(),
      z.number().check(z.minimum(-1_000_000), z.maximum(1_000_000)),
      z.array(shortText).check(z.maxLength(20)),
    ]),
  )
  .check(z.refine((parameters) => Object.keys(parameters).length <= 12));

/**
 * Students and groups must be named, while a rule for the class may go without ids and then gets
 * an empty list.
 */
const customSeatRule = z.object({
  id: trimmedText(64),
  subject: z.discriminatedUnion('kind', [
    z.object({ kind: z.enum(['student', 'group']), ids: ids(1, 50) }),
    z.object({ kind: z.literal('class'), ids: z._default(ids(0, 50), []) }),
  ]),
  condition: z.object({
    kind: z.string().check(z.regex(/^[A-Za-z][\w-]{0,63}$/)),
    parameters: z._default(ruleParameters, {}),
  }),
  strength: z.enum(['required', 'preferred']),
  expiry: z.optional(ruleExpiry),
  lastAppliedSnapshotId: z.optional(trimmedText(64)),
});
export type CustomSeatRule = z.output<typeof customSeatRule>;

/**
 * More than 100 rules cost the template as a whole, but within that number an invalid rule is
 * dropped alone. A template can therefore come out with fewer rules than it had, or none.
 */
const seatingRuleTemplate = z.object({
  id: trimmedText(64),
  name: trimmedText(40),
  algorithmRules: strategyToggles,
  algorithmWeights: strategyWeights,
  customRules: z.pipe(
    z.array(z.unknown()).check(z.maxLength(100)),
    z.transform((rules) => rules.map(validateCustomSeatRule).filter((rule) => rule !== undefined)),
  ),
});
export type SeatingRuleTemplate = z.output<typeof seatingRuleTemplate>;

/**
 * One bad round, or two rounds with the same id, fails the plan. completedSnapshotId is the
 * exception: a bad one counts as not given.
 */
const rotationPlan = z.object({
  id: trimmedText(64),
  name: trimmedText(40),
  createdAt: z.string().check(
    z.maxLength(40),
    z.regex(/^\d{4}-\d{2}-\d{2}T/),
    z.refine((time) => !Number.isNaN(Date.parse(time))),
  ),
  rounds: z
    .array(
      z.object({
        id: trimmedText(64),
        scheduledFor: calendarDate,
        seed: wholeNumber(0, 2_147_483_647),
        searchBudget: wholeNumber(1, 1_000_000),
        completedSnapshotId: givenAs(trimmedText(LONGEST_ID, 0)),
        presetId: z.optional(z.enum(['daily-balanced', 'rotation-first', 'group-work', 'exam', 'minimum-change'])),
      }),
    )
    .check(z.minLength(1), z.maxLength(12), distinct('id')),
});
export type RotationPlan = z.output<typeof rotationPlan>;

const lock = { id: trimmedText(64), expiry: ruleExpiry, lastAppliedSnapshotId: z.optional(trimmedText(64)) };
/**
 * The kind settles the shape: a fixed seat needs one student and a seat, desk mates need two
 * different students.
 */
const temporaryLock = z.discriminatedUnion('kind', [
  z.object({ ...lock, kind: z.literal('fixed-seat'), studentIds: ids(1, 1), seatId: trimmedText(LONGEST_ID) }),
  z.object({ ...lock, kind: z.literal('fixed-desk-mate'), studentIds: ids(2, 2) }),
]);
export type TemporaryLock = z.output<typeof temporaryLock>;

/** The value when it is one of these; anything else counts as not given. */
function givenAs<Schema extends z.core.$ZodType>(schema: Schema) {
  // Catches the failure here, so that a bad optional choice does not fail the object that holds
  // it.
  return z.catch(z.optional(schema), undefined);
}

const isId = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_ID;
/**
 * Nobody can be paired with themselves. A pair and its reverse count as two, since nothing here
 * compares pairs with each other.
 */
const isPair = (value: unknown): value is [string, string] =>
  Array.isArray(value) && value.length === 2 && value.every(isId) && value[0] !== value[1];

/**
 * A bad pair is dropped alone, but something that is no list at all fails the class.
 */
const pairs = z.pipe(
  z.array(z.unknown()),
  z.transform((list) => list.slice(0, MOST_SEATS_AND_PAIRS).filter(isPair)),
);
const anyRecord = z.record(z.string(), z.unknown());

/** Everything about a class but its lists of rules, plans and locks. */
const classSettings = z.object({
  aisleAfterColumns: z.optional(
    z.pipe(
      z.array(z.unknown()),
      z.transform((columns) =>
        [...new Set(columns)].filter((column): column is number => wholeNumber(1, 50).safeParse(column).success),
      ),
    ),
  ),
  groupedShape: givenAs(z.enum(['block', 'row', 'column'])),
  groupedSeatsPerGroup: givenAs(wholeNumber(1, 20)),
  showGender: flag,
  showRowNumbers: givenAs(z.boolean()),
  showColumnNumbers: givenAs(z.boolean()),
  emptySeatStrategy: givenAs(z.enum(['back', 'scatter', 'zone'])),
  emptySeatZone: givenAs(trimmedText(64)),
  algorithmRules: z.pipe(
    anyRecord.check(z.refine((rules) => OLDEST_TOGGLES.every((name) => typeof rules[name] === 'boolean'))),
    strategyToggles,
  ),
  algorithmWeights: strategyWeights,
  fixedSeats: z.pipe(
    anyRecord,
    z.transform((seats) => {
      const entries = Object.entries(seats).slice(0, MOST_SEATS_AND_PAIRS);
      // Both sides are checked, as the student is the key and the seat the value. { s1: 'a1', s2:
      // ' ', s3: 4 } keeps s1 alone.
      const isLock = (entry: [string, unknown]): entry is [string, string] =>
        entry[0] !== '' && entry[0].length <= LONGEST_ID && isId(entry[1]);
      return Object.fromEntries(entries.filter(isLock));
    }),
  ),
  notAdjacentPairs: pairs,
  fixedDeskMatePairs: pairs,
});

/** How many of each list are looked at. */
const itemLists = {
  customRules: { item: customSeatRule, most: 100 },
  templates: { item: seatingRuleTemplate, most: 12 },
  rotationPlans: { item: rotationPlan, most: 8 },
  temporaryLocks: { item: temporaryLock, most: 100 },
};
export type ItemList = keyof typeof itemLists;
/**
 * This order decides who gets the bytes of a class first: rules, templates, plans, then locks.
 */
const itemListNames = Object.keys(itemLists) as ItemList[];
type ItemsOf = { [List in ItemList]: z.output<(typeof itemLists)[List]['item']>[] };

export type SeatingRuleMemory = { schemaVersion: 2 } & z.output<typeof classSettings> & ItemsOf;

const utf8 = new TextEncoder();

/**
 * Returns the classes that hold up, without throwing on bad ones. A class that is missing from the
 * result failed its settings, has an unusable id, or came after the first 200.
 */
export function sanitizeSeatingRules(byClass: Record<string, unknown>): Record<string, SeatingRuleMemory> {
  // Lives outside the loop because the classes draw on it together; a class late in the order may
  // keep its settings but lose its items.
  let bytesLeft = BYTES_IN_ALL;

  function keptItems(given: Record<string, unknown>): ItemsOf {
    let classBytesLeft = BYTES_PER_CLASS;
    // Charges the item as a side effect, so it must run once for an item, and after validation.
    // One that is too large is skipped without ending the list: with 536 bytes left, a rule of
    // 1,000 is passed over and a later, smaller item can still go in.
    const keepOne = (item: unknown) => {
      // Measured after parsing, so stripped fields cost nothing, and in UTF-8, where a common
      // Chinese character takes three bytes rather than one.
      const size = utf8.encode(JSON.stringify(item)).length;
      if (size > classBytesLeft || size > bytesLeft) return false;
      classBytesLeft -= size;
      bytesLeft -= size;
      return true;
    };
    const lists = itemListNames.map((name) => {
      const { item, most } = itemLists[name];
      const list = given[name];
      // Cut before parsing, which bounds the work: an invalid item among the first ones is not
      // replaced by a later one.
      const items = Array.isArray(list) ? list.slice(0, most).map((one) => item.safeParse(one).data) : [];
      return [name, items.filter((one) => one !== undefined && keepOne(one))];
    });
    return Object.fromEntries(lists) as ItemsOf;
  }

  const kept: [string, SeatingRuleMemory][] = [];
  for (const [classId, given] of Object.entries(byClass).slice(0, MOST_CLASSES)) {
    const settings = classSettings.safeParse(given).data;
    if (settings && isId(classId)) {
      // The settings are not charged to the budgets; their own caps limit them. The cast holds
      // because a value that passed classSettings is an object.
      kept.push([classId, { schemaVersion: 2, ...settings, ...keptItems(given as Record<string, unknown>) }]);
    }
  }
  return Object.fromEntries(kept);
}

export const validateStrategyToggles = (value: unknown): StrategyToggles | undefined =>
  strategyToggles.safeParse(value).data;
export const validateStrategyWeights = (value: unknown): StrategyWeights | undefined =>
  strategyWeights.safeParse(value).data;
export const validateRuleExpiry = (value: unknown): RuleExpiry | undefined => ruleExpiry.safeParse(value).data;
/**
 * Checks the calendar too: 2028-02-29 passes, 2026-02-29 does not.
 */
export const isValidCalendarDate = (value: unknown): value is string => calendarDate.safeParse(value).success;

export function validateCustomSeatRule(value: unknown): CustomSeatRule | undefined {
  return customSeatRule.safeParse(value).data;
}
