/*
 * Compares the enabled hard rules with plain counts of seats, groups and students, and returns a
 * conflict for those that no seating could meet. Size rules are first merged into a room and a
 * wanted number for each group. The totals from these then serve both passes: one over the size
 * rules, one over the rules about students.
 */
import {
  groupsTooFull,
  groupTooSmall,
  minimumAboveRoom,
  minimumsAboveClass,
  roomTooSmallForDistance,
  tooFewGroups,
} from './conflicts.ts';
import { selectedMembers } from './input-lookups.ts';
import { seatAsDrawn } from './seat-geometry.ts';
import {
  enabledHardConstraints,
  numberParameter,
  type SeatingConflict,
  type SeatingConstraint,
  type SeatingSolverInput,
  type SeatLayout,
  stringParameter,
} from './solver-records.ts';

/** Rules that the mere numbers forbid. A search would spend its budget on them and name none. */
export function countedConflicts(input: SeatingSolverInput): SeatingConflict[] {
  const { layout, request } = input;
  const studentCount = request.studentIds.length;
  const rules = enabledHardConstraints(input);
  const seats = layout.seats.filter(({ active }) => active);
  // With more students than seats the shortage is no rule's doing, so none is blamed. Past this
  // line at least one seat is active, which longestDistance needs: without seats it would give
  // -Infinity, and even a distance of 0 would exceed that.
  if (studentCount === 0 || studentCount > seats.length) return [];

  const seatsIn = new Map<string, number>();
  for (const { groupId } of seats) if (groupId) seatsIn.set(groupId, (seatsIn.get(groupId) ?? 0) + 1);
  const sizes = rules.flatMap(sizeOf);
  /** How many a group takes: as many as it has seats, or fewer when a rule says so. */
  const roomIn = new Map(seatsIn);
  const wantedIn = new Map<string, number>();
  for (const { groupId, minimum, maximum } of sizes) {
    // When several rules name one group, the smallest maximum and the largest minimum hold. A
    // group without active seats starts at 0 and stays there.
    roomIn.set(groupId, Math.min(roomIn.get(groupId) ?? 0, maximum));
    wantedIn.set(groupId, Math.max(wantedIn.get(groupId) ?? 0, minimum));
  }
  // Seats outside the groups stay in the total. With 16 seats in two groups of 8 and a maximum of
  // 6 for one: 16 - 16 + 14 = 14.
  const room = seats.length - sum(seatsIn) + sum(roomIn);
  const wanted = sum(wantedIn);
  const largest = Math.max(0, ...roomIn.values());
  const groupCount = [...roomIn.values()].filter((count) => count > 0).length;
  const farthest = longestDistance(layout);

  const ofSizes = sizes.flatMap(({ ruleId, groupId, minimum, maximum }) => {
    const roomHere = roomIn.get(groupId) ?? 0;
    if (minimum > roomHere) return minimumAboveRoom(ruleId, groupId, minimum, roomHere);
    // A maximum that is not below the group's own seats takes nothing away, so its rule is not
    // blamed.
    if (room < studentCount && maximum < (seatsIn.get(groupId) ?? 0)) {
      return groupsTooFull(ruleId, groupId, maximum, room, studentCount);
    }
    return wanted > studentCount && minimum > 0 ? minimumsAboveClass(ruleId, wanted, studentCount) : [];
  });
  const ofStudents = rules.flatMap((rule) => {
    const members = selectedMembers(input, rule);
    if (members.length < 2) return [];
    if (rule.type === 'group_together' && members.length > largest) return groupTooSmall(rule.id, members, largest);
    if (rule.type === 'group_separate' && members.length > groupCount)
      return tooFewGroups(rule.id, members, groupCount);
    // For other types the distance is 0, which can't exceed the farthest.
    const distance = rule.type === 'minimum_distance' ? numberParameter(rule, 'minimumDistance', 2) : 0;
    return distance > farthest ? roomTooSmallForDistance(rule.id, members, distance, farthest) : [];
  });
  return [...ofSizes, ...ofStudents];
}

function sizeOf(rule: SeatingConstraint) {
  const groupId = stringParameter(rule, 'groupId');
  if (rule.type !== 'group_capacity' || !groupId) return [];
  // Only whole students count, so a minimum of 2.5 becomes 3 and a maximum of 7.9 becomes 7.
  const minimum = Math.ceil(numberParameter(rule, 'minimum', 0));
  const maximum = Math.floor(numberParameter(rule, 'maximum', Number.POSITIVE_INFINITY));
  return [{ ruleId: rule.id, groupId, minimum, maximum: Math.max(0, maximum) }];
}

const sum = (counts: ReadonlyMap<string, number>) => [...counts.values()].reduce((all, count) => all + count, 0);

/** The longest way between two seats in use, across or down. */
function longestDistance(layout: SeatLayout): number {
  const seats = layout.seats.filter(({ active }) => active).map((seat) => seatAsDrawn(seat, layout));
  const range = (places: number[]) => Math.max(...places) - Math.min(...places);
  // The larger of the two spans, not their sum: corners 3 columns and 3 rows apart count as 3.
  return Math.max(range(seats.map(({ x }) => x)), range(seats.map(({ y }) => y)));
}
