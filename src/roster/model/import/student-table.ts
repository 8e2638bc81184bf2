import type { ImportField } from '../../contract/student-import.ts';
import { isRepeatedHeaderRow, suggestFieldMapping } from './field-matching.ts';
import { TableRefusal, type TabularSheet } from './tabular-sheet.ts';

export const STUDENT_SHEET = '学生名单';
export const INSTRUCTION_SHEET = '填写说明';
export const VERSION_KEY = '模板版本';

/** A sheet with the fields that its columns seem to hold. */
export function mapSheet({ name, headers, records, originalRowNumbers }: TabularSheet) {
  const mapping = suggestFieldMapping(headers, records);
  const [first] = records;
  const from = first && isRepeatedHeaderRow(first, mapping.studentNo, mapping.fullName) ? 1 : 0;
  return { name, headers, records: records.slice(from), rowNumbers: originalRowNumbers.slice(from), mapping };
}

/** The sheet that lists students, with the version of the template if the file is one. */
export function pickStudentSheet(
  sheets: readonly TabularSheet[],
  required: readonly ImportField[] = ['studentNo', 'fullName'],
) {
  const tables = sheets.filter(({ name }) => name !== INSTRUCTION_SHEET);
  const isWanted = ({ headers, records }: TabularSheet) => {
    const mapping = suggestFieldMapping(headers, records);
    return required.every((field) => mapping[field]);
  };
  const sheet = tables.find(isWanted) ?? tables[0];
  if (!sheet) throw new TableRefusal('没有可导入的学生数据表。');
  const instructions = sheets.find(({ name }) => name === INSTRUCTION_SHEET)?.records ?? [];
  const templateVersion = instructions.find((record) => record.键 === VERSION_KEY)?.值 ?? '';
  return { ...mapSheet(sheet), templateVersion };
}
