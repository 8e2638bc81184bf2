import { IMPORT_FIELDS } from '../../contract/student-import.ts';
import { describeImportErrorCode } from '../../model/import/import-errors.ts';
import { IMPORT_FIELD_LABELS } from '../../model/import/import-fields.ts';
import { rowTexts } from '../../model/import/row-texts.ts';
import { INSTRUCTION_SHEET, STUDENT_SHEET, VERSION_KEY } from '../../model/import/student-table.ts';
import { inSpreadsheetThread } from './spreadsheet-thread.ts';
import type { importRows } from './tables.ts';

export const TEMPLATE_VERSION = '1.0';

const LABELS = IMPORT_FIELDS.map((field) => IMPORT_FIELD_LABELS[field]);
const STUDENT_COLUMNS = {
  columnWidths: [18, 12, 8, 12, 16, 16, 24],
  textColumns: [IMPORT_FIELDS.indexOf('studentNo'), IMPORT_FIELDS.indexOf('dormitory')],
};

/**
 * A reader takes the row that names the most fields for the header, among the first ten: the names of the fields may
 * only follow below those, or the version in the second row is lost.
 */
const INSTRUCTIONS = [
  ['键', '值'],
  [VERSION_KEY, TEMPLATE_VERSION],
  ['使用方法', '在另一张表中每行填写一人，保存后在课岚网选择这个文件。'],
  ['必填', '前两列必填，其余各列可以留空。'],
  ['留空', '留空的内容不会清除系统里已有的资料。'],
  ['重复', '同一个班里，每人一行，不要重复。'],
  ['表头', '请保留第一行，不要改动各列的标题。'],
  ['数字', '长数字请完整填写，不要显示成 1.23E+17。'],
  ['检查', '导入前会逐行检查，有疑问的行会先列出来。'],
  ['安全', '不要在表中填写身份证号和家庭住址。'],
  ['学号', '必填，1 至 100 个字符，本班内不能重复。'],
  ['姓名', '必填，1 至 191 个字符。'],
  ['性别', '男或女。'],
  ['成绩分组', '如 A、B、C。'],
  ['学生住宿类型', '走读生、内宿生或半走读。'],
  ['宿舍号', '如 3号楼 412。'],
  ['班级职务', '多个职务用顿号分开，如 班长、数学科代表。'],
];

export function templateFile() {
  return inSpreadsheetThread('writeWorkbook', [
    { name: STUDENT_SHEET, rows: [LABELS], ...STUDENT_COLUMNS },
    { name: INSTRUCTION_SHEET, rows: INSTRUCTIONS, columnWidths: [16, 60] },
  ]);
}

/**
 * The rows that could not be imported, each with its reasons: corrected, the file can be imported as it is. A club finds
 * its children by their class.
 */
export function errorFile(rows: readonly Pick<typeof importRows.$inferSelect, 'content' | 'errorCodes'>[]) {
  const failed = rows.filter(({ errorCodes }) => errorCodes.length > 0);
  const lines = failed.map(({ content, errorCodes }) => {
    const texts = rowTexts(content);
    const reasons = errorCodes.map(describeImportErrorCode).join('；');
    return [...IMPORT_FIELDS.map((field) => texts[field]), content.className, content.originalRowNumber, reasons];
  });
  return inSpreadsheetThread('writeWorkbook', [
    {
      ...STUDENT_COLUMNS,
      name: STUDENT_SHEET,
      rows: [[...LABELS, '班级', '原行号', '问题'], ...lines],
      columnWidths: [...STUDENT_COLUMNS.columnWidths, 12, 8, 48],
    },
  ]);
}
