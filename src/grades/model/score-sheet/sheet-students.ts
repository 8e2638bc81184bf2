import { hasLostDigits, normalizeStudentNo } from '#roster/model/import/cell-values.ts';
import type { TableRecord } from '#roster/model/import/field-matching.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import type { ScoreColumnMapping } from './score-columns.ts';

/** Whom a row of the sheet is about, and why it can't be imported, if so. */
export interface SheetStudent {
  /** The first row below the header is row 2. */
  rowNumber: number;
  studentNo: string;
  fullName: string;
  /** Empty until a class is matched. */
  classGroupId: string;
  className: string;
  errors: string[];
}

/** How numbers are compared: 0012 is 12, s1 is S1. */
export const comparedNumber = (studentNo: string) => normalizeStudentNo(studentNo)?.toLowerCase() ?? '';

/** Reads who the rows are about. Whoever is looked up in the roster needs neither number nor class. */
export function readSheetStudents(
  records: readonly TableRecord[],
  mapping: ScoreColumnMapping,
  { defaultClass, isFromRoster = false }: { defaultClass?: { id: string; name: string }; isFromRoster?: boolean } = {},
): Promise<SheetStudent[]> {
  return mapInSlices(records, (record, index) => {
    const cell = (header: string) => (header && record[header]?.trim()) || '';
    const written = cell(mapping.studentNo);
    const studentNo = hasLostDigits(written) ? '' : written; // a spreadsheet makes the same 3.30102E+17 of all
    const fullName = cell(mapping.name);
    const ownClass = cell(mapping.className);
    const className = ownClass || defaultClass?.name.trim() || '';

    const errors: string[] = [];
    if (!studentNo && !isFromRoster) errors.push('缺少学号');
    if (!fullName) errors.push('缺少姓名');
    if (!className && !isFromRoster) errors.push('缺少班级，且未提供默认班级');
    return {
      rowNumber: index + 2,
      studentNo,
      fullName,
      classGroupId: ownClass ? '' : (defaultClass?.id ?? ''),
      className,
      errors,
    };
  });
}
