import {
  type SeatingRuleMemory as SyncedRuleMemory,
  validateStrategyToggles,
  validateStrategyWeights,
} from '#shell/preferences/model/seating-rules.ts';
import { ensureFunctionalRoomCapacity } from './functional-room.ts';
import { rememberedAisles, type SeatingRuleMemory } from './rule-memory.ts';
import { detectAisleColumns, isFunctionalRoomLayout } from './seat-grid.ts';
import { applyAisleColumns, groupLayoutSeats, growLayoutToFit, withUsualGroups } from './seat-layout.ts';
import { type DraftStep, NO_SELECTION, type SeatingDraft, type SeatingMode } from './seating-draft.ts';
import {
  createInitialSeatingInput,
  fixedDeskMatePairs,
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

type Remembered = SeatingRuleMemory | SyncedRuleMemory;
type Settings = Pick<
  SeatingDraft,
  | 'algorithmRules'
  | 'algorithmWeights'
  | 'customRules'
  | 'templates'
  | 'rotationPlans'
  | 'temporaryLocks'
  | 'showGender'
  | 'showRowNumbers'
  | 'showColumnNumbers'
  | 'groupedShape'
  | 'groupedSeatsPerGroup'
>;

/** Whatever is missing or damaged is as usual. */
const settingsOf = (remembered: Remembered, former: Remembered = {}): Settings => ({
  algorithmRules: validateStrategyToggles({ ...DEFAULT_SEATING_RULES, ...remembered.algorithmRules }) ?? {
    ...DEFAULT_SEATING_RULES,
  },
  algorithmWeights: validateStrategyWeights(remembered.algorithmWeights ?? {}) ?? { ...DEFAULT_STRATEGY_WEIGHTS },
  customRules: remembered.customRules ?? [],
  templates: remembered.templates ?? [],
  rotationPlans: remembered.rotationPlans ?? [],
  temporaryLocks: remembered.temporaryLocks ?? [],
  showGender: remembered.showGender ?? former.showGender ?? false,
  showRowNumbers: remembered.showRowNumbers ?? former.showRowNumbers ?? false,
  showColumnNumbers: remembered.showColumnNumbers ?? former.showColumnNumbers ?? false,
  groupedShape: remembered.groupedShape ?? former.groupedShape ?? 'block',
  groupedSeatsPerGroup: remembered.groupedSeatsPerGroup ?? former.groupedSeatsPerGroup ?? USUAL_GROUP_SIZE,
});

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
    return { ...settings, input: restoredInput(usual, layout, remembered, settings) };
  };
  const { templates, rotationPlans } = memory;
  let restored: ReturnType<typeof withMemory>;
  try {
    restored = withMemory(memory);
  } catch {
    restored = withMemory({ templates, rotationPlans }); // something stored is no rule for the solver
  }
  return {
    mode,
    ...restored,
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

/** What the account has of the class, over what the page began with. The rooms stay this browser's. */
export const accountSettingsApplied =
  (synced: SyncedRuleMemory, memory: SeatingRuleMemory = {}): DraftStep =>
  (draft) => {
    const settings = settingsOf(synced, memory);
    const { layout: present, students } = draft.input;
    const room = applyAisleColumns(present, synced.aisleAfterColumns);
    const layout = roomFor(draft.mode, memory.functionalRoomLayout, room, settings, students.length);
    return { ...draft, ...settings, input: restoredInput(draft.input, layout, synced, settings) };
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

function restoredInput(
  input: SeatingSolverInput,
  layout: SeatLayout,
  remembered: Remembered,
  { algorithmRules, algorithmWeights, customRules, temporaryLocks }: Settings,
): SeatingSolverInput {
  const known = new Set(input.students.map(({ id }) => id));
  const seatIds = new Set(layout.seats.map(({ seatId }) => seatId));
  // A lock on a desk of the functional room would stop every plan of the classroom.
  const fixedSeats = Object.entries<unknown>(remembered.fixedSeats ?? {}).filter(
    (lock): lock is [string, string] => known.has(lock[0]) && typeof lock[1] === 'string' && seatIds.has(lock[1]),
  );
  const pairs = (list: readonly unknown[] = []) =>
    list.filter(
      (pair): pair is StudentPair => Array.isArray(pair) && pair.length === 2 && pair.every((id) => known.has(id)),
    );
  return rebuildSeatingInput(input, {
    layout,
    fixedSeats: Object.fromEntries(fixedSeats),
    notAdjacentPairs: pairs(remembered.notAdjacentPairs),
    fixedDeskMatePairs: pairs(remembered.fixedDeskMatePairs),
    customRules,
    temporaryLocks,
    seatingRules: algorithmRules,
    strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
    emptySeatStrategy: remembered.emptySeatStrategy,
    emptySeatZone: remembered.emptySeatZone?.trim() ?? null,
  });
}

/** What other switches and weights ask of the solver. A child who takes part again has the lock that was kept meanwhile. */
export const switchesApplied = (
  input: SeatingSolverInput,
  { algorithmRules, algorithmWeights }: Pick<Settings, 'algorithmRules' | 'algorithmWeights'>,
  { fixedSeats = {} }: SeatingRuleMemory = {},
): InputRebuildOptions => ({
  seatingRules: algorithmRules,
  strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
  fixedSeats: fixedSeatsToKeep(fixedSeats, input),
});

/** What this browser remembers of the page from now on. `stored` is what it remembered before. */
export function settingsToRemember(draft: SeatingDraft, stored: SeatingRuleMemory = {}): SeatingRuleMemory {
  const { input, mode, groupedShape, groupedSeatsPerGroup } = draft;
  const { layout, request } = input;
  const isFunctionalRoom = mode === 'function-room';
  const otherRoom = isFunctionalRoom ? stored.layout : stored.functionalRoomLayout;
  const classroom = { layout, aisleAfterColumns: [...detectAisleColumns(layout)] };
  return {
    ...stored,
    aisleAfterColumns: rememberedAisles(stored),
    // A version saved in the functional room may be edited on the page of the classroom.
    ...(isFunctionalRoom ? { functionalRoomLayout: layout } : !isFunctionalRoomLayout(layout) && classroom),
    ...(mode === 'grouped' && { groupedShape, groupedSeatsPerGroup }),
    showGender: draft.showGender,
    showRowNumbers: draft.showRowNumbers,
    showColumnNumbers: draft.showColumnNumbers,
    emptySeatStrategy: request.emptySeatStrategy,
    emptySeatZone: request.emptySeatZone,
    algorithmRules: draft.algorithmRules,
    algorithmWeights: draft.algorithmWeights,
    fixedSeats: fixedSeatsToKeep(stored.fixedSeats ?? {}, input, otherRoom),
    notAdjacentPairs: notAdjacentPairs(request.constraints),
    fixedDeskMatePairs: fixedDeskMatePairs(request.constraints),
    customRules: draft.customRules,
    templates: draft.templates,
    rotationPlans: draft.rotationPlans,
    temporaryLocks: draft.temporaryLocks,
  };
}
