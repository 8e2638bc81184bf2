/*
 * Moves students between rooms, edits and deletes rooms, and imports assignments, keeping student
 * records and room settings in step. Each student's record is written first and the settings are
 * changed after it, so a refused write leaves no trace of that student in the settings. Writes run
 * one at a time. When one fails, saving and deleting stop and can be repeated for those who are
 * left, while an import notes the failure and goes on.
 */
import { messageOf } from '#core/request/errors.ts';
import type { DormitorySettings } from '../../model/dormitory/dormitory-settings.ts';
import type { DormitoryImportCommitRow, DormitoryImportOutcome } from '../../model/dormitory/import-rows.ts';
import { type DormitoryCapacityResult, expandDormitoryCapacities } from '../../model/dormitory/occupancy.ts';
import {
  capacitiesExpanded,
  occupantRenumbered,
  type RoomEdit,
  roomDeleted,
  roomEdited,
  studentImported,
  studentMoved,
} from '../../model/dormitory/room-changes.ts';
import { dormitoryRoom, type Resident, residencyForRoomKind } from '../../model/dormitory/rooms.ts';
import type { DormitoryRecords } from './records.ts';

/** Some students have been written when it failed: what was asked for can be finished by asking again. */
export class PartlyDone extends Error {
  /**
   * How many students were done before the failure, not counting the one that failed.
   */
  readonly count: number;

  constructor(count: number, cause: unknown) {
    super(messageOf(cause, '保存失败'), { cause });
    this.count = count;
  }
}

export interface DormitoryImportCommitResult {
  outcomes: DormitoryImportOutcome[];
  capacityResults: DormitoryCapacityResult[];
}

type Change = (settings: DormitorySettings) => DormitorySettings;

/**
 * Read at the moment of the call, so it reflects changes made by earlier students in the same run.
 */
const residencyIn = ({ settings, residents }: DormitoryRecords, room: string) =>
  residencyForRoomKind(dormitoryRoom(settings.read(), residents(), room).kind);

/** Into a room, or with null out of the one they have. All operations say whether the browser kept its part. */
export async function moveStudent(
  records: DormitoryRecords,
  student: Resident,
  target: string | null,
  bed?: number,
): Promise<boolean> {
  // Taken before the write, because the settings change needs to know who lived where until then.
  const before = records.residents();
  // Leaving a room clears only the room; the residency type stays as it was. Entering one takes
  // the type that goes with the kind of that room.
  await records.write(
    student,
    target === null ? { dormitory: null } : { dormitory: target, residencyType: residencyIn(records, target) },
  );
  return records.settings.change((settings) => studentMoved(settings, before, student, target, bed));
}

/** One after the other; a failure after the first one is a `PartlyDone`. */
async function writeInTurn(students: readonly Resident[], write: (student: Resident) => Promise<unknown>) {
  for (const [index, student] of students.entries()) {
    try {
      await write(student);
    } catch (error) {
      // The index equals the number already written: a failure at index 2 means two are done. At
      // index 0 nothing has changed, so the error is passed on as it is.
      throw index > 0 ? new PartlyDone(index, error) : error;
    }
  }
}

export async function saveRoom(records: DormitoryRecords, former: string, edit: RoomEdit): Promise<boolean> {
  const residencyType = residencyForRoomKind(edit.kind);
  // With a new number every occupant has to be written. With the same number only those whose
  // residency type differs are, so a mere change of capacity writes nobody.
  const toWrite = records
    .residents()
    .filter(
      (student) => student.dormitory === former && (former !== edit.number || student.residencyType !== residencyType),
    );
  await writeInTurn(toWrite, async (student) => {
    // Read anew for each student, since the ones before have already moved.
    const before = records.residents();
    await records.write(student, { dormitory: edit.number, residencyType });
    records.settings.change((settings) => occupantRenumbered(settings, before, student, edit));
  });
  // Reached only when all are written. After a failure the former room is therefore still in the
  // settings, and saving again with the same `former` finds those who remain.
  return records.settings.change((settings) => roomEdited(settings, former, edit));
}

/** Its students have none afterwards; how many there were. */
export async function deleteRoom(records: DormitoryRecords, room: string) {
  // Whoever left in an earlier attempt is no longer among them, so the count is that of this call
  // alone.
  const occupants = records.residents().filter(({ dormitory }) => dormitory === room);
  await writeInTurn(occupants, (student) => moveStudent(records, student, null));
  const isStored = records.settings.change((settings) => roomDeleted(settings, room));
  return { count: occupants.length, isStored };
}

/** Row by row: one that fails keeps nobody else from the new room. */
export async function importRows(records: DormitoryRecords, rows: readonly DormitoryImportCommitRow[]) {
  // The homes before the first row, which the capacities are worked out from at the end together
  // with the rows that succeeded.
  const before = records.residents();
  const done: DormitoryImportCommitRow[] = [];
  const outcomes: DormitoryImportOutcome[] = [];
  for (const row of rows) {
    const { sourceRowRef, studentId, dormitory } = row;
    try {
      const residents = records.residents();
      const student = residents.find(({ id }) => id === studentId);
      // Thrown inside the `try`, so an unknown student becomes a failed row and does not end the
      // import.
      if (!student) throw new Error('学生档案尚未读取');
      await records.write(student, { dormitory, residencyType: residencyIn(records, dormitory) });
      records.settings.change((settings) => studentImported(settings, residents, student, dormitory));
      // Only rows that got this far count towards the capacity; a failed one takes no place in the
      // room.
      done.push(row);
      outcomes.push({ sourceRowRef, status: 'UPDATED', message: '宿舍号已更新' });
    } catch (error) {
      outcomes.push({ sourceRowRef, status: 'FAILED', message: messageOf(error, '宿舍号保存失败') });
    }
  }
  const { roomCapacities, capacity } = records.settings.read();
  // Worked out once after the loop. With a capacity of 1 and two rows written into an empty 501,
  // the room grows to 2 in one go.
  const capacityResults = expandDormitoryCapacities(before, done, roomCapacities, capacity);
  const grow: Change = (settings) => capacitiesExpanded(settings, capacityResults);
  return { outcomes, capacityResults, isStored: records.settings.change(grow) };
}
