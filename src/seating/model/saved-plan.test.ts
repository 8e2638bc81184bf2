/*
 * Follows a seating plan from saving through preview to editing it again, with children who have
 * left, come back or joined since. One solved draft of six students serves as the source: a plan
 * is built from its input and result, then reopened for a chosen set of students. Locks get the
 * most attention, as lasting ones must return with the plan while temporary ones come from the
 * current settings. The draft is shared by the tests, so they change only copies of it.
 */
import { expect, test } from 'vitest';
import { seatPlan } from '#roster/contract/seating-plan.ts';
import type { TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { checkManualAssignment } from './hard-rules.ts';
import { buildSeatingPlan, savedPlanToPreview, seatNewcomers, startEditFromSavedPlan } from './saved-plan.ts';
import { rebuildDraftInput } from './seating-draft.ts';
import { solveSeating } from './solve-seating.ts';
import { fixedSeatMap, rebuildSeatingInput, strategyWeightsFromToggles } from './solver-input.ts';
import type { SeatAssignment, SeatingResult } from './solver-records.ts';
import { STRATEGY_PRESETS } from './strategy-presets.ts';
import { applyStrategyPreset } from './strategy-settings.ts';
import { buildClass, buildDraft } from './testing-draft.ts';

const draft = buildDraft({ students: buildClass(6) });
const { input } = draft;
const made = draft.result as SeatingResult;
/**
 * Empty text stands for a student without a seat, which spares the callers a check.
 */
const seatOf = (assignments: readonly SeatAssignment[], id: string) =>
  assignments.find(({ studentId }) => studentId === id)?.seatId ?? '';

test('only a whole plan is saved, with copies of all that it says', () => {
  expect(() => buildSeatingPlan(input, { ...made, status: 'infeasible', assignments: [] })).toThrow(
    '存在硬约束冲突时不能保存座位方案',
  );
  // A thousand satisfied rules go in and a hundred are kept, so the record of a plan stays
  // bounded.
  const plan = buildSeatingPlan(input, { ...made, satisfiedConstraints: Array(1000).fill('rule') });
  expect(plan.generation.satisfiedConstraints).toHaveLength(100);
  expect(plan.generation).not.toHaveProperty('score');
  const seat = plan.layout.seats[0];
  // Switching off a seat in the plan must not reach the layout that the draft still uses.
  if (seat) seat.active = false;
  expect(input.layout.seats[0]?.active).toBe(true);
});

test.each(STRATEGY_PRESETS.map(({ id }) => id))('a plan made with the preset %s can be saved', (preset) => {
  // The ids have the form of a UUID, unlike the short ones elsewhere, because this plan has to
  // pass the schema of saved plans.
  const students = buildClass(45, (index) => ({ id: `00000000-0000-4000-8000-${String(index).padStart(12, '0')}` }));
  // Only the settings of the preset are laid over the new draft; its 45 students stay.
  const opened = { ...buildDraft({ students }), ...applyStrategyPreset(draft, preset)?.settings };
  const { algorithmRules, algorithmWeights } = opened;
  const strategyWeights = strategyWeightsFromToggles(algorithmRules, algorithmWeights);
  const asked = rebuildDraftInput(opened, { seatingRules: algorithmRules, strategyWeights });
  const plan = buildSeatingPlan(asked, solveSeating(asked));
  // The plan goes through JSON as it would when stored. Equal data afterwards means that the
  // schema neither refuses nor strips anything the plan holds.
  expect(seatPlan().safeParse(JSON.parse(JSON.stringify(plan)))).toEqual({ success: true, data: plan });
});

test('a saved plan is shown as it stands, without those who have left', () => {
  const plan = buildSeatingPlan(input, made);
  // Four of the six have left. Their seats stay in the layout and only their assignments go.
  const preview = savedPlanToPreview({ plan }, new Set(['s1', 's2']));
  expect(preview?.layout).toEqual(input.layout);
  expect(preview?.result).toMatchObject({ status: 'feasible', seed: made.seed });
  expect(preview?.result.assignments.map(({ studentId }) => studentId).sort()).toEqual(['s1', 's2']);
  expect(savedPlanToPreview({ plan: null })).toBeNull();
});

test('lasting locks come back with the plan, and no others', () => {
  const [a, b] = [seatOf(made.assignments, 's1'), seatOf(made.assignments, 's2')];
  // As the solver marks them, and as they stay when the child was moved or the temporary lock has ended.
  const assignments = made.assignments.map((one) => ({ ...one, locked: true, source: 'fixed-seat' as const }));
  // Everybody is marked as locked in the result, but only s1 has a fixed seat in the request. The
  // saved mark must follow the request, so one is left.
  const plan = buildSeatingPlan(rebuildSeatingInput(input, { fixedSeats: { s1: a } }), { ...made, assignments });
  expect(plan.generation.assignments.filter(({ locked }) => locked).map(({ studentId }) => studentId)).toEqual(['s1']);
  const temporary = {
    id: 'lock',
    kind: 'fixed-seat',
    studentIds: ['s2'],
    seatId: b,
    expiry: { kind: 'once' },
  } as const;
  // The current input has the seed 99, and the reopened one must take the seed of the plan
  // instead.
  const start = startEditFromSavedPlan(
    rebuildSeatingInput(input, { seed: 99 }),
    { plan },
    new Set(['s1', 's2', 's3']),
    {
      customRules: [],
      temporaryLocks: [{ ...temporary, studentIds: ['s2'] }],
    },
  );
  expect(start?.input.request).toMatchObject({ seed: made.seed, profileSnapshotId: null });
  expect(start?.input.request.studentIds.sort()).toEqual(['s1', 's2', 's3']);
  // s2 is held by the temporary lock alone. It has a constraint of its own, put last, and must not
  // turn up among the lasting seats.
  expect(fixedSeatMap(start?.input.request.constraints ?? [])).toEqual({ s1: a });
  expect(start?.input.request.constraints.at(-1)?.id).toBe('temporary-lock:lock');
  // In the result both kinds of lock mark the student as held.
  const held = start?.result.assignments.filter(({ locked }) => locked).map(({ studentId }) => studentId);
  expect(held?.sort()).toEqual(['s1', 's2']);
});

test('older plans mark temporary locks too: those that still stand do not last', () => {
  const [a, b] = [seatOf(made.assignments, 's1'), seatOf(made.assignments, 's2')];
  // Both students are marked in this plan. Since s2 still has a temporary lock on the same seat,
  // only s1 may come back as lasting.
  const plan = buildSeatingPlan(rebuildSeatingInput(input, { fixedSeats: { s1: a, s2: b } }), made);
  const lock = { id: 'lock', kind: 'fixed-seat', studentIds: ['s2'], seatId: b, expiry: { kind: 'once' } } as const;
  // `as const` makes the list of students read-only, so a fresh one is put in its place.
  const temporaryLocks = [{ ...lock, studentIds: ['s2'] }];
  const start = startEditFromSavedPlan(input, { plan }, new Set(['s1', 's2']), { temporaryLocks });
  expect(fixedSeatMap(start?.input.request.constraints ?? [])).toEqual({ s1: a });
});

test('a plan of the classroom takes away no lock of the functional room, and says so when it breaks one', () => {
  const [own, other] = [seatOf(made.assignments, 's1'), seatOf(made.assignments, 's2')];
  const plan = buildSeatingPlan(input, made);
  // s1 is locked where the plan has it, but s3 is locked to the seat of s2. Both locks must stay,
  // and the one that the plan breaks is the single conflict reported below.
  const fixedSeats = { s1: own, s3: other };
  const start = startEditFromSavedPlan(input, { plan }, new Set(['s1', 's2', 's3']), { fixedSeats }, true);
  expect(fixedSeatMap(start?.input.request.constraints ?? [])).toEqual(fixedSeats);
  expect(start && checkManualAssignment(start.input, start.result.assignments)).toHaveLength(1);
});

test('who is back from a long leave has the seat that was locked, unless it is somebody else’s', () => {
  const plan = buildSeatingPlan(input, made);
  // Only three are present at first, so the seats of s4, s5 and s6 are free when those come back.
  const start = startEditFromSavedPlan(input, { plan }, new Set(['s1', 's2', 's3']));
  if (!start) throw new Error('no plan');
  const [own, taken] = [seatOf(made.assignments, 's6'), seatOf(made.assignments, 's1')];
  const seatId = seatOf(made.assignments, 's5');
  const temporaryLocks: TemporaryLock[] = [
    { id: 'lock', kind: 'fixed-seat', studentIds: ['s4'], seatId, expiry: { kind: 'once' } },
  ];
  // Three cases at once: s4 has a temporary lock on the former seat of s5, s5 is locked to the
  // seat where s1 sits, and s6 to its own old seat.
  const settings = { fixedSeats: { s5: taken, s6: own }, temporaryLocks };
  const back = seatNewcomers(start, ['s1', 's2', 's3', 's4', 's5', 's6'], settings);
  // s5 counts twice: as displaced, for its locked seat is taken, and as seated, for it gets
  // another free one.
  expect(back).toMatchObject({ held: ['s4', 's6'], seated: ['s5'], displaced: ['s5'], unseated: [] });
  // The lock of s5 is not among the constraints. With it the check at the end would find a
  // conflict, as s1 keeps the seat.
  expect(fixedSeatMap(back.input.request.constraints)).toEqual({ s6: own });
  expect([seatOf(back.result.assignments, 's6'), seatOf(back.result.assignments, 's1')]).toEqual([own, taken]);
  expect(checkManualAssignment(back.input, back.result.assignments)).toEqual([]);
});

test('children who joined since the save get free seats', () => {
  const plan = buildSeatingPlan(input, made);
  const start = startEditFromSavedPlan(input, { plan }, new Set(['s1', 's2', 's3', 's4']));
  if (!start) throw new Error('no plan');
  const { seated, unseated, result, ...rest } = seatNewcomers(start, ['s1', 's2', 's3', 's4', 's5', 's6']);
  expect([seated, unseated]).toEqual([['s5', 's6'], []]);
  // Those already seated keep their places and their order; newcomers are added behind them.
  expect(result.assignments.slice(0, 4)).toEqual(start.result.assignments);
  expect(checkManualAssignment(rest.input, result.assignments)).toEqual([]);

  // With all seats switched off there is no room for anybody new.
  const full = { ...start.input.layout, seats: start.input.layout.seats.map((seat) => ({ ...seat, active: false })) };
  const without = seatNewcomers({ ...start, input: rebuildSeatingInput(start.input, { layout: full }) }, ['s5']);
  expect(without.unseated).toEqual(['s5']);
  // Whoever finds no seat is not added to the request either, so it still names the four from
  // before.
  expect(without.input.request.studentIds).toHaveLength(4);
});
