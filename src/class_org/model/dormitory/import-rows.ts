/*
 * Turns the records of an imported list into room changes for the students of one class. The
 * headers are mapped to fields first, the records become rows by that mapping, and the rows are
 * then matched with students and given an action and issues. Matching goes row by row, then twice
 * over the whole list, as repeated students and full rooms show only there; these two passes write
 * into the matched rows. Errors make a row INVALID, warnings leave its action alone, and only rows
 * that end as UPDATE are handed on for saving.
 */
import { areTwoClasses } from '#roster/model/class-names.ts';
import { findBuildingHeader, nameRooms } from '#roster/model/import/buildings.ts';
import { comparedStudentName, isSchoolNumber, normalizeStudentNo } from '#roster/model/import/cell-values.ts';
import { findBestHeader, findStudentNoHeader, type TableRecord } from '#roster/model/import/field-matching.ts';
import { IMPORT_FIELD_SYNONYMS } from '#roster/model/import/import-fields.ts';
import { findClassColumn } from '#roster/model/import/student-table.ts';
import { entryOf } from './dormitory-settings.ts';
import { countByRoom, type DormitoryStudentEntry, roomOf } from './occupancy.ts';
import { normalizeDormitoryText } from './room-numbers.ts';

/** For each field the header of its column; empty for none. */
export interface DormitoryFieldMapping {
  studentNo: string;
  fullName: string;
  /** Of lists that name it beside the room. */
  building: string;
  dormitory: string;
}

export interface DormitoryImportSource {
  headers: string[];
  records: TableRecord[];
  /**
   * Parallel to `records`, as is `sourceRowRefs`: both are read by the record's index, so neither
   * may be filtered alone.
   */
  originalRowNumbers: number[];
  /** Empty when the source has none. */
  sourceRowRefs: string[];
  fileName: string;
}

/** A row of the list, in its own words; the room with its building. */
export interface DormitoryImportRow extends Omit<DormitoryFieldMapping, 'building'> {
  /** Its own among the rows. */
  sourceRowRef: string;
  originalRowNumber: number;
  /** Empty when the list doesn't say it. */
  className: string;
}

/**
 * INVALID as soon as one issue is an error; UNCHANGED when the student already has that room, so
 * that there is nothing to save.
 */
export type DormitoryImportAction = 'UPDATE' | 'UNCHANGED' | 'INVALID';

export interface DormitoryImportIssue {
  code: string;
  message: string;
  severity: 'error' | 'warning';
}

export interface MatchedImportRow extends DormitoryImportRow {
  /**
   * Null only in INVALID rows, since whatever leaves a row without a student adds an error. An
   * INVALID row may still have one.
   */
  matchedStudent: DormitoryStudentEntry | null;
  action: DormitoryImportAction;
  issues: DormitoryImportIssue[];
}

export interface DormitoryImportCommitRow {
  sourceRowRef: string;
  originalRowNumber: number;
  studentId: string;
  fullName: string;
  dormitory: string;
}

export interface DormitoryImportOutcome {
  sourceRowRef: string;
  status: 'UPDATED' | 'FAILED';
  message: string;
}

/** No column serves two fields. */
export function mapDormitoryHeaders(headers: readonly string[]): DormitoryFieldMapping {
  const studentNo = findStudentNoHeader(headers);
  const fullName = findBestHeader(headers, IMPORT_FIELD_SYNONYMS.fullName, new Set([studentNo]));
  const used = [studentNo, fullName];
  const findRoom = (...others: string[]) =>
    findBestHeader(headers, IMPORT_FIELD_SYNONYMS.dormitory, new Set([...used, ...others]));
  // The building is looked for first and its column kept from the room. Where no second column is
  // left for the room, the building is given up and the room searched again with that column free.
  const building = findBuildingHeader(headers, used);
  const dormitory = building && findRoom(building);
  // 宿舍楼号 alone may well hold the rooms.
  return dormitory
    ? { studentNo, fullName, building, dormitory }
    : { studentNo, fullName, building: '', dormitory: findRoom() };
}

export function buildDormitoryImportRows(
  { headers, records, originalRowNumbers, sourceRowRefs }: Omit<DormitoryImportSource, 'fileName'>,
  mapping: DormitoryFieldMapping,
  roomsOfClass: readonly string[],
): DormitoryImportRow[] {
  // A field without a column has the header '' and reads as ''; so does an absent or empty cell.
  const textOf = (record: TableRecord, header: string) => (header && entryOf(record, header)) || '';
  // All records go in together and the names are read back by index, so the records must keep
  // their order and number here.
  const rooms = nameRooms(
    records.map((record) => ({ building: textOf(record, mapping.building), room: textOf(record, mapping.dormitory) })),
    roomsOfClass,
  );
  const classColumn = findClassColumn(headers);
  return records.map((record, index) => {
    // Without a number of its own: below a header.
    const originalRowNumber = originalRowNumbers[index] ?? index + 2;
    // `||` for the ref, since an empty one counts as none; a first record with neither ref nor
    // number gets 2 and `row-2`. The teacher's choices are looked up by this ref.
    return {
      sourceRowRef: sourceRowRefs[index] || `row-${originalRowNumber}`,
      originalRowNumber,
      studentNo: textOf(record, mapping.studentNo),
      fullName: textOf(record, mapping.fullName),
      dormitory: rooms[index] ?? '',
      className: textOf(record, classColumn),
    };
  });
}

const error = (code: string, message: string): DormitoryImportIssue => ({ code, message, severity: 'error' });
const warning = (code: string, message: string): DormitoryImportIssue => ({ code, message, severity: 'warning' });
const hasError = (issues: readonly DormitoryImportIssue[]) => issues.some(({ severity }) => severity === 'error');

/**
 * Keeps all students of a key, in their order, so that the caller can tell a unique match from an
 * ambiguous one. A null or empty key is left out, so nobody is found by a missing number or name.
 */
function indexBy(students: readonly DormitoryStudentEntry[], keyOf: (student: DormitoryStudentEntry) => string | null) {
  const index = new Map<string, DormitoryStudentEntry[]>();
  for (const student of students) {
    const key = keyOf(student);
    if (key) index.set(key, [...(index.get(key) ?? []), student]);
  }
  return index;
}

interface MatchOptions {
  /** The class whose students these are. */
  className: string;
  /** By row; empty where the teacher wants nobody. */
  choices: ReadonlyMap<string, string>;
  roomCapacities: Readonly<Record<string, number>>;
  defaultCapacity: number;
}

/** Whose row each one is, and what it would change. */
export function matchDormitoryImportRows(
  rows: readonly DormitoryImportRow[],
  students: readonly DormitoryStudentEntry[],
  { className, choices, roomCapacities, defaultCapacity }: MatchOptions,
): MatchedImportRow[] {
  // Made once for the list: it judges from all rows together which class and whose numbers the
  // list holds.
  const find = studentFinder(rows, students, className);
  const byId = new Map(students.map((student) => [student.id, student]));

  const matched = rows.map((row): MatchedImportRow => {
    const issues: DormitoryImportIssue[] = [];
    const room = normalizeDormitoryText(row.dormitory);
    if (!comparedStudentName(row.fullName)) issues.push(error('FULL_NAME_REQUIRED', '缺少姓名'));
    if (!room) issues.push(error('DORMITORY_REQUIRED', '缺少宿舍号'));
    // Undefined leaves the row to the search, '' refuses it, and an id from `students` settles it
    // without comparing number or name. An id that isn't among them falls back to the search.
    const choice = choices.get(row.sourceRowRef);
    let matchedStudent = byId.get(choice ?? '') ?? null;
    if (choice === '') issues.push(error('STUDENT_NOT_FOUND', '已选择不匹配，不会导入'));
    else if (!matchedStudent) matchedStudent = find(row, issues);
    // An empty room equals that of a student who has none, but such a row is INVALID for its
    // missing room before this counts.
    const isThere = matchedStudent !== null && roomOf(matchedStudent) === room;
    return { ...row, matchedStudent, issues, action: hasError(issues) ? 'INVALID' : isThere ? 'UNCHANGED' : 'UPDATE' };
  });

  // Repeated rows go first: those refused are no longer UPDATE, so they don't fill a room in the
  // count that follows.
  refuseRepeatedStudents(matched);
  warnOfFullRooms(matched, students, (room) => entryOf(roomCapacities, room) ?? (defaultCapacity || 4));
  return matched;
}

/** By number, else by a name that only one student has. What speaks against it is added to the issues. */
function studentFinder(
  rows: readonly DormitoryImportRow[],
  students: readonly DormitoryStudentEntry[],
  className: string,
) {
  const byName = indexBy(students, ({ fullName }) => comparedStudentName(fullName));
  const byNumber = indexBy(students, ({ studentNo }) => normalizeStudentNo(studentNo));
  const numbers = rows.map(({ studentNo }) => normalizeStudentNo(studentNo)).filter((number) => number !== null);
  // Of 40 numbers with 12 known, 24 < 40 and the list counts as one of several classes; with 20
  // known it doesn't. With none known the numbers tell nothing about the list, so names still
  // decide.
  const knownCount = numbers.filter((number) => byNumber.has(number)).length;
  // In the list of a whole building a number that is unknown here belongs to another class, where somebody may have
  // the name of one of ours.
  const listsOthers = knownCount > 0 && knownCount * 2 < numbers.length;

  const listedClass = listedClassName(rows, (name) => byName.has(name));

  // Checks the class first, then the number, then the name. Wherever this returns null the row has
  // an error, pushed here or, for a missing name, by the caller.
  return (row: DormitoryImportRow, issues: DormitoryImportIssue[]): DormitoryStudentEntry | null => {
    const name = comparedStudentName(row.fullName); // lists write 孙　逸, to make it as wide as 陈思远
    const number = normalizeStudentNo(row.studentNo);
    const [numbered, ...alsoNumbered] = (number && byNumber.get(number)) || [];
    // A school number and the name together outweigh the class column, so such a student is taken
    // even beside another class.
    const isSurelyOurs = numbered && isSchoolNumber(number) && comparedStudentName(numbered.fullName) === name;
    const isOurClass = row.className === listedClass || !areTwoClasses(row.className, className);
    if (row.className && !isSurelyOurs && !isOurClass) {
      issues.push(error('STUDENT_OF_OTHER_CLASS', `表中是“${row.className}”的学生，请人工选择`));
      return null;
    }
    if (alsoNumbered.length > 0) {
      issues.push(error('STUDENT_NUMBER_AMBIGUOUS', '学号匹配到多名学生，请人工选择'));
      return null;
    }
    if (numbered) {
      // Without a name the numbered student is still returned: the row stays INVALID for the
      // missing name, but shows whom the number means.
      if (!name || comparedStudentName(numbered.fullName) === name) return numbered;
      const message = `学号匹配到「${numbered.fullName}」，与识别姓名不一致，请人工确认`;
      issues.push(error('STUDENT_NUMBER_NAME_MISMATCH', message));
      return null;
    }
    if (!name) return null; // that is an issue already
    // A number that gets this far belongs to nobody in `students`.
    if (number && listsOthers) {
      issues.push(error('STUDENT_NOT_FOUND', '当前班级未找到该学号，请人工选择'));
      return null;
    }
    const [named, ...alsoNamed] = byName.get(name) ?? [];
    if (!named) issues.push(error('STUDENT_NOT_FOUND', '当前班级未找到该姓名'));
    else if (alsoNamed.length > 0) issues.push(error('STUDENT_NAME_AMBIGUOUS', '当前班级存在同名学生，请人工选择'));
    else {
      // Only a warning, so the row can still be saved.
      if (number) issues.push(warning('STUDENT_NUMBER_NOT_FOUND', '学号未匹配，已按唯一姓名匹配，请核对学生身份'));
      return named;
    }
    return null;
  };
}

/**
 * What the list calls the class, as 2503 for 高二3班: the 班级 beside which most of its students stand, and few others. Beside
 * that of the class next door there may be a namesake.
 */
function listedClassName(rows: readonly DormitoryImportRow[], isOurs: (name: string) => boolean): string | undefined {
  // `ours` counts distinct names, so one namesake repeated over many rows stays 1, while `all`
  // counts rows. Rows without a class form a group of their own under ''.
  const listed = [...new Set(rows.map(({ className }) => className))].map((className) => {
    const names = rows
      .filter((row) => row.className === className)
      .map(({ fullName }) => comparedStudentName(fullName));
    return { className, ours: new Set(names.filter(isOurs)).size, all: names.length };
  });
  const [most, next] = listed.sort((a, b) => b.ours - a.ours);
  // With 30 of ours in 45 rows, 30 ≥ 2 and 60 ≥ 45, and if the next class has 1, this one is ours.
  // Two classes with equally many give no answer, nor does a single match.
  const isOne = most && most.ours >= 2 && most.ours * 2 >= most.all && most.ours > (next?.ours ?? 0);
  return isOne ? most.className : undefined;
}

function refuseRepeatedStudents(rows: readonly MatchedImportRow[]) {
  const byStudent = new Map<string, MatchedImportRow[]>();
  for (const row of rows) {
    // INVALID rows can't stand in the way of a good one. UNCHANGED rows do count, so a student
    // listed with the present room and with another is a conflict.
    if (row.action === 'INVALID' || !row.matchedStudent) continue;
    const { id } = row.matchedStudent;
    const same = byStudent.get(id);
    if (same) same.push(row);
    else byStudent.set(id, [row]);
  }
  for (const same of byStudent.values()) {
    // Compared normalized: 301 and ３０１ are one room, of which the first row stays and the rest are
    // refused. With 301 and 302 all rows are refused, since nothing tells which is right. For a
    // student listed once `slice(1)` is empty.
    const isOneRoom = new Set(same.map(({ dormitory }) => normalizeDormitoryText(dormitory))).size === 1;
    for (const row of isOneRoom ? same.slice(1) : same) {
      row.action = 'INVALID';
      row.issues.push(
        isOneRoom
          ? error('DUPLICATE_ROW', '该学生和宿舍号在文件中重复')
          : error('STUDENT_TARGET_CONFLICT', '同一学生对应了不同宿舍号'),
      );
    }
  }
}

function warnOfFullRooms(
  rows: readonly MatchedImportRow[],
  students: readonly DormitoryStudentEntry[],
  capacityOf: (room: string) => number,
) {
  const updates = rows.filter(({ action }) => action === 'UPDATE');
  // Starts from the present rooms and then moves the updated students, so whoever leaves frees a
  // place: in a room of 4 with 4, one out and one in gives 4 and no warning.
  const rooms = new Map(students.map((student) => [student.id, roomOf(student)]));
  for (const { matchedStudent, dormitory } of updates) {
    if (matchedStudent) rooms.set(matchedStudent.id, normalizeDormitoryText(dormitory));
  }
  const counts = countByRoom(rooms.values());
  // Goes over the updates, not the rooms: all rows into an overfull room get the warning, and a
  // room that nobody is moved into gets none.
  for (const { dormitory, issues } of updates) {
    const room = normalizeDormitoryText(dormitory);
    const capacity = capacityOf(room);
    if ((counts.get(room) ?? 0) > capacity) {
      issues.push(warning('ROOM_OVER_CAPACITY', `导入后将超过当前 ${capacity} 人容量`));
    }
  }
}

/**
 * Hands on the room in normalized form, the one that was compared and counted, but the name as the
 * list has it.
 */
export const rowsToCommit = (rows: readonly MatchedImportRow[]): DormitoryImportCommitRow[] =>
  rows.flatMap(({ action, matchedStudent, sourceRowRef, originalRowNumber, fullName, dormitory }) =>
    action === 'UPDATE' && matchedStudent
      ? [
          {
            sourceRowRef,
            originalRowNumber,
            studentId: matchedStudent.id,
            fullName,
            dormitory: normalizeDormitoryText(dormitory),
          },
        ]
      : [],
  );
