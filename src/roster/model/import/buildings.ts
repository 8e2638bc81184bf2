import { normalizeDormitoryText } from '#class_org/model/dormitory/room-numbers.ts';
import { findBestHeader } from './field-matching.ts';

// Lists may name the building beside the room: without it, the rooms 301 of two buildings would be one.

const BUILDING = ['楼栋', '宿舍楼', '楼号', '栋号', '公寓楼'];

/** The column of the building, among those that hold nothing else; empty for none. */
export const findBuildingHeader = (headers: readonly string[], used: readonly string[]): string =>
  findBestHeader(headers, BUILDING, new Set(used));

/** As a list names it. */
export interface ListedRoom {
  building: string;
  room: string;
}

/** 1号楼 and 301 are 1号楼 301, as rooms are written here. */
function roomInBuilding(building: string, room: string): string {
  const house = /^\d+$/.test(building) ? `${building}号楼` : building;
  return !house || !room || room.startsWith(house) ? room : `${house} ${room}`;
}

/**
 * Each room with its building. One that the class has already without its building keeps its name, unless the list has
 * two of it.
 */
export function nameRooms(listed: readonly ListedRoom[], roomsOfClass: readonly string[]): string[] {
  const known = new Set(roomsOfClass.map(normalizeDormitoryText));
  const housesOf = new Map<string, Set<string>>();
  const places = listed.map(({ building, room }) => {
    const [house, number] = [normalizeDormitoryText(building), normalizeDormitoryText(room)];
    housesOf.set(number, (housesOf.get(number) ?? new Set()).add(house));
    return { room, number, inHouse: roomInBuilding(house, number) };
  });
  return places.map(({ room, number, inHouse }) => {
    const isOne = inHouse === number || (known.has(number) && !known.has(inHouse) && housesOf.get(number)?.size === 1);
    return isOne ? room : inHouse;
  });
}
