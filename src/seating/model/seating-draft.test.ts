/*
 * Checks the seating draft by running steps one after another from a shared starting draft and
 * looking at the notice, the undo stack and whether there are unsaved edits. The helper steps
 * imitate what happens on the page: a swap, a seat switched on or off, other weights, a temporary
 * lock, a new run. Most cases turn on one question: do room and rules still match those the
 * arrangement was made for? If so it can be saved and edits laid aside come back; if not, a notice
 * stands in the way.
 */
import { expect, test } from 'vitest';
import type { TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { swapOrMoveSeat } from './manual-adjustment.ts';
import { buildClassroomLayout } from './seat-layout.ts';
import {
  candidateChosen,
  candidatesArrived,
  type DraftStep,
  hasUnsavedEdits,
  inputApplied,
  isEditable,
  lastEditUndone,
  profileExpired,
  rebuildDraftInput,
  runEnded,
  runStarted,
  type SeatingDraft,
  STALE_NOTICE,
  seatsEdited,
  versionOpened,
} from './seating-draft.ts';
import { fixedSeatMap } from './solver-input.ts';
import type { SeatingResult } from './solver-records.ts';
import { buildClass, buildDraft } from './testing-draft.ts';

// A room with three seats to spare, so that one can be switched off.
const start = buildDraft({ students: buildClass(6), memory: { layout: buildClassroomLayout(3, 3) } });
/**
 * Each step gets the draft that the one before returned. `start` can serve all tests because steps
 * build new drafts and leave it as it is.
 */
const after = (...steps: DraftStep[]) => steps.reduce((draft, step) => step(draft), start);
const seats = ({ result }: SeatingDraft) =>
  new Map(result?.assignments.map(({ studentId, seatId }) => [studentId, seatId]) ?? []);

/** The first two students change places. */
const swap: DraftStep = (draft) => {
  const [first, second] = draft.result?.assignments ?? [];
  const moved = swapOrMoveSeat(
    draft.input.layout,
    draft.result?.assignments ?? [],
    first?.seatId ?? '',
    second?.seatId ?? '',
  );
  // A refused move fails the test here, instead of passing on a draft in which nothing happened.
  if (!moved.ok) throw new Error(moved.message);
  return seatsEdited(draft.input, moved.assignments, '已交换两名学生，方案尚未保存。')(draft);
};
/**
 * Toggles the first seat on which nobody sits. A swap leaves the same seats taken, so a second
 * press finds the same seat and restores the layout exactly.
 */
const pressFreeSeat: DraftStep = (draft) => {
  const taken = new Set(seats(draft).values());
  const free = draft.input.layout.seats.find(({ seatId }) => !taken.has(seatId))?.seatId;
  const layout = {
    ...draft.input.layout,
    seats: draft.input.layout.seats.map((seat) => (seat.seatId === free ? { ...seat, active: !seat.active } : seat)),
  };
  return inputApplied(rebuildDraftInput(draft, { layout }), { regenerate: false })(draft);
};
const otherWeights: DraftStep = (draft) => {
  const { strategyWeights } = draft.input.request;
  const input = rebuildDraftInput(draft, { strategyWeights: { ...strategyWeights, talking: 1 } });
  return inputApplied(input, { regenerate: false, keepUndo: true })(draft);
};
const withTemporaryLocks =
  (...temporaryLocks: TemporaryLock[]): DraftStep =>
  (draft) => {
    // The locks must be in the draft before the input is rebuilt, because the rebuild reads them
    // from there. The step then continues from `locked`, or the draft would lose them again.
    const locked = { ...draft, temporaryLocks };
    return inputApplied(rebuildDraftInput(locked), { regenerate: false })(locked);
  };
const lock: TemporaryLock = {
  id: 'l',
  kind: 'fixed-seat',
  studentIds: ['s1'],
  seatId: 'R3C3',
  expiry: { kind: 'once' },
};
/**
 * With `regenerate` left at its default, the edits are dropped at once and the seats on screen
 * become the new baseline, even before a run brings a result.
 */
const anew: DraftStep = (draft) => inputApplied(rebuildDraftInput(draft, { seed: 2 }))(draft);
const arrives: DraftStep = (draft) => candidatesArrived([start.result as SeatingResult])(draft);

// Unsaved edits are judged by comparing seats, not by the length of the undo stack: two swaps
// leave 2 entries but nothing unsaved. With a swap between two presses, the first entry is laid
// aside, the second is added while the plan is stale, and the last press joins them to 2. After a
// cancelled run the draft no longer remembers what it was made for, so switching the seat back
// can't lift the notice.
test.each<[string, DraftStep[], { notice: string | null; undo: number; unsaved: boolean }]>([
  ['the first plan', [], { notice: null, undo: 0, unsaved: false }],
  ['a swap', [swap], { notice: null, undo: 1, unsaved: true }],
  ['a swap and back by hand', [swap, swap], { notice: null, undo: 2, unsaved: false }],
  ['a swap undone', [swap, lastEditUndone], { notice: null, undo: 0, unsaved: false }],
  ['a seat switched off after it', [swap, pressFreeSeat], { notice: STALE_NOTICE, undo: 0, unsaved: true }],
  ['and on again', [swap, pressFreeSeat, pressFreeSeat], { notice: null, undo: 1, unsaved: true }],
  ['with a swap in between', [swap, pressFreeSeat, swap, pressFreeSeat], { notice: null, undo: 2, unsaved: false }],
  [
    'private profiles that run out after a swap',
    [swap, profileExpired],
    { notice: '画像授权已到期；请重新生成后再保存。', undo: 1, unsaved: true },
  ],
  ['other weights after a swap', [swap, otherWeights], { notice: STALE_NOTICE, undo: 1, unsaved: true }],
  ['a temporary lock', [withTemporaryLocks(lock)], { notice: STALE_NOTICE, undo: 0, unsaved: false }],
  [
    'a temporary lock that is gone again',
    [withTemporaryLocks(lock), withTemporaryLocks()],
    { notice: null, undo: 0, unsaved: false },
  ],
  ['a new plan under way', [swap, anew, runStarted(1)], { notice: null, undo: 0, unsaved: false }],
  ['a new plan', [swap, anew, runStarted(1), arrives], { notice: null, undo: 0, unsaved: false }],
  ['a new plan cancelled', [anew, runStarted(1), runEnded('已取消')], { notice: '已取消', undo: 0, unsaved: false }],
  [
    'a seat switched off and on after that',
    [anew, runEnded('已取消'), pressFreeSeat, pressFreeSeat],
    { notice: STALE_NOTICE, undo: 0, unsaved: false },
  ],
])('%s', (_, steps, expected) => {
  const draft = after(...steps);
  expect({
    notice: draft.notice,
    undo: draft.undoStack.length,
    unsaved: hasUnsavedEdits(draft),
  }).toEqual(expected);
});

test('undoing brings back seats and locks', () => {
  const [first] = start.result?.assignments ?? [];
  const locked: DraftStep = (draft) => {
    // The student is locked where they already sit. This adds an undo entry but moves nobody, so
    // it doesn't count as an unsaved edit.
    const input = rebuildDraftInput(draft, { fixedSeats: { [first?.studentId ?? '']: first?.seatId ?? '' } });
    return seatsEdited(input, draft.result?.assignments ?? [], '已锁定当前座位')(draft);
  };
  const edited = after(locked, swap);
  expect(hasUnsavedEdits(after(locked))).toBe(false);
  const undone = after(locked, swap, lastEditUndone);
  expect(seats(undone)).toEqual(seats(start));
  // The undo entry of the swap was taken after the lock, so one undo restores the seats and keeps
  // the lock. Only the second undo frees the student.
  expect(fixedSeatMap(undone.input.request.constraints)).toEqual(fixedSeatMap(after(locked).input.request.constraints));
  expect(fixedSeatMap(after(locked, swap, lastEditUndone, lastEditUndone).input.request.constraints)).toEqual({});
  expect(edited.result?.score).toBe(start.result?.score);
});

test('the chart keeps its seats while students move, so that only their cards are drawn anew', () => {
  // `toBe` asks for the very same layout object: an equal copy would fail, although undoing
  // rebuilds the input.
  expect(after(swap, lastEditUndone).input.layout).toBe(start.input.layout);
});

test('of several proposals one is shown, without what was done by hand to another', () => {
  const best = start.result as SeatingResult;
  const other = { ...best, seed: 5 };
  const draft = after(candidatesArrived([best, other]), candidateChosen(1));
  expect(draft).toMatchObject({ candidateIndex: 1, result: { seed: 5 }, touched: true });
  // Index 2 lies past the two proposals, and the step then hands back the same draft, not a copy.
  expect(candidateChosen(2)(draft)).toBe(draft);
});

test('a saved version can be saved again at once, unless the rules forbid it', () => {
  const result = start.result as SeatingResult;
  const open = (notice: string | null) =>
    after(swap, versionOpened(start.input, result, notice, '已基于此版本开始编辑'));
  expect(open(null)).toMatchObject({ notice: null, undoStack: [], adjustment: { text: '已基于此版本开始编辑' } });
  expect(hasUnsavedEdits(open(null))).toBe(false);
  expect(open('此版本与当前限制规则不一致').notice).toBe('此版本与当前限制规则不一致');
});

test('students are moved only where nothing else is going on', () => {
  expect(isEditable(start)).toBe(true);
  expect(isEditable(after(runStarted(1)))).toBe(false);
  expect(isEditable({ ...start, viewingSaved: true })).toBe(false);
  expect(isEditable({ ...start, save: { kind: 'saving' } })).toBe(false);
  // Without a result there is no status to equal 'feasible', so a draft that isn't busy still
  // can't be edited.
  expect(isEditable({ ...start, result: null })).toBe(false);
});
