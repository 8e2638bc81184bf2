/*
 * Counts the students in rooms, for the present state and for the state after an import. Both go
 * through the same normalized room names and the same count, so ３０１ on a record and 301 in the
 * settings are one room. Nothing passed in is changed.
 */
import { compareNames } from '#core/name-order.ts';
import { entryOf } from './dormitory-settings.ts';
import { normalizeDormitoryText, sortRoomNumbers } from './room-numbers.ts';

/** A student of the class, with the room as the record names it. */
export interface DormitoryStudentEntry {
  id: string;
  studentNo: string;
  fullName: string;
  dormitory?: string | null;
}

export interface RoomOccupancy {
  room: string;
  occupants: number;
  capacity: number;
  overCapacity: boolean;
}

export interface DormitoryOccupancySummary {
  total: number;
  assigned: number;
  unassigned: number;
  roomCount: number;
  rooms: RoomOccupancy[];
}

/** The capacity of a room after an import. */
export interface DormitoryCapacityResult {
  room: string;
  occupants: number;
  previousCapacity: number;
  capacity: number;
  expanded: boolean;
}

/**
 * '' for a student without a room; `countByRoom` passes over it.
 */
export const roomOf = ({ dormitory }: Pick<DormitoryStudentEntry, 'dormitory'>) =>
  normalizeDormitoryText(dormitory ?? '');

export function countByRoom(rooms: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>();
  for (const room of rooms) if (room) counts.set(room, (counts.get(room) ?? 0) + 1);
  return counts;
}

export function summarizeDormitoryOccupancy(
  students: readonly DormitoryStudentEntry[],
  rooms: readonly string[],
  roomCapacities: Readonly<Record<string, number>>,
  defaultCapacity: number,
): DormitoryOccupancySummary {
  const counts = countByRoom(students.map(roomOf));
  // Students with a room on record, whether or not `rooms` lists it.
  const assigned = [...counts.values()].reduce((sum, count) => sum + count, 0);
  // Listed rooms stay in with 0 occupants, and rooms that only a record names come in as well.
  const occupied = sortRoomNumbers([...rooms.map(normalizeDormitoryText), ...counts.keys()]).map((room) => {
    const occupants = counts.get(room) ?? 0;
    const capacity = entryOf(roomCapacities, room) ?? defaultCapacity;
    return { room, occupants, capacity, overCapacity: occupants > capacity };
  });
  return {
    total: students.length,
    assigned,
    unassigned: students.length - assigned,
    roomCount: occupied.length,
    rooms: occupied,
  };
}

/** Rooms that received students grow until everybody has a bed. `students` are those before the import. */
export function expandDormitoryCapacities(
  students: readonly DormitoryStudentEntry[],
  imported: readonly { studentId: string; dormitory: string }[],
  roomCapacities: Readonly<Record<string, number>>,
  defaultCapacity: number,
): DormitoryCapacityResult[] {
  const rooms = new Map(students.map((student) => [student.id, roomOf(student)]));
  const touched = new Set<string>();
  for (const { studentId, dormitory } of imported) {
    const room = normalizeDormitoryText(dormitory);
    // Students who aren't in `students` and entries without a room are left out, so they touch no
    // room.
    if (!room || !rooms.has(studentId)) continue;
    rooms.set(studentId, room);
    touched.add(room);
  }
  // Counted after all moves, so a student who goes from one touched room to another fills only the
  // new one.
  const counts = countByRoom(rooms.values());
  return [...touched].sort(compareNames).map((room) => {
    const occupants = counts.get(room) ?? 0;
    // Whole and at least 1, whatever is stored.
    const previousCapacity = Math.max(1, Math.round(entryOf(roomCapacities, room) ?? defaultCapacity));
    // Never shrinks: 4 with 5 occupants becomes 5, 6 with 5 stays 6.
    const capacity = Math.max(previousCapacity, occupants);
    return { room, occupants, previousCapacity, capacity, expanded: capacity > previousCapacity };
  });
}
