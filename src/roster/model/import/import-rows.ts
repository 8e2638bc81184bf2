import {
  type DuplicateAction,
  type FieldMapping,
  type ImportField,
  MASKED_FIELDS,
  type StudentImportRow,
} from '../../contract/student-import.ts';
import { parseClassPositionsText } from '../class-positions.ts';
import { normalizeGender, normalizeResidencyType, normalizeStudentName, normalizeStudentNo } from './cell-values.ts';
import { isRepeatedHeaderRow, type TableRecord } from './field-matching.ts';

/** A table that a teacher brought, whatever way it came. */
export interface ImportTable {
  headers: string[];
  records: TableRecord[];
  /** One for each record. */
  rowNumbers: number[];
  rowRefs: string[];
}

/** What the service checks and stores for each row of the table. */
export function toImportRows(
  { records, rowNumbers, rowRefs }: ImportTable,
  mapping: FieldMapping,
  duplicateAction: DuplicateAction,
): StudentImportRow[] {
  const fieldMask = MASKED_FIELDS.filter((field) => mapping[field]);
  return records.flatMap((record, index): StudentImportRow[] => {
    if (isRepeatedHeaderRow(record, mapping.studentNo, mapping.fullName)) return [];
    const cell = (field: ImportField) => (mapping[field] ? (record[mapping[field]] ?? '') : '');
    const rowNumber = rowNumbers[index] ?? index + 2;
    return [
      {
        sourceRowRef: rowRefs[index] || `row-${rowNumber}`,
        originalRowNumber: rowNumber,
        studentNo: normalizeStudentNo(cell('studentNo')),
        fullName: normalizeStudentName(cell('fullName')),
        gender: normalizeGender(cell('gender')),
        academicGroup: cell('academicGroup').trim() || null,
        residencyType: normalizeResidencyType(cell('residencyType')),
        dormitory: cell('dormitory').trim() || null,
        classPositions: parseClassPositionsText(cell('classPositions')),
        fieldMask,
        duplicateAction,
      },
    ];
  });
}
