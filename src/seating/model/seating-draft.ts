import type { SeatingPlanRecord } from '#roster/contract/seating-plan.ts';
import type { RotationPlan, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { isTemporaryLockConstraint, type SeatRuleSettings } from './custom-rules.ts';
import type { SeatRuleTemplate } from './rule-templates.ts';
import { assignmentKey } from './seat-geometry.ts';
import type { SeatGroupingShape } from './seat-layout.ts';
import { historyFromSnapshots, type SeatSnapshot } from './seat-snapshots.ts';
import {
  type FixedSeats,
  fixedSeatMap,
  type InputRebuildOptions,
  rebuildWithRuleSettings,
  withUpdatedHistory,
} from './solver-input.ts';
import type { SeatAssignment, SeatingResult, SeatingSolverInput } from './solver-records.ts';

// Everything that the seating page knows of one class, as one record. What happens on the page is a step: a function from
// the draft to the next one. Nothing in a draft is ever changed in place.

export type SeatingMode = 'chart' | 'grouped' | 'function-room';

export interface SeatingDraft extends SeatRuleSettings {
  mode: SeatingMode;

  // The arrangement
  input: SeatingSolverInput;
  /** Null until the first one is worked out. */
  result: SeatingResult | null;
  candidates: readonly SeatingResult[];
  candidateIndex: number;
  /** While something is worked out. */
  progress: GenerationProgress | null;
  /** Why the arrangement can't be saved although it is whole. */
  notice: string | null;
  /** Room and rules that the arrangement was made for; null when only a new one can be saved. */
  madeFor: string | null;
  /** Who sat where before the teacher moved anybody by hand. */
  assignmentsMade: readonly SeatAssignment[];
  undoStack: readonly SeatEditUndoEntry[];
  /** They come back when the change that laid them aside is taken back. */
  undoAside: readonly SeatEditUndoEntry[];
  selection: SeatSelection;
  /** What came of the last move by hand. */
  adjustment: AdjustmentMessage | null;

  // The saved versions
  currentPlan: CurrentPlanState;
  snapshots: readonly SeatSnapshot[];
  /** Instead of the draft the plan in use is shown, or the chosen snapshot. */
  viewingSaved: boolean;
  selectedSnapshotId: string | null;
  /** Typed for the next save. */
  planName: string;
  savedPlanName: string;
  save: SeatingSaveState;
  profile: SeatingProfileState;

  // What is remembered for the class, besides toggles, weights and rules
  temporaryLocks: TemporaryLock[];
  templates: SeatRuleTemplate[];
  rotationPlans: RotationPlan[];
  rotationPreview: RotationPreview | null;
  showGender: boolean;
  showRowNumbers: boolean;
  showColumnNumbers: boolean;
  groupedShape: SeatGroupingShape;
  groupedSeatsPerGroup: number;

  // The desks of a functional room
  deskEditMode: boolean;
  selectedDeskId: string | null;
  deskMessage: string;

  /** The teacher has acted: no late answer changes what she sees. */
  touched: boolean;
  /** The draft holds her own work: nothing is worked out anew by itself. */
  edited: boolean;
}

export interface GenerationProgress {
  completedCandidates: number;
  totalCandidates: number;
}

export interface SeatEditUndoEntry {
  assignments: readonly SeatAssignment[];
  fixedSeats: FixedSeats;
}

export interface SeatSelection {
  /** Picked for a move of one. */
  source: { studentId: string; seatId: string } | null;
  line: { axis: 'row' | 'column'; index: number } | null;
  seatIds: readonly string[];
  /** Whether presses collect students. */
  mode: 'source' | null;
  /** What is being dragged from where. */
  drag: { seatId: string; group: readonly string[] } | null;
}

export const NO_SELECTION: SeatSelection = { source: null, line: null, seatIds: [], mode: null, drag: null };

interface AdjustmentMessage {
  text: string;
  /** Nothing was changed. */
  isRefusal?: boolean;
  /** The same without names, for when the class looks on. */
  discreet?: string;
}

export type CurrentPlanState =
  | { kind: 'loading' }
  | { kind: 'ready'; record: SeatingPlanRecord }
  | { kind: 'error'; message: string; status?: number | null };

export type SeatingSaveState =
  | { kind: 'idle' }
  | { kind: 'saving' }
  | { kind: 'success'; message: string }
  | { kind: 'error'; message: string; status?: number | null };

export interface SeatingProfileState {
  kind: 'idle' | 'loading' | 'ready' | 'error';
  message: string;
}

/** The round of a rotation plan that is shown. */
export interface RotationPreview {
  planId: string;
  roundId: string;
  /** The draft as it stood, which comes back when the plan is deleted. */
  before: SeatingDraft;
  input: SeatingSolverInput;
  result: SeatingResult;
}

/** What happens to a draft. */
export type DraftStep = (draft: SeatingDraft) => SeatingDraft;

/** The draft's input with these changes, by the rules and locks as they are now. */
export const rebuildDraftInput = (draft: SeatingDraft, options?: InputRebuildOptions): SeatingSolverInput =>
  rebuildWithRuleSettings(draft.input, draft, options);

export const isBusy = ({ progress, profile, save }: SeatingDraft): boolean =>
  progress !== null || profile.kind === 'loading' || save.kind === 'saving';

/** Students were moved by hand, and a new arrangement would replace that. */
export const hasUnsavedEdits = ({ result, assignmentsMade }: SeatingDraft): boolean =>
  assignmentKey(result?.assignments ?? []) !== assignmentKey(assignmentsMade);

/** Seats can be moved on the chart. */
export const isEditable = (draft: SeatingDraft): boolean =>
  !draft.viewingSaved && !isBusy(draft) && draft.result?.status === 'feasible';

// An input takes effect

export const STALE_NOTICE = '规则或布局已修改；生成新方案后才能保存。';

/** Locks travel with the students, but for temporary ones, and seeds say nothing of the rules: both are left out. */
function taskOf({ request, layout }: SeatingSolverInput): string {
  const { studentIds, strategyWeights, emptySeatStrategy, emptySeatZone, profileSnapshotId } = request;
  const rules = request.constraints.filter((rule) => rule.type !== 'fixed_seat' || isTemporaryLockConstraint(rule));
  return JSON.stringify([
    layout,
    rules,
    studentIds,
    strategyWeights,
    emptySeatStrategy,
    emptySeatZone,
    profileSnapshotId,
  ]);
}

/**
 * A change of room, rules or seed. With `regenerate` a run follows that brings a new arrangement; otherwise the present
 * one stays and can't be saved until the change is taken back.
 */
export const inputApplied =
  (input: SeatingSolverInput, { regenerate = true, keepUndo = false } = {}): DraftStep =>
  (draft) => {
    const history = historyFromSnapshots(draft.snapshots);
    const next: SeatingDraft = {
      ...draft,
      input: withUpdatedHistory(input, history) ?? input,
      candidates: [],
      candidateIndex: 0,
      progress: null,
      notice: null,
      rotationPreview: null,
      viewingSaved: false,
      selectedSnapshotId: null,
      selection: NO_SELECTION,
      adjustment: null,
      save: { kind: 'idle' },
      touched: true,
      edited: true,
    };
    if (regenerate) return { ...next, ...withoutEdits(draft.result), madeFor: null };
    const edits = [...draft.undoAside, ...draft.undoStack];
    if (draft.madeFor === taskOf(input)) return { ...next, undoStack: edits, undoAside: [] };
    const stale = { ...next, notice: STALE_NOTICE };
    return keepUndo ? stale : { ...stale, undoStack: [], undoAside: edits };
  };

// A run

export const runStarted =
  (totalCandidates: number): DraftStep =>
  (draft) => ({ ...draft, progress: { completedCandidates: 0, totalCandidates }, notice: null });

export const runProgressed =
  (progress: GenerationProgress): DraftStep =>
  (draft) => ({ ...draft, progress });

/** The arrangement is again what it was before rounds were shown, with all that was moved by hand. */
export const previewEnded: DraftStep = (draft) => {
  if (!draft.rotationPreview) return draft;
  const { input, result, candidates, candidateIndex, notice, madeFor } = draft.rotationPreview.before;
  const { assignmentsMade, undoStack, undoAside, viewingSaved, selectedSnapshotId } = draft.rotationPreview.before;
  return {
    ...selectionCleared(draft),
    ...{ input, result, candidates, candidateIndex, notice, madeFor },
    ...{ assignmentsMade, undoStack, undoAside, viewingSaved, selectedSnapshotId },
    rotationPreview: null,
    save: { kind: 'idle' },
  };
};

/** The best comes first and is shown. `input` when the run had another one than the draft. */
export const candidatesArrived =
  (candidates: readonly SeatingResult[], input?: SeatingSolverInput): DraftStep =>
  (draft) => {
    const result = candidates[0] ?? null;
    const madeFor = taskOf(input ?? draft.input);
    return {
      ...draft,
      ...withoutEdits(result),
      input: input ?? draft.input,
      result,
      candidates,
      candidateIndex: 0,
      progress: null,
      madeFor,
    };
  };

const withoutEdits = (result: SeatingResult | null) => ({
  assignmentsMade: result?.assignments ?? [],
  undoStack: [],
  undoAside: [],
});

/** The former arrangement stays on the screen. Only a new one can be saved. */
export const runEnded =
  (notice: string): DraftStep =>
  (draft) => ({ ...draft, progress: null, notice, madeFor: null });

/** The plan can't rest on private profiles any longer. */
export const profileExpired: DraftStep = (draft) => ({
  ...draft,
  input: rebuildDraftInput(draft, { profileSnapshot: null }),
  candidates: [],
  candidateIndex: 0,
  save: draft.save.kind === 'saving' ? { kind: 'idle' } : draft.save,
  ...(draft.edited && { notice: '画像授权已到期；请重新生成后再保存。', madeFor: null }),
  profile: {
    kind: 'error',
    message: draft.edited
      ? '画像授权已到期，当前手动排布保留；请重新生成后再保存。'
      : '画像授权已到期，已自动恢复基础排座。',
  },
});

export const candidateChosen =
  (index: number): DraftStep =>
  (draft) => {
    const result = draft.candidates[index];
    if (!result) return draft;
    return {
      ...selectionCleared(draft),
      ...withoutEdits(result),
      result,
      candidateIndex: index,
      save: { kind: 'idle' },
      touched: true,
      edited: true,
    };
  };

/** A saved version becomes the draft as it stands. `notice` when today's rules forbid it: a legal move takes that away. */
export const versionOpened =
  (input: SeatingSolverInput, result: SeatingResult, notice: string | null, text: string): DraftStep =>
  (draft) => ({
    ...inputApplied(input, { regenerate: false })(draft),
    ...withoutEdits(result),
    result,
    notice,
    madeFor: taskOf(input),
    adjustment: { text },
  });

// Work by hand

export const selectionCleared: DraftStep = (draft) => ({ ...draft, selection: NO_SELECTION, adjustment: null });

export const refused =
  (text: string, discreet = text): DraftStep =>
  (draft) => ({ ...draft, adjustment: { text, discreet, isRefusal: true } });

/** The teacher moved, locked or freed somebody. `input` has the locks as they are now. */
export const seatsEdited =
  (input: SeatingSolverInput, assignments: readonly SeatAssignment[], text: string): DraftStep =>
  (draft) => {
    if (!draft.result) return draft;
    const before = {
      assignments: draft.result.assignments,
      fixedSeats: fixedSeatMap(draft.input.request.constraints),
    };
    return { ...rearranged(draft, input, assignments, text), undoStack: [...draft.undoStack, before] };
  };

export const lastEditUndone: DraftStep = (draft) => {
  const last = draft.undoStack.at(-1);
  if (!last) return draft;
  const input = rebuildDraftInput(draft, { fixedSeats: last.fixedSeats });
  const text = '已撤销上一次调整，位置与锁座已恢复；草稿尚未保存。';
  return { ...rearranged(draft, input, last.assignments, text), undoStack: draft.undoStack.slice(0, -1) };
};

/** Score and seed stay those of the run. */
const rearranged = (
  draft: SeatingDraft,
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  text: string,
): SeatingDraft => ({
  ...draft,
  input,
  result: draft.result && { ...draft.result, assignments: [...assignments] },
  candidates: [],
  candidateIndex: 0,
  notice: draft.notice !== null && draft.madeFor === taskOf(input) ? null : draft.notice,
  selection: NO_SELECTION,
  adjustment: { text },
  save: { kind: 'idle' },
  touched: true,
  edited: true,
});
