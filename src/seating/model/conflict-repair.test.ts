/*
 * Checks the repair of infeasible drafts from end to end, with the real solver and no mocks. A
 * saved plan is made from one set of rules, the rules are then changed until solving fails, and
 * the repair runs stage by stage on the draft that results. The expectations look at which lock
 * gave way, at what stays locked afterwards, and at the cases where planning must refuse.
 */
import { expect, test } from 'vitest';
import type { TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { planRepair, repaired, repairInput } from './conflict-repair.ts';
import { checkManualAssignment } from './hard-rules.ts';
import { buildSeatingPlan } from './saved-plan.ts';
import { candidatesArrived, rebuildDraftInput, type SeatingDraft } from './seating-draft.ts';
import { solveSeating } from './solve-seating.ts';
import { fixedSeatMap, type InputRebuildOptions } from './solver-input.ts';
import type { SeatingResult } from './solver-records.ts';
import { buildClass, buildDraft } from './testing-draft.ts';

const start = buildDraft({ students: buildClass(20) });
const apart = { notAdjacentPairs: [['s1', 's2']] as [string, string][] };
const once = (studentId: string, seatId: string): TemporaryLock => ({
  id: studentId,
  kind: 'fixed-seat',
  studentIds: [studentId],
  seatId,
  expiry: { kind: 'once' },
});

/** A class whose saved plan has `before` locked, and for which there is no plan since today's change. */
function impossible(before: InputRebuildOptions, today: InputRebuildOptions, temporaryLocks: TemporaryLock[] = []) {
  // `before` shapes only the plan that counts as saved. Today's input starts again from `start`,
  // so a lock of `before` that should still hold has to be repeated in `today`.
  const input = rebuildDraftInput(start, before);
  const plan = buildSeatingPlan(input, solveSeating(input));
  const currentPlan = { kind: 'ready', record: { classId: 'class', version: 1, plan } } as SeatingDraft['currentPlan'];
  const changed = {
    ...start,
    currentPlan,
    temporaryLocks,
    input: rebuildDraftInput({ ...start, temporaryLocks }, today),
  };
  const draft = candidatesArrived([solveSeating(changed.input)])(changed);
  // Guards the set-up itself: if today's rules could be solved, the tests below would prove
  // nothing about repair.
  expect(draft.result?.status).toBe('infeasible');
  return draft;
}

/**
 * Plays the caller's part: stages are solved in order, the first feasible one wins, and its index
 * goes into the seed. A refusal is thrown, so a test that expects a plan fails with the message.
 */
function repair(draft: SeatingDraft): SeatingDraft {
  const plan = planRepair(draft);
  if ('error' in plan) throw new Error(plan.error);
  for (const [index, stage] of plan.stages.entries()) {
    const input = repairInput(plan, stage, index);
    const result = solveSeating(input);
    if (result.status === 'feasible') return repaired(plan, stage, input, result)(draft);
  }
  throw new Error('not repaired');
}

test('of two locks that contradict each other one gives way, and the message says whose', () => {
  const draft = impossible({}, { ...apart, fixedSeats: { s1: 'R1C1', s2: 'R1C2' } });
  const { input, result, adjustment } = repair(draft);
  const { s1, s2 } = fixedSeatMap(input.request.constraints);
  // Which lock survives is left to the solver. Either outcome passes, but exactly one lock may
  // remain: with s1 still at R1C1, s2 must have none.
  expect([s1, s2]).toEqual(s1 ? ['R1C1', undefined] : [undefined, 'R1C2']);
  expect(adjustment?.text).toContain(`学生${s1 ? 2 : 1}的锁定已解除。`);
  expect(adjustment?.discreet).not.toContain('学生');
  expect(checkManualAssignment(input, (result as SeatingResult).assignments)).toEqual([]);
});

test('a temporary lock that gave way does not come back with the next change', () => {
  const fixedSeats = { s1: 'R1C1' };
  // The lock of s1 is in the saved plan and so is not new. Those of s2 and s3 are both new, but
  // only s2 sits beside s1, so only that one may go.
  const draft = impossible({ fixedSeats }, { ...apart, fixedSeats }, [once('s2', 'R1C2'), once('s3', 'R3C3')]);
  const done = repair(draft);
  expect(done.temporaryLocks.map(({ id }) => id)).toEqual(['s3']);
  // The other one holds until it ends, and no longer.
  expect(fixedSeatMap(done.input.request.constraints)).toMatchObject({ s1: 'R1C1', s4: expect.any(String) });
  expect(fixedSeatMap(done.input.request.constraints)).not.toHaveProperty('s3');
  expect(done.result?.assignments).toContainEqual(expect.objectContaining({ studentId: 's3', seatId: 'R3C3' }));
  // Rebuilding without further options stands for the next change. If the lock of s2 came back
  // here, the repaired seats would break it.
  expect(checkManualAssignment(rebuildDraftInput(done), done.result?.assignments ?? [])).toEqual([]);
});

// Both rows end in the same refusal by different ways. In the first, no lock is newer than the
// saved plan, so nothing can be lifted. In the second, the new lock of s1 could go, but the pair
// would still have to sit together and apart.
test.each<[string, InputRebuildOptions, InputRebuildOptions]>([
  [
    'locks that the saved plan has',
    { fixedSeats: { s1: 'R1C1', s2: 'R1C2' } },
    { ...apart, fixedSeats: { s1: 'R1C1', s2: 'R1C2' } },
  ],
  [
    'rules that contradict each other',
    {},
    { ...apart, fixedDeskMatePairs: apart.notAdjacentPairs, fixedSeats: { s1: 'R1C1' } },
  ],
])('%s are not for it to lift', (_, before, today) => {
  expect(planRepair(impossible(before, today))).toEqual({ error: expect.stringMatching(/^当前规则已确认无解/) });
});
