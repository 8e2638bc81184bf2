import type { FieldMapping, ImportField } from '../../contract/student-import.ts';
import { hasLostDigits, isName, normalizeGender, normalizeResidencyType } from './cell-values.ts';
import type { TableRecord } from './field-matching.ts';

/** Spreadsheets make 3月12日, 3/12/26 or 12-Mar of the room 3-12. */
const DATE = /^(\d+年)?\d+月(\d+日)?$|^\d+\/\d+\/\d+$|^(\d+-)?[A-Z][a-z]{2}(-\d+)?$/;
const isDate = (text: string) => DATE.test(text);

const DOUBTS: [ImportField, problem: string, isDoubtful: (text: string) => boolean][] = [
  ['studentNo', '不像学号，请核对', (text) => !/[a-z\d]/i.test(text) || isDate(text) || hasLostDigits(text)],
  ['fullName', '不像姓名，请核对', (text) => !isName(text)],
  [
    'gender',
    '无法识别，将留空',
    (text) => normalizeGender(text) === 'UNKNOWN' && !/未知|未填|其[它他]|other/i.test(text),
  ],
  ['academicGroup', '像是日期，请核对', isDate],
  ['residencyType', '无法识别，将留空', (text) => normalizeResidencyType(text) === null],
  ['dormitory', '像是日期，请核对', isDate],
];

export interface DoubtfulTexts {
  texts: string[];
  problem: string;
}

/** What a person should look at before it is imported, by field: often it shows that a column is another one. */
export function findDoubtfulTexts(
  records: readonly TableRecord[],
  mapping: FieldMapping,
): Map<ImportField, DoubtfulTexts> {
  return new Map(
    DOUBTS.map(([field, problem, isDoubtful]) => {
      const header = mapping[field];
      const texts = new Set(header ? records.map((record) => record[header]?.trim() ?? '') : []);
      texts.delete('');
      texts.delete(header); // repeated further down
      return [field, { problem, texts: [...texts].filter(isDoubtful) }];
    }),
  );
}
