/*
 * Checks what remains when writes fail halfway through saving a room, deleting one or importing
 * rows. A small in-memory class stands behind the operations and refuses writes by their running
 * number. The tests then look at the students' homes, the settings and the number of writes,
 * mostly after asking for the same thing again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { holdingStore } from '#core/browser-store.ts';
import { openTab } from '#core/testing.ts';
import { dormitorySettingsStore } from '../../model/dormitory/dormitory-settings.ts';
import type { RoomEdit } from '../../model/dormitory/room-changes.ts';
import type { Resident } from '../../model/dormitory/rooms.ts';
import { deleteRoom, importRows, moveStudent, PartlyDone, saveRoom } from './operations.ts';
import type { DormitoryRecords } from './records.ts';

beforeEach(() => void openTab());
afterEach(() => vi.unstubAllGlobals());

/** Four students of room 301; the service refuses the writes with these numbers. */
function classWith(refused: number[] = []) {
  // The letter serves as id, student number and name alike.
  let residents: Resident[] = [...'ABCD'].map((id) => ({
    id,
    studentNo: id,
    fullName: id,
    gender: null,
    dormitory: '301',
    residencyType: 'BOARDING',
    version: 1,
  }));
  let writes = 0;
  const records: DormitoryRecords = {
    residents: () => residents,
    settings: holdingStore(dormitorySettingsStore('class-1')),
    async write(student, home) {
      // Refused attempts count too, from 1 on. With `[3]` the third write fails, and trying again
      // is the fourth, which succeeds.
      writes += 1;
      if (refused.includes(writes)) throw new Error('已在别处更新');
      // A new array is made each time, so a list that an operation took beforehand still shows the
      // former homes.
      residents = residents.map((one) => (one.id === student.id ? { ...one, ...home, version: one.version + 1 } : one));
    },
  };
  const homes = () => residents.map(({ dormitory, residencyType }) => `${dormitory} ${residencyType}`);
  return { records, homes, countWrites: () => writes };
}

const edit: RoomEdit = {
  number: '401',
  capacity: 4,
  bedLevel: 1,
  kind: 'LUNCH',
  leaderId: 'A',
  isMixed: false,
  bedNumbers: [],
};

test('a room whose students could not all move is finished by saving again', async () => {
  const { records, homes, countWrites } = classWith([3]);
  // A and B are written, C is refused, and D is not tried.
  await expect(saveRoom(records, '301', edit)).rejects.toMatchObject({ count: 2, message: '已在别处更新' });
  expect(homes()).toEqual(['401 HALF_DAY', '401 HALF_DAY', '301 BOARDING', '301 BOARDING']);
  // Both rooms exist while the students are split between them.
  expect(records.settings.read().rooms).toEqual(['301', '401']);
  expect(await saveRoom(records, '301', edit)).toBe(true);
  expect(new Set(homes())).toEqual(new Set(['401 HALF_DAY']));
  expect(records.settings.read()).toMatchObject({ rooms: ['401'], roomLeaders: { 401: 'A' } });
  // Three attempts the first time, then only C and D, who were still in 301.
  expect(countWrites()).toBe(5);

  await saveRoom(records, '401', { ...edit, capacity: 6 });
  expect(countWrites()).toBe(5); // nobody's record says anything of it
});

test('a failure at the first student is an ordinary one; a deletion goes on where it stopped', async () => {
  // The first deletion stops at write 1 with nobody moved. The second moves A and stops at write
  // 3. The third has B, C and D left, hence its count of 3.
  const { records, homes } = classWith([1, 3]);
  await expect(deleteRoom(records, '301')).rejects.not.toBeInstanceOf(PartlyDone);
  await expect(deleteRoom(records, '301')).rejects.toMatchObject({ count: 1 });
  expect(await deleteRoom(records, '301')).toEqual({ count: 3, isStored: true });
  expect(new Set(homes())).toEqual(new Set(['null BOARDING']));
  expect(records.settings.read().rooms).toEqual([]);
});

test('a row that fails keeps nobody else from the new room, which grows', async () => {
  const { records, homes } = classWith([2]);
  const [first] = records.residents() as [Resident];
  await moveStudent(records, first, null); // the first write
  // With room for one by default, two arrivals are enough to make 501 grow.
  records.settings.change((settings) => ({ ...settings, capacity: 1 }));
  const rows = [...'ABC'].map((studentId) => ({
    sourceRowRef: studentId,
    originalRowNumber: 1,
    studentId,
    fullName: studentId,
    dormitory: '501',
  }));
  // Write 1 was the move above, so A meets the refused write 2, and B and C go through with 3 and
  // 4.
  const { outcomes, capacityResults } = await importRows(records, rows);
  expect(outcomes.map(({ status, message }) => `${status} ${message}`)).toEqual([
    'FAILED 已在别处更新',
    'UPDATED 宿舍号已更新',
    'UPDATED 宿舍号已更新',
  ]);
  expect(homes()).toEqual(['null BOARDING', '501 BOARDING', '501 BOARDING', '301 BOARDING']);
  expect(capacityResults).toMatchObject([{ room: '501', previousCapacity: 1, capacity: 2 }]);
  expect(records.settings.read().roomCapacities).toMatchObject({ 301: 4, 501: 2 });
});
