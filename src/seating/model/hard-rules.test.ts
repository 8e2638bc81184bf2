/*
 * Puts the hard seating rules to the test at three moments: before a search, against a placement
 * that may be partial, and after a change by hand. Most cases share one room of sixteen seats and
 * the students a to d, so a row of a table holds little more than the rules or places and the
 * result. Conflicts are compared as rule id plus code and in order, so a change in the order of
 * reporting fails here just as a changed verdict does.
 */
import { describe, expect, test } from 'vitest';
import { checkHardConstraint, checkManualAssignment, collectHardConflicts, preflightHardRules } from './hard-rules.ts';
import { placementOf } from './input-lookups.ts';
import type { SeatAssignment, SeatingConflict, SeatingConstraint } from './solver-records.ts';
import { buildInput, buildRoom, constraint, seated } from './testing.ts';

// Four rows of four, an aisle in the middle; groups are the halves.
const layout = buildRoom(4, 4, { aisleAfter: 2 });
const ab = { studentAId: 'a', studentBId: 'b' };
const all = { studentIds: ['a', 'b', 'c', 'd'] };
const fixed = (id: string, studentId: string, seatId: string) => constraint(id, 'fixed_seat', { studentId, seatId });
const told = (conflicts: SeatingConflict[]) => conflicts.map(({ ruleId, code }) => `${ruleId} ${code}`);

describe('before any search', () => {
  const apart = constraint('apart', 'not_adjacent', ab);
  // If both rules name this pair, the report is filed under the desk mate rule, because the pairs
  // to keep apart are collected in an earlier pass.
  const together = constraint('together', 'fixed_desk_mate', ab);
  const [aFirst, bSecond] = [fixed('fix-a', 'a', 'R1C1'), fixed('fix-b', 'b', 'R1C2')];

  // A pair rule gives the same report before and after the fixed seats, because those are gathered
  // before the rules are walked. The stranger z is reported twice under one code: once as not
  // selected, once as not in the roster. Where two fixed seats or two desk mate rules clash, the
  // later rule carries the report.
  test.each<[string, SeatingConstraint[], string[]]>([
    ['nothing wrong', [aFirst, together], []],
    ['fixed side by side, before the rule', [aFirst, bSecond, apart], ['apart non-adjacent-conflict']],
    ['fixed side by side, after the rule', [apart, aFirst, bSecond], ['apart non-adjacent-conflict']],
    [
      'a stranger',
      [constraint('r', 'not_adjacent', { studentAId: 'a', studentBId: 'z' })],
      ['r non-adjacent-conflict', 'r non-adjacent-conflict'],
    ],
    [
      'one student twice',
      [constraint('r', 'fixed_desk_mate', { ...ab, studentBId: 'a' })],
      ['r fixed-desk-mate-conflict'],
    ],
    ['two seats for one', [aFirst, fixed('r', 'a', 'R2C2')], ['r fixed-student-conflict']],
    ['one seat for two', [aFirst, fixed('r', 'b', 'R1C1')], ['r fixed-seat-conflict']],
    ['a seat that is gone', [fixed('r', 'a', 'R9C9')], ['r fixed-seat-missing']],
    ['no seat named', [fixed('r', 'a', ' ')], ['r malformed-fixed-seat']],
    [
      'two desk mates',
      [together, constraint('r', 'fixed_desk_mate', { studentAId: 'c', studentBId: 'a' })],
      ['r fixed-desk-mate-conflict'],
    ],
    ['together and apart', [apart, together], ['together fixed-desk-mate-conflict']],
    [
      'desk mates across the aisle',
      [fixed('x', 'a', 'R1C2'), fixed('y', 'b', 'R1C3'), together],
      ['together fixed-desk-mate-conflict'],
    ],
    [
      'switched off or preferred',
      [
        { ...fixed('r', 'a', 'R9C9'), enabled: false },
        { ...fixed('s', 'a', ''), strength: 'soft' },
      ],
      [],
    ],
  ])('%s', (_, rules, expected) => {
    expect(told(preflightHardRules(buildInput({ layout, rules })).conflicts)).toEqual(expected);
  });

  test('the first fixed seat of a student counts', () => {
    const { fixedByStudent, fixedSeatIds } = preflightHardRules(
      buildInput({ layout, rules: [aFirst, fixed('r', 'a', 'R2C2')] }),
    );
    // The first seat wins in the map, but the set keeps R2C2 as well, since it lists the seats of
    // both rules.
    expect([...fixedByStudent]).toEqual([['a', 'R1C1']]);
    expect([...fixedSeatIds]).toEqual(['R1C1', 'R2C2']);
  });

  test('students and seats must be there', () => {
    // Column 2 is switched off, so one active seat faces two selected students. R1C2 still exists,
    // which is why it is reported as unavailable and not as missing.
    const tooSmall = buildRoom(1, 2, { change: ({ column }) => ({ active: column === 1 }) });
    const input = buildInput({
      layout: tooSmall,
      students: [{ id: 'a' }],
      request: { studentIds: ['a', 'z'] },
      rules: [fixed('r', 'a', 'R1C2')],
    });
    const { conflicts } = preflightHardRules(input);
    expect(told(conflicts)).toEqual([
      'hard-student-membership student-not-found',
      'hard-capacity capacity',
      'r fixed-seat-unavailable',
    ]);
    expect(conflicts[1]?.reason).toBe('已选 2 名学生，但布局只有 1 个有效座位。');
    // An empty selection can't exceed the seats, so this capacity conflict comes from the separate
    // check for nobody selected.
    const nobody = buildInput({ students: [{ id: 'a' }], request: { studentIds: [] } });
    expect(told(preflightHardRules(nobody).conflicts)).toEqual(['hard-capacity capacity']);
  });
});

describe('one rule against an arrangement', () => {
  // Rotation and change rules compare with these seats. d has none, so seating d anywhere is no
  // change.
  const previousAssignments = seated({ a: 'R1C1', b: 'R2C1', c: 'R1C3' });
  // Each case is judged as an incomplete placement: a minimum of 3 with 2 seated isn't broken yet.
  type Case = [type: SeatingConstraint['type'], parameters: object, places: Record<string, string>, isBroken: boolean];
  // The text '4' is not taken as a number, so the default distance of 2 applies and two rows apart
  // is enough. In the same way the rows [1, '2'] shrink to [1], which leaves R2C1 outside. An
  // exclude rule forbids a seat that matches all its lists at once: R1C1 is in row 1 but not in
  // the back, so it passes. The rotation of a and c is broken even with nobody placed, because no
  // targets can be worked out for it.
  test.each<Case>([
    ['fixed_seat', { studentId: 'a', seatId: 'R1C1' }, { a: 'R1C2' }, true],
    ['fixed_seat', { studentId: 'a', seatId: 'R1C1' }, { b: 'R1C2' }, false],
    ['not_adjacent', ab, { a: 'R1C1', b: 'R1C2' }, true],
    ['not_adjacent', ab, { a: 'R1C2', b: 'R1C3' }, false],
    ['fixed_desk_mate', ab, { a: 'R1C2', b: 'R1C3' }, true],
    ['minimum_distance', ab, { a: 'R1C1', b: 'R2C2' }, true],
    ['minimum_distance', ab, { a: 'R1C2', b: 'R2C3' }, false],
    ['minimum_distance', { ...ab, minimumDistance: 1 }, { a: 'R1C1', b: 'R1C2' }, false],
    ['minimum_distance', { ...ab, minimumDistance: '4' }, { a: 'R1C1', b: 'R3C1' }, false],
    ['student_zone', { studentId: 'a' }, { a: 'R1C1' }, false],
    ['student_zone', { studentId: 'a', mode: 'exclude' }, { a: 'R1C1' }, true],
    ['student_zone', { studentId: 'a', rows: [1, '2'], zones: ['front'] }, { a: 'R2C1' }, true],
    ['student_zone', { studentId: 'a', rows: [1], zones: ['back'], mode: 'exclude' }, { a: 'R1C1' }, false],
    ['group_together', all, { a: 'R1C1' }, false],
    ['group_together', all, { a: 'R1C1', b: 'R1C3' }, true],
    ['group_separate', all, { a: 'R1C1', b: 'R1C3' }, false],
    ['group_separate', all, { a: 'R1C1', b: 'R1C2' }, true],
    ['group_capacity', { groupId: 'group-1', maximum: 1 }, { a: 'R1C1', b: 'R2C1' }, true],
    ['group_capacity', { groupId: 'group-1', minimum: 3 }, { a: 'R1C1', b: 'R2C1' }, false],
    ['group_rotation', { studentIds: ['a', 'b'] }, { a: 'R1C3' }, false],
    ['group_rotation', { studentIds: ['a', 'b'] }, { a: 'R2C3' }, true],
    ['group_rotation', { studentIds: ['a', 'c'] }, {}, true],
    ['minimize_changes', all, { a: 'R1C1', d: 'R4C4' }, false],
    ['minimize_changes', all, { a: 'R1C1', b: 'R4C4' }, true],
    ['staggered_rows', all, { a: 'R1C1', b: 'R3C1', c: 'R2C2' }, false],
    ['staggered_rows', all, { a: 'R1C1', b: 'R2C2', c: 'R3C2' }, true],
    ['capacity', {}, { a: 'R1C1' }, false],
  ])('%s %j with %j: %s', (type, parameters, places, isBroken) => {
    const input = buildInput({ layout, previousAssignments });
    const rule = constraint('rule', type, { ...parameters });
    const found = checkHardConstraint(input, rule, placementOf(seated(places), layout), false);
    expect(found?.ruleId).toBe(isBroken ? 'rule' : undefined);
  });

  test('groups are judged whole at the end', () => {
    const rules = [
      constraint('least', 'group_capacity', { groupId: 'group-1', minimum: 3 }),
      constraint('together', 'group_together', all),
    ];
    const input = buildInput({ layout, rules });
    const places = seated({ a: 'R1C1', b: 'R1C2', c: 'R1C3' });
    // Two of the three seated students share a group, so one is off. The minimum of 3 is left
    // alone while places are still open.
    expect(told(collectHardConflicts(input, placementOf(places, layout)))).toEqual(['together student-zone-conflict']);
    // With d still missing from a placement called complete, the group rule gives no verdict, and
    // the minimum now counts: 2 seated, 3 wanted. The seats listed are all eight of the group,
    // empty ones included.
    const atTheEnd = collectHardConflicts(input, placementOf(places, layout), true);
    expect(atTheEnd).toMatchObject([
      {
        reason: '物理小组 group-1 当前安排 2 人，要求范围为 3 至 不限 人。',
        studentIds: ['a', 'b'],
        seatIds: ['R1C1', 'R1C2', 'R2C1', 'R2C2', 'R3C1', 'R3C2', 'R4C1', 'R4C2'],
      },
    ]);
  });

  test('the seats beside the podium are near the front, not near the last column', () => {
    const grid = buildRoom(7, 7);
    // Both seats copy the first seat of the grid and differ in id, orientation and x. An x of 7 or
    // 8 taken literally would put them at the end of the last column, so the distance has to use
    // the drawn position.
    const podium = ['PODIUM-L', 'PODIUM-R'].map((seatId, index) => ({
      ...(grid.seats[0] as (typeof grid.seats)[0]),
      seatId,
      x: 7 + index,
      orientation: index ? ('right' as const) : ('left' as const),
    }));
    const room = { ...grid, seats: [...grid.seats, ...podium] };
    const input = buildInput({ layout: room });
    const isNear = (seatId: string) =>
      checkHardConstraint(
        input,
        constraint('r', 'minimum_distance', ab),
        placementOf(seated({ a: 'PODIUM-L', b: seatId }), room),
        true,
      ) !== undefined;
    const near = room.seats.filter(({ seatId }) => isNear(seatId)).map(({ seatId }) => seatId);
    // The podium seats were tried as well. Neither counts as near, not even PODIUM-L against
    // itself.
    expect(near).toEqual(['R1C1', 'R1C2', 'R1C3']);
  });
});

describe('an arrangement changed by hand', () => {
  const input = buildInput({ layout, rules: [constraint('apart', 'not_adjacent', ab)] });
  // b loses the shared seat and so is reported twice, as a double use and as a student without a
  // seat. A student on the unknown seat X is reported once, because an entry counts as seen before
  // its seat is looked up.
  test.each<[string, SeatAssignment[], string[]]>([
    ['as it may be', seated({ a: 'R1C1', b: 'R2C1', c: 'R1C2', d: 'R1C3' }), []],
    ['against a rule', seated({ a: 'R1C1', b: 'R1C2', c: 'R2C1', d: 'R1C3' }), ['apart non-adjacent-conflict']],
    [
      'two on one seat',
      seated({ a: 'R1C1', b: 'R1C1', c: 'R2C1', d: 'R1C3' }),
      ['hard-one-student-one-seat fixed-seat-conflict', 'hard-one-student-one-seat student-not-found'],
    ],
    [
      'on no seat of the room',
      seated({ a: 'X', b: 'R1C1', c: 'R2C1', d: 'R1C3' }),
      ['hard-seat-availability fixed-seat-unavailable'],
    ],
  ])('%s', (_, assignments, expected) => {
    expect(told(checkManualAssignment(input, assignments))).toEqual(expected);
  });
});
