import { IMPORT_FIELDS, type ImportField, type ReceivedRow } from '../../contract/student-import.ts';

const WORDS: Record<string, string> = {
  MALE: '男',
  FEMALE: '女',
  BOARDING: '内宿生',
  DAY: '走读生',
  HALF_DAY: '半走读',
};

/** What was understood of a row, in words that a list may use again; empty for nothing. */
export function rowTexts(row: Pick<ReceivedRow, ImportField>): Record<ImportField, string> {
  const textOf = (field: ImportField) => {
    const value = row[field];
    if (field === 'gender' || field === 'residencyType') return WORDS[String(value)] ?? '';
    return Array.isArray(value) ? value.join('、') : (value ?? '');
  };
  return Object.fromEntries(IMPORT_FIELDS.map((field) => [field, textOf(field)])) as Record<ImportField, string>;
}
