import {
  type SeatingRuleMemory as SyncedRuleMemory,
  validateStrategyToggles,
  validateStrategyWeights,
} from '#shell/preferences/model/seating-rules.ts';
import { ensureFunctionalRoomCapacity } from './functional-room.ts';
import { locksByRoom, rememberedAisles, type SeatingRuleMemory } from './rule-memory.ts';
import { detectAisleColumns, isFunctionalRoomLayout } from './seat-grid.ts';
import { applyAisleColumns, groupLayoutSeats, growLayoutToFit, withUsualGroups } from './seat-layout.ts';
import { type DraftStep, NO_SELECTION, type SeatingDraft, type SeatingMode } from './seating-draft.ts';
import {
  createInitialSeatingInput,
  type FixedSeats,
  fixedDeskMatePairs,
  fixedSeatMap,
  fixedSeatsToKeep,
  type InputRebuildOptions,
  notAdjacentPairs,
  rebuildSeatingInput,
  type StudentPair,
  strategyWeightsFromToggles,
} from './solver-input.ts';
import type { SeatingSolverInput, SeatingStudent, SeatLayout } from './solver-records.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS, PREVIEW_SEED } from './strategy-tables.ts';

// What a class's set-up makes of the page, and what the page makes of it.

const USUAL_GROUP_SIZE = 4;

type Settings = Pick<
  SeatingDraft,
  | 'algorithmRules'
  | 'algorithmWeights'
  | 'customRules'
  | 'templates'
  | 'rotationPlans'
  | 'showGender'
  | 'showRowNumbers'
  | 'showColumnNumbers'
  | 'groupedShape'
  | 'groupedSeatsPerGroup'
>;

/** Whatever is missing or damaged is as usual. */
const settingsOf = (remembered: SeatingRuleMemory, former: SeatingRuleMemory = {}): Settings => ({
  algorithmRules: validateStrategyToggles({ ...DEFAULT_SEATING_RULES, ...remembered.algorithmRules }) ?? {
    ...DEFAULT_SEATING_RULES,
  },
  algorithmWeights: validateStrategyWeights(remembered.algorithmWeights ?? {}) ?? { ...DEFAULT_STRATEGY_WEIGHTS },
  customRules: remembered.customRules ?? [],
  templates: remembered.templates ?? [],
  rotationPlans: remembered.rotationPlans ?? [],
  showGender: remembered.showGender ?? former.showGender ?? false,
  showRowNumbers: remembered.showRowNumbers ?? former.showRowNumbers ?? false,
  showColumnNumbers: remembered.showColumnNumbers ?? former.showColumnNumbers ?? false,
  groupedShape: remembered.groupedShape ?? former.groupedShape ?? 'block',
  groupedSeatsPerGroup: remembered.groupedSeatsPerGroup ?? former.groupedSeatsPerGroup ?? USUAL_GROUP_SIZE,
});

type RoomLocks = Pick<SeatingDraft, 'temporaryLocks'> & { fixedSeats: FixedSeats };

const seatsWithin = ({ seats }: SeatLayout, fixedSeats: FixedSeats): FixedSeats => {
  const seatIds = new Set<unknown>(seats.map(({ seatId }) => seatId));
  return Object.fromEntries(Object.entries(fixedSeats).filter(([, seatId]) => seatIds.has(seatId)));
};

/** What is remembered as locked in a room like this one. */
function rememberedLocks(memory: SeatingRuleMemory, layout: SeatLayout): RoomLocks {
  const [fixedSeats = {}, temporaryLocks = []] = isFunctionalRoomLayout(layout)
    ? [memory.functionalRoomFixedSeats, memory.functionalRoomTemporaryLocks]
    : [memory.fixedSeats, memory.temporaryLocks];
  return { fixedSeats, temporaryLocks };
}

/** The locks with which a room comes onto the page: those of the page, unless a classroom takes the place of desks or they its. */
export function locksFor(
  layout: SeatLayout,
  { input, temporaryLocks }: SeatingDraft,
  memory: SeatingRuleMemory = {},
): RoomLocks {
  const isSameKind = isFunctionalRoomLayout(layout) === isFunctionalRoomLayout(input.layout);
  const locks = isSameKind
    ? { fixedSeats: fixedSeatMap(input.request.constraints), temporaryLocks }
    : rememberedLocks(memory, layout);
  return { ...locks, fixedSeats: seatsWithin(layout, locks.fixedSeats) };
}

/** The page as it opens, from what this browser remembers. A plan is worked out next. */
export function openSeatingDraft({
  classId,
  students,
  mode,
  memory = {},
}: {
  classId: string;
  students: readonly SeatingStudent[];
  mode: SeatingMode;
  memory?: SeatingRuleMemory;
}): SeatingDraft {
  const usual = createInitialSeatingInput(classId, students, PREVIEW_SEED);
  const withMemory = (remembered: SeatingRuleMemory) => {
    const settings = settingsOf(remembered);
    // Groups are cut by the grouped view, or belong to a version that was edited: the classroom itself has none of them.
    const room = withUsualGroups(growLayoutToFit(remembered.layout ?? usual.layout, students.length));
    const layout = roomFor(mode, remembered.functionalRoomLayout, room, settings, students.length);
    return restored(usual, layout, remembered, settings);
  };
  const { templates, rotationPlans } = memory;
  let opened: ReturnType<typeof withMemory>;
  try {
    opened = withMemory(memory);
  } catch {
    opened = withMemory({ templates, rotationPlans }); // something stored is no rule for the solver
  }
  return {
    mode,
    ...opened,
    result: null,
    candidates: [],
    candidateIndex: 0,
    progress: null,
    notice: null,
    madeFor: null,
    assignmentsMade: [],
    undoStack: [],
    undoAside: [],
    selection: NO_SELECTION,
    adjustment: null,
    currentPlan: { kind: 'loading' },
    snapshots: [],
    viewingSaved: false,
    selectedSnapshotId: null,
    planName: '',
    savedPlanName: '',
    save: { kind: 'idle' },
    profile: { kind: 'idle', message: '' },
    rotationPreview: null,
    deskEditMode: true,
    selectedDeskId: null,
    deskMessage: '',
    touched: false,
    edited: false,
  };
}

/** What this browser remembers, with the classroom's locks as the account has them. */
export const withAccountLocks = (memory: SeatingRuleMemory = {}, synced: SyncedRuleMemory): SeatingRuleMemory => {
  const { fixedSeats, temporaryLocks } = locksByRoom(synced);
  return { ...memory, fixedSeats, temporaryLocks };
};

/**
 * What the account has of the class, over what the page began with. The rooms stay this browser's, and what is locked in the
 * functional one.
 */
export const accountSettingsApplied =
  (synced: SyncedRuleMemory, memory: SeatingRuleMemory = {}): DraftStep =>
  (draft) => {
    const settings = settingsOf(synced, memory);
    const { layout: present, students } = draft.input;
    const room = applyAisleColumns(present, synced.aisleAfterColumns);
    const layout = roomFor(draft.mode, memory.functionalRoomLayout, room, settings, students.length);
    const { functionalRoomFixedSeats, functionalRoomTemporaryLocks } = memory;
    const remembered = { ...synced, functionalRoomFixedSeats, functionalRoomTemporaryLocks };
    return { ...draft, ...restored(draft.input, layout, remembered, settings) };
  };

function roomFor(
  mode: SeatingMode,
  functionalRoom: SeatLayout | undefined,
  classroom: SeatLayout,
  { groupedShape, groupedSeatsPerGroup }: Settings,
  studentCount: number,
): SeatLayout {
  if (mode === 'function-room') return ensureFunctionalRoomCapacity(functionalRoom ?? classroom, studentCount);
  return mode === 'grouped' ? groupLayoutSeats(classroom, groupedSeatsPerGroup, groupedShape) : classroom;
}

function restored(
  present: SeatingSolverInput,
  layout: SeatLayout,
  remembered: SeatingRuleMemory,
  settings: Settings,
): Settings & Pick<SeatingDraft, 'temporaryLocks' | 'input'> {
  const { algorithmRules, algorithmWeights, customRules } = settings;
  const known = new Set(present.students.map(({ id }) => id));
  const { fixedSeats, temporaryLocks } = rememberedLocks(remembered, layout);
  const pairs = (list: readonly unknown[] = []) =>
    list.filter(
      (pair): pair is StudentPair => Array.isArray(pair) && pair.length === 2 && pair.every((id) => known.has(id)),
    );
  const input = rebuildSeatingInput(present, {
    layout,
    fixedSeats: seatsWithin(layout, fixedSeats),
    notAdjacentPairs: pairs(remembered.notAdjacentPairs),
    fixedDeskMatePairs: pairs(remembered.fixedDeskMatePairs),
    customRules,
    temporaryLocks,
    seatingRules: algorithmRules,
    strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
    emptySeatStrategy: remembered.emptySeatStrategy,
    emptySeatZone: remembered.emptySeatZone?.trim() ?? null,
  });
  return { ...settings, temporaryLocks, input };
}

/** What other switches and weights ask of the solver. A child who takes part again has the lock that was kept meanwhile. */
export const switchesApplied = (
  input: SeatingSolverInput,
  { algorithmRules, algorithmWeights }: Pick<Settings, 'algorithmRules' | 'algorithmWeights'>,
  memory: SeatingRuleMemory = {},
): InputRebuildOptions => ({
  seatingRules: algorithmRules,
  strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
  fixedSeats: fixedSeatsToKeep(rememberedLocks(memory, input.layout).fixedSeats, input),
});

/** What this browser remembers of the page from now on. `stored` is what it remembered before. */
export function settingsToRemember(draft: SeatingDraft, stored: SeatingRuleMemory = {}): SeatingRuleMemory {
  const { input, mode, temporaryLocks, groupedShape, groupedSeatsPerGroup } = draft;
  const { layout, request } = input;
  const isDeskRoom = isFunctionalRoomLayout(layout);
  // A version saved in the functional room may be edited on the page of the classroom: the desks stay as they were set up.
  const isVisiting = isDeskRoom && mode !== 'function-room';
  const room = isDeskRoom
    ? { functionalRoomLayout: layout }
    : { layout, aisleAfterColumns: [...detectAisleColumns(layout)] };
  const before = rememberedLocks(stored, layout).fixedSeats;
  const fixedSeats = fixedSeatsToKeep(before, input, isVisiting ? stored.functionalRoomLayout : undefined);
  return {
    ...stored,
    aisleAfterColumns: rememberedAisles(stored),
    ...(!isVisiting && room),
    ...(isDeskRoom
      ? { functionalRoomFixedSeats: fixedSeats, functionalRoomTemporaryLocks: temporaryLocks }
      : { fixedSeats, temporaryLocks }),
    ...(mode === 'grouped' && { groupedShape, groupedSeatsPerGroup }),
    showGender: draft.showGender,
    showRowNumbers: draft.showRowNumbers,
    showColumnNumbers: draft.showColumnNumbers,
    emptySeatStrategy: request.emptySeatStrategy,
    emptySeatZone: request.emptySeatZone,
    algorithmRules: draft.algorithmRules,
    algorithmWeights: draft.algorithmWeights,
    notAdjacentPairs: notAdjacentPairs(request.constraints),
    fixedDeskMatePairs: fixedDeskMatePairs(request.constraints),
    customRules: draft.customRules,
    templates: draft.templates,
    rotationPlans: draft.rotationPlans,
  };
}
