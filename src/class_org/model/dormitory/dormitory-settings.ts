import { type BrowserStore, browserStore } from '#core/browser-store.ts';
import { isRecord } from '#core/is-record.ts';
import { sortRoomNumbers } from './room-numbers.ts';

/** `LUNCH` is a room for the midday rest. */
export type DormitoryRoomKind = 'ORDINARY' | 'LUNCH';
/** How many beds stand on top of each other. */
export type DormitoryBedLevel = 1 | 2 | 3;
/** Beds by student: 0, 1, 2 … through the frames of the room, in each from the top. */
export type BedAssignments = Record<string, number>;

/** How the rooms of a class are arranged. Who lives in which room stands in the records of the students. */
export interface DormitorySettings {
  /** Of rooms that have none of their own; the one last used for new rooms, as the bed level. */
  capacity: number;
  defaultBedLevel: DormitoryBedLevel;
  rooms: string[];
  roomCapacities: Record<string, number>;
  roomBedLevels: Record<string, DormitoryBedLevel>;
  roomKinds: Record<string, DormitoryRoomKind>;
  roomLeaders: Record<string, string>;
  /** Shared with students of other classes. */
  mixedRooms: string[];
  roomBedAssignments: Record<string, BedAssignments>;
  /** The frames in the order in which the teacher numbered them. */
  roomBedNumberOrders: Record<string, number[]>;
  /** Older ones listed beds in place of frames. */
  roomBedNumberOrderVersion: 2;
}

export const defaultDormitorySettings = (): DormitorySettings => ({
  capacity: 4,
  defaultBedLevel: 1,
  rooms: [],
  roomCapacities: {},
  roomBedLevels: {},
  roomKinds: {},
  roomLeaders: {},
  mixedRooms: [],
  roomBedAssignments: {},
  roomBedNumberOrders: {},
  roomBedNumberOrderVersion: 2,
});

export const dormitorySettingsKey = (classId: string) => `kelvo.dormitory.v1:${encodeURIComponent(classId)}`;

export const dormitorySettingsStore = (classId: string): BrowserStore<DormitorySettings> =>
  browserStore(dormitorySettingsKey(classId), parseDormitorySettings);

export function normalizeBedLevel(value: unknown): DormitoryBedLevel {
  const level = Number(value);
  return level === 2 || level === 3 ? level : 1;
}

export const isCapacity = (value: number) => Number.isSafeInteger(value) && value > 0;
export const isIndex = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

/** What is typed becomes a key: a room may be called `constructor`. */
export const entryOf = <Value>(map: Readonly<Record<string, Value>>, key: string): Value | undefined =>
  Object.hasOwn(map, key) ? map[key] : undefined;

const textsOf = (value: unknown) =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

function capacityOf(value: unknown): number | undefined {
  const capacity = typeof value === 'string' ? Number(value) : value;
  return typeof capacity === 'number' && isCapacity(capacity) ? capacity : undefined;
}

/** The entries that `read` makes something of. */
function mapOf<Value>(value: unknown, read: (entry: unknown, key: string) => Value | undefined): Record<string, Value> {
  if (!isRecord(value)) return {};
  const entries = Object.entries(value).map(([key, entry]) => [key, read(entry, key)] as const);
  return Object.fromEntries(entries.filter((entry): entry is [string, Value] => entry[1] !== undefined));
}

/** One odd value spoils none of the others. */
export function parseDormitorySettings(stored: unknown): DormitorySettings {
  const value = isRecord(stored) ? stored : {};
  const defaults = defaultDormitorySettings();
  const defaultBedLevel = normalizeBedLevel(value.defaultBedLevel);
  const roomBedLevels = mapOf(value.roomBedLevels, normalizeBedLevel);
  const listsFrames = value.roomBedNumberOrderVersion === 2;
  return {
    ...defaults,
    capacity: capacityOf(value.capacity) ?? defaults.capacity,
    defaultBedLevel,
    rooms: sortRoomNumbers(textsOf(value.rooms)),
    roomCapacities: mapOf(value.roomCapacities, capacityOf),
    roomBedLevels,
    roomKinds: mapOf(value.roomKinds, (kind) => (kind === 'LUNCH' || kind === 'ORDINARY' ? kind : undefined)),
    roomLeaders: mapOf(value.roomLeaders, (leader) => (typeof leader === 'string' ? leader : undefined)),
    mixedRooms: textsOf(value.mixedRooms),
    roomBedAssignments: mapOf(value.roomBedAssignments, (beds) =>
      isRecord(beds) ? mapOf(beds, (bed) => (isIndex(bed) ? bed : undefined)) : undefined,
    ),
    roomBedNumberOrders: mapOf(value.roomBedNumberOrders, (order, room) => {
      if (!Array.isArray(order)) return undefined;
      const level = listsFrames ? 1 : (entryOf(roomBedLevels, room) ?? defaultBedLevel);
      return [...new Set(order.filter(isIndex).map((index) => Math.floor(index / level)))];
    }),
  };
}
