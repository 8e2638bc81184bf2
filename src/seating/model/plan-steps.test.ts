/*
 * These tests run the steps that read, show, save and delete plans on a draft in memory, with no
 * service involved. A step is a function from draft to draft, and `after` chains several of them
 * from one shared `start`. What the teacher would see is read through `shownPlanOf`; the rest is
 * checked on the draft itself. As `start` and `plan` serve every test, steps must return new
 * drafts and leave the old ones alone.
 */
import { expect, test } from 'vitest';
import type { SeatingPlanRecord } from '#roster/contract/seating-plan.ts';
import type { RotationPlan } from '#shell/preferences/model/seating-rules.ts';
import {
  planNotRead,
  planRead,
  planReadAgain,
  planSaved,
  roundRefusal,
  savedShown,
  snapshotDeleted,
  snapshotShown,
} from './plan-steps.ts';
import { buildSeatingPlan } from './saved-plan.ts';
import { groupLayoutSeats } from './seat-layout.ts';
import { createSeatSnapshot, type SeatSnapshot } from './seat-snapshots.ts';
import {
  candidatesArrived,
  type DraftStep,
  hasUnsavedEdits,
  previewEnded,
  rebuildDraftInput,
  type SeatingDraft,
  seatsEdited,
} from './seating-draft.ts';
import { shownPlanOf } from './shown-plan.ts';
import { solveSeating } from './solve-seating.ts';
import type { SeatAssignment, SeatingResult } from './solver-records.ts';
import { buildDraft } from './testing-draft.ts';

const start = buildDraft();
const plan = buildSeatingPlan(start.input, start.result as SeatingResult);
const time = '2026-07-24T00:00:00Z';
/**
 * Records differ only in their version, so a label such as v4 tells which one was taken.
 */
const record = (version: number): SeatingPlanRecord => ({
  id: 'plan',
  classId: 'class',
  version,
  plan,
  createdAt: time,
  updatedAt: time,
});
const snapshot = (version: number, name = '') => createSeatSnapshot(record(version) as SeatSnapshot['record'], name);
/**
 * Steps apply from left to right, each to the draft that the one before returned.
 */
const after = (...steps: DraftStep[]) => steps.reduce((draft, step) => step(draft), start);
/**
 * Stands for a save refused with status 409, the state in which `planReadAgain` explains the newer
 * version.
 */
const conflict: DraftStep = (draft) => ({ ...draft, save: { kind: 'error', message: '', status: 409 } });
/** The first two change places. */
const edited: DraftStep = (draft) => {
  const [one, other, ...others] = (draft.result as SeatingResult).assignments as [SeatAssignment, SeatAssignment];
  const swapped = [{ ...one, seatId: other.seatId }, { ...other, seatId: one.seatId }, ...others];
  return seatsEdited(draft.input, swapped, '')(draft);
};

// While the draft is untouched, version 4 replaces 3. In the last row `savedShown(false)` marks it
// as touched, so the later read changes nothing and the draft stays on the screen.
test.each<[string, DraftStep[], string]>([
  ['a class without a plan', [planRead({ classId: 'class', version: 0, plan: null })], '未保存草稿'],
  ['the plan that this browser remembers', [planRead(record(3))], '当前 v3'],
  ['and a newer one of the service', [planRead(record(3)), planRead(record(4))], '当前 v4'],
  ['which can no longer be asked', [planRead(record(3)), planNotRead('暂时无法读取')], '当前 v3'],
  ['the draft once she works on it', [planRead(record(3)), savedShown(false), planRead(record(4))], '未保存草稿'],
])('the page shows %s', (_, steps, label) => {
  expect(shownPlanOf(after(...steps)).label).toBe(label);
});

test('a newer plan that nobody asked for does not become the one that a save replaces', () => {
  const working = after(planRead(record(3)), savedShown(false), planRead(record(4)));
  expect(working.currentPlan).toMatchObject({ record: { version: 3 } });
  // Reading again takes version 4 even though the draft is touched. The failed save goes back to
  // idle, and as the teacher is looking at the draft, the notice goes into `adjustment`.
  const told = planReadAgain(record(4))(conflict(working));
  expect(told).toMatchObject({ currentPlan: { record: { version: 4 } }, save: { kind: 'idle' }, viewingSaved: false });
  expect(told.adjustment?.text).toContain('v4');
});

test('a confirmed save uses up what took part in it, closes the round and leaves nothing unsaved', () => {
  const expiring = { strength: 'preferred' as const, subject: { kind: 'class' as const, ids: [] } };
  // Two rounds on consecutive days, neither completed, so the second has to wait for the first.
  const rotationPlans: RotationPlan[] = [
    {
      id: 'p',
      name: '十月',
      createdAt: time,
      rounds: ['1', '2'].map((id) => ({ id, scheduledFor: `2026-10-0${id}`, seed: 1, searchBudget: 1 })),
    },
  ];
  // The spaces around the name test the trimming. The rule `once` covers the class, while
  // `elsewhere` names a student outside it and so must not be used up.
  const withRules: SeatingDraft = {
    ...edited(start),
    planName: ' 期中 ',
    rotationPlans,
    customRules: [
      {
        ...expiring,
        id: 'once',
        condition: { kind: 'staggered-rows', parameters: {} },
        expiry: { kind: 'once' },
      },
      {
        ...expiring,
        id: 'elsewhere',
        subject: { kind: 'student', ids: ['gone'] },
        condition: { kind: 'minimize-changes', parameters: {} },
        expiry: { kind: 'rotationsRemaining', remaining: 2 },
      },
    ],
  };
  // `planSaved` takes the applied rules from the constraints in `input`, so the input has to be
  // rebuilt after the rules are added.
  const sent: SeatingDraft = { ...withRules, input: rebuildDraftInput(withRules) };
  const preview = { planId: 'p', before: sent, input: sent.input, result: start.result as SeatingResult };
  expect(roundRefusal({ ...sent, rotationPreview: { ...preview, roundId: '2' } })).toMatch(/更早的轮次/);
  const round: SeatingDraft = { ...sent, rotationPreview: { ...preview, roundId: '1' } };
  // The first round has no earlier ones, and a check over an empty list passes.
  expect(roundRefusal(round)).toBeNull();

  expect(hasUnsavedEdits(round)).toBe(true);
  const made = snapshot(2, round.planName);
  const saved = planSaved(round, record(2), made)(round);
  // Only the rule that took part is stamped with the snapshot; the same holds for the round that
  // was saved, below.
  expect(saved.customRules.map(({ lastAppliedSnapshotId }) => lastAppliedSnapshotId)).toEqual([made.id, undefined]);
  expect(saved.rotationPlans[0]?.rounds.map(({ completedSnapshotId }) => completedSnapshotId)).toEqual([
    made.id,
    undefined,
  ]);
  expect(saved).toMatchObject({
    viewingSaved: true,
    rotationPreview: null,
    undoStack: [],
    snapshots: [{ name: '期中' }],
    save: { message: '已保存“期中”（版本 2）。' },
    planName: '',
  });
  // The name now differs from the one that was sent, so it is kept for the next plan. In the case
  // above they were equal and the field was emptied.
  const typedMeanwhile = planSaved(round, record(2), made)({ ...round, planName: '下一周' });
  expect(typedMeanwhile.planName).toBe('下一周');
  expect(hasUnsavedEdits(saved)).toBe(false);
});

test('after the preview of a round all is as it was, and what was moved by hand can still be taken back', () => {
  const before = edited(start);
  // Another seed gives the preview an input of its own, distinct from the draft it has to return
  // to.
  const input = rebuildDraftInput(before, { seed: 9 });
  const result = solveSeating(input);
  const shown: SeatingDraft = {
    ...candidatesArrived([result], input)(before),
    rotationPreview: { planId: 'p', roundId: '1', before, input, result },
  };
  // Arriving candidates empty the undo stack, so the earlier moves survive only in `before`.
  expect(shown.undoStack).toEqual([]);
  // The whole draft comes back, undo stack included; only the notice in `adjustment` is cleared.
  expect(previewEnded(shown)).toEqual({ ...before, adjustment: null });
});

test('a saved class is shown in groups of the size that the page says, unless it was saved in others', () => {
  const grouped: SeatingDraft = {
    ...after(planRead(record(1))),
    mode: 'grouped',
    groupedShape: 'row',
    groupedSeatsPerGroup: 3,
  };
  // The last character of the group id is enough to tell the groups apart in a class this small.
  const groupsOf = (draft: SeatingDraft) => shownPlanOf(draft).layout.seats.map(({ groupId }) => groupId?.slice(-1));
  // Six seats at three to a group make two groups.
  expect(groupsOf(grouped).join('')).toBe('111222');
  // Saved in groups of one, the six seats keep six groups, whatever size the page is set to.
  const cut = { ...plan, layout: groupLayoutSeats(plan.layout, 1) };
  const inOthers = planRead({ ...record(1), plan: cut } as SeatingPlanRecord)({ ...start, mode: 'grouped' });
  expect(groupsOf(inOthers).join('')).toBe('123456');
});

test('in the functional room nobody is held to a seat of the classroom', () => {
  const [{ studentId, seatId } = { studentId: '', seatId: '' }] = plan.generation.assignments;
  // The seat is one the student already has in the plan, so the lock and the saved assignments
  // agree.
  const locked = rebuildDraftInput(start, { fixedSeats: { [studentId]: seatId } });
  const held = { ...record(1), plan: buildSeatingPlan(locked, start.result as SeatingResult) } as SeatingPlanRecord;
  const heldIn = (mode: SeatingDraft['mode']) => shownPlanOf(planRead(held)({ ...start, mode })).fixedSeatCount;
  expect([heldIn('chart'), heldIn('grouped'), heldIn('function-room')]).toEqual([1, 1, 0]);
});

test('who deletes the snapshot on the screen is back at her draft', () => {
  // The first pass only yields the snapshot as the draft keeps it; its id is then used to open and
  // delete it.
  const { snapshots } = after(planSaved(start, record(1), snapshot(1)));
  const [{ id } = { id: '' }] = snapshots;
  const looking = after(planSaved(start, record(1), snapshots[0] as SeatSnapshot), snapshotShown(id));
  // The snapshot was made without a name, so the label shows a generated one that begins with six
  // digits.
  expect(shownPlanOf(looking).status).toMatch(/^历史版本 · \d{6}座位快照 · v1（只读）$/);
  expect(snapshotDeleted(id)(looking)).toMatchObject({ viewingSaved: false, selectedSnapshotId: null, snapshots: [] });
});
