/*
 * Checks the steps of the seating chart by running them on one small, hand-made class and
 * comparing the room, drawn as a short string, with what is expected. Steps are functions from
 * draft to draft, so a scenario is a list of them applied one after another, starting from `start`
 * or from a draft derived from it. The tests cover moves and exchanges, locks, refusals, taking
 * back, saved versions that no longer fit the rules, and newcomers in a full class.
 */
import { expect, test } from 'vitest';
import { buildClassroomLayout } from '../../../model/seat-layout.ts';
import {
  type DraftStep,
  hasUnsavedEdits,
  lastEditUndone,
  rebuildDraftInput,
  type SeatingDraft,
  versionOpened,
} from '../../../model/seating-draft.ts';
import { fixedSeatMap } from '../../../model/solver-input.ts';
import type { SeatingResult, SeatLayout } from '../../../model/solver-records.ts';
import { buildClass, buildDraft } from '../../../model/testing-draft.ts';
import {
  dragStarted,
  isRoomPress,
  linePressed,
  lockToggled,
  newcomersSeated,
  seatPressed,
  seatsBoxed,
  seatsDropped,
} from './seat-steps.ts';

// Seven children in three rows: s1 to s3 in front, the last two seats free. s1 and s7 may not sit side by side.
const start = ((): SeatingDraft => {
  // The two seats beside the podium come last in `layout.seats`, after the nine of the grid;
  // `room` below relies on that order.
  const layout = buildClassroomLayout(3, 3, { podiumSideSeats: true });
  const opened = buildDraft({ students: buildClass(7), memory: { layout, notAdjacentPairs: [['s1', 's7']] } });
  const seats = layout.seats.map(({ seatId }) => seatId);
  // Seats are given out in list order instead of by the solver, so the expected strings are known
  // beforehand: `start` reads `123 456 7.. ..`.
  const assignments = opened.input.request.studentIds.map((studentId, index) => {
    return { studentId, seatId: seats[index] as string, locked: false, source: 'seeded-generator' } as const;
  });
  return versionOpened(opened.input, { ...(opened.result as SeatingResult), assignments }, null, '')(opened);
})();
/**
 * Each step gets the draft that the one before it returned. `start` is shared by all tests, so a
 * step must never change it in place.
 */
const after = (...steps: DraftStep[]) => steps.reduce((draft, step) => step(draft), start);

/** Row by row; a dot is a free seat. */
const room = ({ result, input }: SeatingDraft) => {
  // The letter is cut from the id, so s7 standing on R3C1 appears as 7 at the start of the third
  // group.
  const studentOn = new Map(result?.assignments.map(({ seatId, studentId }) => [seatId, studentId.slice(1)]));
  const row = (number: number) => [1, 2, 3].map((column) => studentOn.get(`R${number}C${column}`) ?? '.').join('');
  const podium = input.layout.seats.slice(-2).map(({ seatId }) => studentOn.get(seatId) ?? '.');
  return `${[1, 2, 3].map(row).join(' ')} ${podium.join('')}`;
};

// Each case gives its title, the steps, the room afterwards and the message. In the case of
// several at once, R3C3 is free and drops out of the box; R1C2 dropped on R3C2 means two rows
// down, so s2 lands on R3C2 and s3 on R3C3.
test.each<[string, DraftStep[], string, string]>([
  ['to a free seat', [seatPressed('R1C2'), seatPressed('R3C3')], '1.3 456 7.2 ..', '已移动学生，方案尚未保存。'],
  ['in exchange', [seatPressed('R1C2'), seatPressed('R2C1')], '143 256 7.. ..', '已交换两名学生，方案尚未保存。'],
  ['to the podium', [seatPressed('R1C2'), seatPressed('PODIUM-L')], '1.3 456 7.. 2.', '已移动学生，方案尚未保存。'],
  ['and not after all', [seatPressed('R1C2'), seatPressed('R1C2')], '123 456 7.. ..', '已取消源座位选择。'],
  [
    'beside somebody who must be kept apart',
    [seatPressed('R1C1'), seatPressed('R3C2')],
    '123 456 7.. ..',
    '不符合必须规则：学生学生1与学生7被安排在相邻座位，违反不相邻限制。',
  ],
  ['row by row', [linePressed('row', 2), linePressed('row', 1)], '456 123 7.. ..', '已整体互换行或列，方案尚未保存。'],
  [
    'several at once',
    [seatsBoxed(['R1C2', 'R1C3', 'R3C3']), dragStarted('R1C2'), seatsDropped('R3C2')],
    '1.. 456 723 ..',
    '已批量移动学生，方案尚未保存。',
  ],
  [
    'onto themselves',
    [seatsBoxed(['R1C2', 'R1C3']), dragStarted('R1C3'), seatsDropped('R1C2')],
    '123 456 7.. ..',
    '源学生和目标座位不能重叠，请重新框选。',
  ],
  [
    'one who is not among the chosen',
    [seatsBoxed(['R1C2', 'R1C3']), dragStarted('R2C1'), seatsDropped('R3C2')],
    '123 .56 74. ..',
    '已移动学生，方案尚未保存。',
  ],
])('students move %s', (_, steps, expected, text) => {
  const draft = after(...steps);
  expect(room(draft)).toBe(expected);
  expect(draft.adjustment?.text).toBe(text);
  // One step back must be enough even where many students moved together, and after a refusal or a
  // cancelled choice there must be no edit to take back.
  expect(room(lastEditUndone(draft))).toBe(room(start));
});

// With s2 moved beside the podium, row 1 yields R1C1 and R1C3. Pressing R2C1 then adds it, and
// pressing R1C1 takes it out again.
test('a row is chosen without the seats beside the podium, and presses collect more', () => {
  const podium = after(seatPressed('R1C2'), seatPressed('PODIUM-L'));
  const collected = [linePressed('row', 1), seatPressed('R2C1'), seatPressed('R1C1')].reduce(
    (draft, step) => step(draft),
    podium,
  );
  expect(collected.selection.seatIds).toEqual(['R1C3', 'R2C1']);
});

// The lock is set on R1C2, but it belongs to s2: the move carries it to R3C3, and unlocking has to
// be done there.
test('a lock goes along with its student, and comes back when the move is taken back', () => {
  const locks = ({ input }: SeatingDraft) => fixedSeatMap(input.request.constraints);
  const moved = after(lockToggled('R1C2'), seatPressed('R1C2'), seatPressed('R3C3'));
  expect(locks(moved)).toEqual({ s2: 'R3C3' });
  expect(moved.result?.assignments.find(({ studentId }) => studentId === 's2')).toMatchObject({ locked: true });
  expect(locks(lastEditUndone(moved))).toEqual({ s2: 'R1C2' });
  expect(locks(lockToggled('R3C3')(moved))).toEqual({});
});

test('a temporary lock is not taken off as if it were an ordinary one', () => {
  const temporaryLocks = [
    { id: 'l', kind: 'fixed-seat' as const, studentIds: ['s2'], seatId: 'R1C2', expiry: { kind: 'once' as const } },
  ];
  const withLock: SeatingDraft = { ...start, temporaryLocks };
  // The input is rebuilt so that the temporary lock becomes one of its constraints, which is where
  // `lockToggled` looks for it.
  const draft = { ...withLock, input: rebuildDraftInput(withLock) };
  // Two presses show that the first one did not quietly unlock the seat: the second is refused
  // just the same.
  const pressed = lockToggled('R1C2')(lockToggled('R1C2')(draft));
  expect(pressed.adjustment).toMatchObject({ isRefusal: true });
});

test('what is dropped without a drag of this page, and what is done while seats are worked out, changes nothing', () => {
  // `toBe` asks for the very same object, so a step that does nothing must return the draft it was
  // given and not a copy.
  expect(after(seatsDropped('R1C1'))).toBe(start);
  // Progress on the draft stands for a running calculation, during which seats can't be edited.
  const busy: SeatingDraft = { ...start, progress: { completedCandidates: 0, totalCandidates: 1 } };
  for (const step of [seatPressed('R1C1'), lockToggled('R1C1'), linePressed('row', 1), dragStarted('R1C1')]) {
    expect(step(busy)).toBe(busy);
  }
});

test('a saved version that breaks a rule by now can be mended by hand', () => {
  const assignments = (start.result as SeatingResult).assignments.map((one) => {
    // s7 and s2 trade places, which puts s7 on R1C2 right beside s1 and breaks the rule that keeps
    // those two apart.
    const exchanged: Record<string, string> = { s7: 'R1C2', s2: 'R3C1' };
    return { ...one, seatId: exchanged[one.studentId] ?? one.seatId };
  });
  const result = { ...(start.result as SeatingResult), assignments };
  const opened = versionOpened(start.input, result, '此版本与当前限制规则不一致', '')(start);
  // Exchanging s4 and s5 leaves s1 and s7 side by side, so the move is refused and the notice
  // stays.
  const elsewhere = [seatPressed('R2C1'), seatPressed('R2C2')].reduce((draft, step) => step(draft), opened);
  expect(elsewhere.notice).toBe('此版本与当前限制规则不一致');
  // R1C2 holds s7 here. Moving that student to R3C3 ends the conflict, and the notice goes with
  // it.
  const mended = [seatPressed('R1C2'), seatPressed('R3C3')].reduce((draft, step) => step(draft), opened);
  expect(mended).toMatchObject({ notice: null, adjustment: { text: '已移动学生，方案尚未保存。' } });
});

test('who joins a full class takes the seat that is switched on; earlier moves can be saved and taken back', () => {
  // The version knows s1 to s5. The room has a seat for each of them, and s6 and s7 have joined since.
  const { input, result } = start;
  // Each call sets every seat anew: the ones listed are off and all others are on.
  const withSeats = (...off: string[]): SeatLayout => ({
    ...input.layout,
    seats: input.layout.seats.map((seat) => ({ ...seat, active: !off.includes(seat.seatId) })),
  });
  // With these six of the eleven seats off, exactly five are left for s1 to s5. Leaving `spare`
  // out of the list switches on a single place, R2C3.
  const [spare, ...others] = ['R2C3', 'R3C1', 'R3C2', 'R3C3', 'PODIUM-L', 'PODIUM-R'] as const;
  const studentIds = ['s1', 's2', 's3', 's4', 's5'];
  const full = rebuildDraftInput(start, { layout: withSeats(spare, ...others), studentIds });
  const assignments = (result as SeatingResult).assignments.slice(0, 5);
  const opened = versionOpened(full, { ...(result as SeatingResult), assignments }, null, '')(start);
  // s2 and s3 change places before the seat is switched on, so there is an earlier edit that must
  // survive the newcomer.
  const moved = [seatPressed('R1C2'), seatPressed('R1C3')].reduce((draft, step) => step(draft), opened);

  const freed = newcomersSeated(moved, withSeats(...others)) as SeatingDraft;
  expect(room(freed)).toBe('132 456 ... ..');
  expect(freed).toMatchObject({ notice: null, adjustment: { text: '学生6已安排到空座。学生7还没有座位。' } });
  expect(hasUnsavedEdits(freed)).toBe(true);
  // Taking back undoes the exchange of s2 and s3 but leaves s6 seated, because newcomers are added
  // to the remembered arrangements too.
  expect(room(lastEditUndone(freed))).toBe('123 456 ... ..');
  expect(hasUnsavedEdits(lastEditUndone(freed))).toBe(true); // the newcomer's seat
  // Now R3C3 and both podium seats are on as well; s7 takes R3C3 and nobody else moves.
  expect(room(newcomersSeated(freed, withSeats('R3C1', 'R3C2')) as SeatingDraft)).toBe('132 456 ..7 ..');

  // A notice means that the arrangement can't be saved as it is, so nobody is added to it.
  expect(newcomersSeated({ ...moved, notice: '规则或布局已修改' }, withSeats(...others))).toBeNull();
  expect(newcomersSeated(start, withSeats())).toBeNull(); // everybody has a seat
  // The only free place, R2C3, is next to s5 on R2C2. With s5 and s6 to be kept apart, it must not
  // be filled.
  const apart = rebuildDraftInput(moved, { notAdjacentPairs: [['s5', 's6']] });
  expect(newcomersSeated({ ...moved, input: apart }, withSeats(...others))).toBeNull();
});

// Once s1 is picked, a press on the free R3C3 means moving there, so it must not switch the seat
// off.
test('a free seat is switched on and off only while nobody is picked', () => {
  expect(isRoomPress(start, 'R3C3')).toBe(true);
  expect(isRoomPress(start, 'R1C1')).toBe(false);
  expect(isRoomPress(after(seatPressed('R1C1')), 'R3C3')).toBe(false);
});
