import type { RosterStudent } from '#roster/contract.ts';
import { bedCountOf, placeOccupantsInBeds } from './beds.ts';
import {
  type BedAssignments,
  type DormitoryBedLevel,
  type DormitoryRoomKind,
  type DormitorySettings,
  entryOf,
} from './dormitory-settings.ts';
import { sortRoomNumbers } from './room-numbers.ts';

/** A student whose record has been read, so that it can be changed. */
export type Resident = Pick<RosterStudent, 'id' | 'studentNo' | 'fullName' | 'gender'> & {
  dormitory: string | null;
  residencyType: string | null;
  version: number;
};

export interface DormitoryRoom {
  number: string;
  /** In the order of the roster. */
  occupants: Resident[];
  capacity: number;
  bedLevel: DormitoryBedLevel;
  kind: DormitoryRoomKind;
  leaderId: string | null;
  isMixed: boolean;
  /** As far as somebody chose them. */
  beds: BedAssignments;
  bedNumbers: number[];
}

/** Without those whose record is missing in the list. */
export const residentsOf = (students: readonly RosterStudent[]): Resident[] =>
  students.flatMap(({ dormitory, residencyType = null, version, ...student }) =>
    dormitory === undefined || version === undefined
      ? []
      : [{ ...student, dormitory: dormitory?.trim() || null, residencyType, version }],
  );

export const residencyForRoomKind = (kind: DormitoryRoomKind) => (kind === 'LUNCH' ? 'HALF_DAY' : 'BOARDING');

/** The kind is only known in the browser where it was chosen; elsewhere those who live there tell it. */
function kindOf(settings: DormitorySettings, room: string, occupants: readonly Resident[]): DormitoryRoomKind {
  const isForLunch = occupants.length > 0 && occupants.every(({ residencyType }) => residencyType === 'HALF_DAY');
  return entryOf(settings.roomKinds, room) ?? (isForLunch ? 'LUNCH' : 'ORDINARY');
}

export function dormitoryRoom(
  settings: DormitorySettings,
  residents: readonly Resident[],
  number: string,
): DormitoryRoom {
  const occupants = residents.filter(({ dormitory }) => dormitory === number);
  const leaderId = entryOf(settings.roomLeaders, number);
  return {
    number,
    occupants,
    capacity: entryOf(settings.roomCapacities, number) ?? settings.capacity,
    bedLevel: entryOf(settings.roomBedLevels, number) ?? 1,
    kind: kindOf(settings, number, occupants),
    leaderId: occupants.find(({ id }) => id === leaderId)?.id ?? null,
    isMixed: settings.mixedRooms.includes(number),
    beds: entryOf(settings.roomBedAssignments, number) ?? {},
    bedNumbers: entryOf(settings.roomBedNumberOrders, number) ?? [],
  };
}

/** Those of this browser and those in which students live. */
export function dormitoryRooms(settings: DormitorySettings, residents: readonly Resident[]): DormitoryRoom[] {
  const numbers = sortRoomNumbers([...settings.rooms, ...residents.map(({ dormitory }) => dormitory ?? '')]);
  return numbers.map((number) => dormitoryRoom(settings, residents, number));
}

export const placementOf = ({ occupants, beds, capacity }: DormitoryRoom): Map<number, Resident> =>
  placeOccupantsInBeds(occupants, beds, bedCountOf(capacity, occupants.length));

// New rooms

export interface RoomSpecification {
  capacity: number;
  bedLevel: DormitoryBedLevel;
}

export const DORMITORY_PRESETS: readonly (RoomSpecification & { label: string })[] = [
  { capacity: 4, bedLevel: 1, label: '4人间 · 单层床×4架' },
  { capacity: 4, bedLevel: 2, label: '4人间 · 双层床×2架' },
  { capacity: 6, bedLevel: 2, label: '6人间 · 双层床×3架' },
  { capacity: 6, bedLevel: 3, label: '6人间 · 三层床×2架' },
  { capacity: 8, bedLevel: 2, label: '8人间 · 双层床×4架' },
];
export const CUSTOM_PRESET = 'custom';

export const presetKeyOf = ({ capacity, bedLevel }: RoomSpecification): string =>
  DORMITORY_PRESETS.some((preset) => preset.capacity === capacity && preset.bedLevel === bedLevel)
    ? `${capacity}:${bedLevel}`
    : CUSTOM_PRESET;
