import { firstFreeBed, swapBedPlacement } from './beds.ts';
import {
  type BedAssignments,
  type DormitoryBedLevel,
  type DormitoryRoomKind,
  type DormitorySettings,
  entryOf,
} from './dormitory-settings.ts';
import { sortRoomNumbers } from './room-numbers.ts';
import {
  type DormitoryRoom,
  dormitoryRoom,
  dormitoryRooms,
  placementOf,
  type Resident,
  type RoomSpecification,
} from './rooms.ts';

// Each of these changes only what belongs to its rooms: another tab may have changed the others meanwhile. `residents`
// are those of the class before the change.

/** What is stored of one room; undefined where the defaults hold. */
interface StoredRoom {
  capacity: number | undefined;
  bedLevel: DormitoryBedLevel | undefined;
  kind: DormitoryRoomKind | undefined;
  leaderId: string | undefined;
  isMixed: boolean;
  beds: BedAssignments | undefined;
  bedNumbers: number[] | undefined;
}

const NOTHING: StoredRoom = {
  capacity: undefined,
  bedLevel: undefined,
  kind: undefined,
  leaderId: undefined,
  isMixed: false,
  beds: undefined,
  bedNumbers: undefined,
};

const storedRoom = (settings: DormitorySettings, room: string): StoredRoom => ({
  capacity: entryOf(settings.roomCapacities, room),
  bedLevel: entryOf(settings.roomBedLevels, room),
  kind: entryOf(settings.roomKinds, room),
  leaderId: entryOf(settings.roomLeaders, room),
  isMixed: settings.mixedRooms.includes(room),
  beds: entryOf(settings.roomBedAssignments, room),
  bedNumbers: entryOf(settings.roomBedNumberOrders, room),
});

function withEntry<Value>(
  map: Record<string, Value>,
  key: string,
  value: NoInfer<Value> | undefined,
): Record<string, Value> {
  const { [key]: _former, ...others } = map;
  return value === undefined ? others : { ...others, [key]: value };
}

function changeRoom(settings: DormitorySettings, room: string, change: Partial<StoredRoom>): DormitorySettings {
  const next = { ...storedRoom(settings, room), ...change };
  const otherMixedRooms = settings.mixedRooms.filter((mixed) => mixed !== room);
  return {
    ...settings,
    rooms: sortRoomNumbers([...settings.rooms, room]),
    roomCapacities: withEntry(settings.roomCapacities, room, next.capacity),
    roomBedLevels: withEntry(settings.roomBedLevels, room, next.bedLevel),
    roomKinds: withEntry(settings.roomKinds, room, next.kind),
    roomLeaders: withEntry(settings.roomLeaders, room, next.leaderId),
    mixedRooms: next.isMixed ? [...otherMixedRooms, room] : otherMixedRooms,
    roomBedAssignments: withEntry(settings.roomBedAssignments, room, next.beds),
    roomBedNumberOrders: withEntry(settings.roomBedNumberOrders, room, next.bedNumbers),
  };
}

/** The beds as the page shows them, also those that nobody chose. */
const bedsShown = (room: DormitoryRoom): BedAssignments =>
  Object.fromEntries([...placementOf(room)].map(([bed, { id }]) => [id, bed] as const));

export interface NewRooms extends RoomSpecification {
  numbers: string[];
  kind: DormitoryRoomKind;
  isMixed: boolean;
}

export function roomsCreated(
  settings: DormitorySettings,
  residents: readonly Resident[],
  { numbers, ...look }: NewRooms,
): DormitorySettings {
  // Rooms that exist keep their capacity: the new default is for new ones.
  const capacities = dormitoryRooms(settings, residents).map(({ number, capacity }) => [number, capacity] as const);
  const before = {
    ...settings,
    capacity: look.capacity,
    defaultBedLevel: look.bedLevel,
    roomCapacities: Object.fromEntries(capacities),
  };
  return numbers.reduce((next, number) => changeRoom(next, number, { ...NOTHING, ...look }), before);
}

export function roomDeleted(settings: DormitorySettings, room: string): DormitorySettings {
  const emptied = changeRoom(settings, room, NOTHING);
  return { ...emptied, rooms: emptied.rooms.filter((number) => number !== room) };
}

// Students

/** The room stays as it looks, without the student: nobody else changes the bed. */
function roomLeft(settings: DormitorySettings, residents: readonly Resident[], student: Resident): DormitorySettings {
  const roomBedAssignments = Object.fromEntries(
    Object.entries(settings.roomBedAssignments).map(([room, beds]) => [room, withEntry(beds, student.id, undefined)]),
  );
  const next = { ...settings, roomBedAssignments };
  if (student.dormitory === null) return next;
  const room = dormitoryRoom(settings, residents, student.dormitory);
  const { kind, leaderId } = storedRoom(settings, room.number);
  return changeRoom(next, room.number, {
    capacity: room.capacity,
    kind: room.kind === 'LUNCH' ? 'LUNCH' : kind,
    leaderId: leaderId === student.id ? undefined : leaderId,
    beds: withEntry(bedsShown(room), student.id, undefined),
  });
}

/**
 * Into another room, or with null into none. Whoever has the chosen bed moves to the first free one, and a room that is
 * full grows.
 */
export function studentMoved(
  settings: DormitorySettings,
  residents: readonly Resident[],
  student: Resident,
  target: string | null,
  chosenBed?: number,
): DormitorySettings {
  const left = roomLeft(settings, residents, student);
  if (target === null) return left;
  const room = dormitoryRoom(left, residents, target);
  const placement = placementOf(room);
  const bed = chosenBed ?? firstFreeBed(placement);
  const displaced = placement.get(bed);
  const beds = { ...room.beds, [student.id]: bed };
  let capacity = Math.max(room.capacity, room.occupants.length + 1);
  if (displaced) {
    const free = firstFreeBed(placement, [bed]);
    beds[displaced.id] = free;
    capacity = Math.max(capacity, free + 1);
  }
  return changeRoom(left, target, { beds, capacity });
}

/** Into a room of an imported list; its capacity follows when the whole list is in. */
export function studentImported(
  settings: DormitorySettings,
  residents: readonly Resident[],
  student: Resident,
  target: string,
): DormitorySettings {
  const left = roomLeft(settings, residents, student);
  const { bedLevel = left.defaultBedLevel } = storedRoom(left, target);
  return changeRoom(left, target, { bedLevel, kind: dormitoryRoom(left, residents, target).kind });
}

export const capacitiesExpanded = (
  settings: DormitorySettings,
  results: readonly { room: string; capacity: number; expanded: boolean }[],
): DormitorySettings =>
  results
    .filter(({ expanded }) => expanded)
    .reduce((next, { room, capacity }) => changeRoom(next, room, { capacity }), settings);

/** Moves a student within the room; whoever has that bed takes the student's. */
export function bedsSwapped(
  settings: DormitorySettings,
  residents: readonly Resident[],
  { id, dormitory }: Resident,
  bed: number,
): DormitorySettings {
  if (dormitory === null) return settings;
  const beds = swapBedPlacement(placementOf(dormitoryRoom(settings, residents, dormitory)), id, bed);
  return beds ? changeRoom(settings, dormitory, { beds }) : settings;
}

// Editing a room

export interface RoomEdit extends RoomSpecification {
  number: string;
  kind: DormitoryRoomKind;
  leaderId: string | null;
  isMixed: boolean;
  bedNumbers: number[];
}

/** One of the occupants has gone ahead into the room's new number, and keeps bed and post there. */
export function occupantRenumbered(
  settings: DormitorySettings,
  residents: readonly Resident[],
  student: Resident,
  { number, capacity, bedLevel, kind }: RoomEdit,
): DormitorySettings {
  if (student.dormitory === null || student.dormitory === number) return settings;
  const former = dormitoryRoom(settings, residents, student.dormitory);
  const beds = bedsShown(former);
  const { leaderId } = storedRoom(settings, former.number);
  const isLeader = leaderId === student.id;
  const left = changeRoom(settings, former.number, {
    beds: { ...former.beds, ...beds },
    leaderId: isLeader ? undefined : leaderId,
  });
  const next = storedRoom(left, number);
  return changeRoom(left, number, {
    capacity,
    bedLevel,
    kind,
    leaderId: isLeader ? student.id : next.leaderId,
    beds: { ...next.beds, [student.id]: beds[student.id] as number },
  });
}

/** Call it once all occupants have moved to the room's new number. */
export function roomEdited(
  settings: DormitorySettings,
  former: string,
  { number, leaderId, bedNumbers, ...look }: RoomEdit,
): DormitorySettings {
  const beds = { ...storedRoom(settings, former).beds, ...storedRoom(settings, number).beds };
  return changeRoom(former === number ? settings : roomDeleted(settings, former), number, {
    ...look,
    leaderId: leaderId ?? undefined,
    beds: Object.keys(beds).length > 0 ? beds : undefined,
    bedNumbers: bedNumbers.length > 0 ? bedNumbers : undefined,
  });
}

export const bedNumbersCopied = (
  settings: DormitorySettings,
  rooms: readonly string[],
  order: number[],
): DormitorySettings =>
  rooms.reduce((next, room) => changeRoom(next, room, { bedNumbers: order.length > 0 ? order : undefined }), settings);
