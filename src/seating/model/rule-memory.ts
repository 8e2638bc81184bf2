import * as z from 'zod/mini';
import type {
  CustomSeatRule,
  RotationPlan,
  StrategyToggles,
  StrategyWeights,
  SeatingRuleMemory as SyncedRuleMemory,
  TemporaryLock,
} from '#shell/preferences/model/seating-rules.ts';
import { MAX_ROTATION_PLANS } from './rotation-plans.ts';
import { SEAT_RULE_TEMPLATE_LIMIT, type SeatRuleTemplate } from './rule-templates.ts';
import { detectAisleColumns, isFunctionalRoomLayout } from './seat-grid.ts';
import { MOST_SEATS_PER_GROUP, type SeatGroupingShape, USUAL_AISLE_COLUMNS } from './seat-layout.ts';
import type { FixedSeats, StudentPair } from './solver-input.ts';
import { type EmptySeatStrategy, readStoredLayout, type SeatLayout } from './solver-records.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';

// The seating set-up of a class: all of it in the browser; in the account without its rooms and what is locked in the
// functional one.

/** Of rules and of locks. */
export const MOST_RULES = 50;
/** How often a rule can apply at most before it ends. */
const MOST_APPLICATIONS = 50;

export interface SeatingRuleMemory {
  layout?: SeatLayout;
  functionalRoomLayout?: SeatLayout;
  /** Its usual desks keep the ids of the classroom's seats, so each room has locks of its own. */
  functionalRoomFixedSeats?: FixedSeats;
  functionalRoomTemporaryLocks?: TemporaryLock[];
  aisleAfterColumns?: number[];
  showGender?: boolean;
  showRowNumbers?: boolean;
  showColumnNumbers?: boolean;
  emptySeatStrategy?: EmptySeatStrategy;
  emptySeatZone?: string;
  algorithmRules?: StrategyToggles;
  algorithmWeights?: StrategyWeights;
  fixedSeats?: FixedSeats;
  notAdjacentPairs?: StudentPair[];
  fixedDeskMatePairs?: StudentPair[];
  customRules?: CustomSeatRule[];
  templates?: SeatRuleTemplate[];
  rotationPlans?: RotationPlan[];
  temporaryLocks?: TemporaryLock[];
  groupedShape?: SeatGroupingShape;
  groupedSeatsPerGroup?: number;
}

const whole = (least: number, most: number) => z.int().check(z.minimum(least), z.maximum(most));
/** Anything else counts as not given. */
const givenAs = <Schema extends z.core.$ZodType>(schema: Schema) => z.catch(z.optional(schema), undefined);
const flag = z.catch(z.boolean(), false);
const layout = (isWanted: (layout: SeatLayout) => boolean) =>
  z.pipe(
    z.optional(z.unknown()),
    z.transform((stored) => [readStoredLayout(stored)].find((one) => one && isWanted(one))),
  );

const someText = z.string().check(z.regex(/\S/));
const texts = z.array(someText);
const expiry = z.looseObject({ kind: z.string() });
const rule = z.looseObject({
  id: someText,
  subject: z.object({ kind: z.enum(['class', 'student', 'group']), ids: texts }),
  condition: z.object({ kind: z.string(), parameters: z.record(z.string(), z.unknown()) }),
  strength: z.enum(['required', 'preferred']),
  expiry: z.optional(expiry),
});
const lock = z.looseObject({
  id: someText,
  kind: z.enum(['fixed-seat', 'fixed-desk-mate']),
  studentIds: texts,
  expiry,
});
const anyRecord = z.record(z.string(), z.unknown());
const named = { id: z.string(), name: z.string() };
const template = z.looseObject({
  ...named,
  algorithmRules: anyRecord,
  algorithmWeights: anyRecord,
  customRules: z.array(rule),
});
const plan = z.looseObject({
  ...named,
  createdAt: z.string(),
  rounds: z.array(z.looseObject({ id: z.string(), scheduledFor: z.iso.date(), seed: z.int(), searchBudget: z.int() })),
});

/** The first of them; a damaged one is passed over. The account's bounds are its own affair. */
const listOf = <Item>(item: z.core.$ZodType, most: number) =>
  z.pipe(
    z.optional(z.unknown()),
    z.transform((stored) => {
      const items = Array.isArray(stored) ? stored.slice(0, most) : [];
      return items.filter((one) => z.safeParse(item, one).success) as Item[];
    }),
  );

const storedMemory = z.object({
  layout: layout((room) => !isFunctionalRoomLayout(room)),
  functionalRoomLayout: layout(isFunctionalRoomLayout),
  functionalRoomFixedSeats: givenAs(anyRecord),
  functionalRoomTemporaryLocks: listOf<TemporaryLock>(lock, MOST_RULES),
  aisleAfterColumns: givenAs(
    z.pipe(
      z.array(z.unknown()),
      z.transform((columns) => columns.filter((column): column is number => whole(1, 50).safeParse(column).success)),
    ),
  ),
  showGender: flag,
  showRowNumbers: flag,
  showColumnNumbers: flag,
  emptySeatStrategy: givenAs(z.enum(['back', 'scatter', 'zone'])),
  emptySeatZone: givenAs(
    z.pipe(
      z.string(),
      z.transform((zone) => zone.slice(0, 64)),
    ),
  ),
  algorithmRules: givenAs(anyRecord),
  algorithmWeights: givenAs(anyRecord),
  fixedSeats: givenAs(anyRecord),
  notAdjacentPairs: givenAs(z.array(z.unknown())),
  fixedDeskMatePairs: givenAs(z.array(z.unknown())),
  customRules: listOf<CustomSeatRule>(rule, MOST_RULES),
  templates: listOf<SeatRuleTemplate>(template, SEAT_RULE_TEMPLATE_LIMIT),
  rotationPlans: listOf<RotationPlan>(plan, MAX_ROTATION_PLANS),
  temporaryLocks: listOf<TemporaryLock>(lock, MOST_RULES),
  groupedShape: givenAs(z.enum(['block', 'row', 'column'])),
  groupedSeatsPerGroup: givenAs(whole(1, MOST_SEATS_PER_GROUP)),
});

/** Undefined for what is no memory at all. */
export function parseSeatingRuleMemory(stored: unknown): SeatingRuleMemory | undefined {
  const memory = storedMemory.safeParse(stored).data as SeatingRuleMemory | undefined;
  return memory && { ...memory, ...locksByRoom(memory) };
}

type Locks = Pick<
  SeatingRuleMemory,
  'fixedSeats' | 'temporaryLocks' | 'functionalRoomFixedSeats' | 'functionalRoomTemporaryLocks'
>;

/** Only the functional room has desks of this name. */
const isAtAddedDesk = (seatId: unknown) => typeof seatId === 'string' && seatId.startsWith('room-desk-');
const isLockedThere = (lock: TemporaryLock) => lock.kind === 'fixed-seat' && isAtAddedDesk(lock.seatId);

/** Older pages keep the locks of both rooms in the classroom's lists. Those at seats that it may have stay there. */
export function locksByRoom({ fixedSeats = {}, temporaryLocks = [], ...functionalRoom }: Locks): Required<Locks> {
  const seats = Object.entries(fixedSeats);
  const { functionalRoomFixedSeats, functionalRoomTemporaryLocks = [] } = functionalRoom;
  return {
    fixedSeats: Object.fromEntries(seats.filter(([, seatId]) => !isAtAddedDesk(seatId))),
    temporaryLocks: temporaryLocks.filter((lock) => !isLockedThere(lock)),
    functionalRoomFixedSeats: {
      ...Object.fromEntries(seats.filter(([, seatId]) => isAtAddedDesk(seatId))),
      ...functionalRoomFixedSeats,
    },
    functionalRoomTemporaryLocks: [...functionalRoomTemporaryLocks, ...temporaryLocks.filter(isLockedThere)],
  };
}

/** An empty list means a classroom without aisles, so one that nobody has opened yet has the usual ones. */
export const rememberedAisles = ({ aisleAfterColumns, layout: room }: SeatingRuleMemory): number[] =>
  aisleAfterColumns ?? [...(room ? detectAisleColumns(room) : USUAL_AISLE_COLUMNS)];

/** What the account keeps of it. It takes a rule that can still apply, at most 50 times; another would stop the upload. */
export function toSeatingRuleMemoryRecord({ layout: room, ...memory }: SeatingRuleMemory): SyncedRuleMemory {
  const pairs = (list: readonly StudentPair[] = []) => list.map(([a, b]): StudentPair => [a, b]);
  return {
    schemaVersion: 2,
    aisleAfterColumns: memory.aisleAfterColumns ?? (room ? [...detectAisleColumns(room)] : []),
    groupedShape: memory.groupedShape,
    groupedSeatsPerGroup: memory.groupedSeatsPerGroup,
    showGender: memory.showGender === true,
    showRowNumbers: memory.showRowNumbers === true,
    showColumnNumbers: memory.showColumnNumbers === true,
    emptySeatStrategy: memory.emptySeatStrategy,
    emptySeatZone: memory.emptySeatZone,
    algorithmRules: { ...DEFAULT_SEATING_RULES, ...memory.algorithmRules },
    algorithmWeights: { ...DEFAULT_STRATEGY_WEIGHTS, ...memory.algorithmWeights },
    fixedSeats: memory.fixedSeats ?? {},
    notAdjacentPairs: pairs(memory.notAdjacentPairs),
    fixedDeskMatePairs: pairs(memory.fixedDeskMatePairs),
    customRules: applicable(memory.customRules),
    templates: (memory.templates ?? []).map((one) => ({ ...one, customRules: applicable(one.customRules) })),
    rotationPlans: memory.rotationPlans ?? [],
    temporaryLocks: applicable(memory.temporaryLocks),
  };
}

function applicable<Item extends CustomSeatRule | TemporaryLock>(items: readonly Item[] = []): Item[] {
  return items
    .filter(({ expiry: ending }) => ending?.kind !== 'rotationsRemaining' || ending.remaining > 0)
    .map((item) => {
      if (item.expiry?.kind !== 'rotationsRemaining') return item;
      const remaining = Math.min(Math.trunc(item.expiry.remaining), MOST_APPLICATIONS);
      return { ...item, expiry: { ...item.expiry, remaining } };
    });
}
