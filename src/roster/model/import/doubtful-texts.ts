import type { FieldMapping, ImportField } from '../../contract/student-import.ts';
import { parseClassPositionsText } from '../class-positions.ts';
import { hasLostDigits, isName, normalizeGender, normalizeResidencyType } from './cell-values.ts';
import type { TableRecord } from './field-matching.ts';

/** Spreadsheets make 3月12日, 3/12/26 or 12-Mar of the room 3-12. */
const DATE = /^(\d+年)?\d+月(\d+日)?$|^\d+\/\d+\/\d+$|^(\d+-)?[A-Z][a-z]{2}(-\d+)?$/;
const isDate = (text: string) => DATE.test(text);

/** In a list without a header, the numbers of identity cards would fall into the column behind the gender. */
const isIdentityCard = (text: string) => /^\d{17}[\dx]$/i.test(text);

/** The column 班级名称 is taken for the names where theirs is called 学生: then its values are classes. */
const isClass = (text: string) => /(年级|[\d一二三四五六七八九十)])班$/.test(text);

const isUnknownGender = (text: string) =>
  normalizeGender(text) === 'UNKNOWN' && !/未知|未填|其[它他]|other/i.test(text);

const NOT_UNDERSTOOD = '无法识别，将留空';
const DOUBTS: [ImportField, problem: string, isDoubtful: (text: string) => boolean][] = [
  ['studentNo', '不像学号，请核对', (text) => !/[a-z\d]/i.test(text) || isDate(text) || hasLostDigits(text)],
  ['fullName', '不像姓名，请核对', (text) => !isName(text) || isClass(text)],
  ['gender', NOT_UNDERSTOOD, isUnknownGender],
  ['academicGroup', '不像成绩分组，请核对', (text) => isDate(text) || isIdentityCard(text)],
  ['residencyType', NOT_UNDERSTOOD, (text) => normalizeResidencyType(text) === null],
  ['dormitory', '像是日期，请核对', isDate],
  ['classPositions', NOT_UNDERSTOOD, (text) => parseClassPositionsText(text).length === 0],
];

export interface DoubtfulTexts {
  texts: string[];
  problem: string;
}

/** What a person should look at before it is imported, by field: often it shows that a column is another one. */
export function findDoubtfulTexts(
  records: readonly TableRecord[],
  mapping: Partial<FieldMapping>,
): Map<ImportField, DoubtfulTexts> {
  return new Map(
    DOUBTS.map(([field, problem, isDoubtful]) => {
      const header = mapping[field];
      const texts = new Set(header ? records.map((record) => record[header]?.trim() ?? '') : []);
      texts.delete('');
      texts.delete(header ?? ''); // repeated further down
      return [field, { problem, texts: [...texts].filter(isDoubtful) }];
    }),
  );
}
