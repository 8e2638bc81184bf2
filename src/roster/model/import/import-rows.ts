import {
  type DuplicateAction,
  type FieldMapping,
  IMPORT_FIELDS,
  type ImportField,
  MASKED_FIELDS,
  type StudentImportRow,
} from '../../contract/student-import.ts';
import { parseClassPositionsText } from '../class-positions.ts';
import { findBuildingHeader, nameRooms } from './buildings.ts';
import { normalizeGender, normalizeResidencyType, normalizeStudentName, normalizeStudentNo } from './cell-values.ts';
import { isRepeatedHeaderRow, type TableRecord } from './field-matching.ts';
import { mapInSlices } from './in-slices.ts';
import { classTextReader } from './student-table.ts';

/** A table that a teacher brought, whatever way it came. */
export interface ImportTable {
  headers: string[];
  records: TableRecord[];
  /** One for each record. */
  rowNumbers: number[];
  rowRefs: string[];
}

/** Reads each text once: a list repeats the same few words thousands of times. */
function remembering<Value>(read: (text: string) => Value): (text: string) => Value {
  const known = new Map<string, Value>();
  return (text) => {
    const value = known.has(text) ? (known.get(text) as Value) : read(text);
    known.set(text, value);
    return value;
  };
}

/** The column of the buildings in which the rooms are, if the table has one. */
export const buildingColumnOf = ({ headers }: Pick<ImportTable, 'headers'>, mapping: FieldMapping): string =>
  mapping.dormitory && findBuildingHeader(headers, Object.values(mapping));

/** What the service checks and stores for each row of the table. */
export async function toImportRows(
  { headers, records, rowNumbers, rowRefs }: ImportTable,
  mapping: FieldMapping,
  duplicateAction: DuplicateAction,
  roomsOfClass: readonly string[] = [],
): Promise<StudentImportRow[]> {
  const fieldMask = MASKED_FIELDS.filter((field) => mapping[field]);
  const genderOf = remembering(normalizeGender);
  const residencyOf = remembering(normalizeResidencyType);
  const positionsOf = remembering(parseClassPositionsText);
  const isMapped = mapping.studentNo !== '' && mapping.fullName !== '';
  const building = buildingColumnOf({ headers }, mapping);
  const rooms = building
    ? nameRooms(
        records.map((record) => ({ building: record[building] ?? '', room: record[mapping.dormitory] ?? '' })),
        roomsOfClass,
      )
    : null;
  const classOf = classTextReader(headers);
  let before = { texts: '', className: '' };
  const rows = await mapInSlices(records, (record, index): StudentImportRow | null => {
    if (isRepeatedHeaderRow(record, mapping.studentNo, mapping.fullName)) return null;
    const cell = (field: ImportField) => (mapping[field] && record[mapping[field]]) || '';
    const texts = IMPORT_FIELDS.map(cell).join('\n');
    const className = classOf(record);
    // Lists with a line for each parent say nothing new of the child in the second one.
    const isSame = texts === before.texts && (!className || className === before.className);
    const isNews = texts.trim() !== '' && (!isSame || !cell('studentNo'));
    if (isMapped && !isNews) return null;
    before = { texts, className };
    const rowNumber = rowNumbers[index] ?? index + 2;
    return {
      sourceRowRef: rowRefs[index] || `row-${rowNumber}`,
      originalRowNumber: rowNumber,
      studentNo: normalizeStudentNo(cell('studentNo')),
      fullName: normalizeStudentName(cell('fullName')),
      className: className || null,
      gender: genderOf(cell('gender')),
      academicGroup: cell('academicGroup').trim() || null,
      residencyType: residencyOf(cell('residencyType')),
      dormitory: (rooms?.[index] ?? cell('dormitory')).trim() || null,
      classPositions: positionsOf(cell('classPositions')),
      fieldMask,
      duplicateAction,
    };
  });
  return rows.filter((row) => row !== null);
}
