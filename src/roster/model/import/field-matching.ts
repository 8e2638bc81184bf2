import { type FieldMapping, IMPORT_FIELDS, type ImportField } from '../../contract/student-import.ts';
import { isLatin, normalizeHeader, normalizeHeaders } from './cell-text.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';

/** One row of a table, by header. */
export type TableRecord = Record<string, string>;

export interface HeaderCandidate {
  header: string;
  score: number;
  reason: string;
}

const NO_HEADERS: ReadonlySet<string> = new Set();

/** The headers that may name a field, the likeliest first. A Latin synonym has to be the whole header. */
export function scoreHeaderCandidates(
  headers: readonly string[],
  synonyms: readonly string[],
  used: ReadonlySet<string> = NO_HEADERS,
): HeaderCandidate[] {
  const forms = normalizeHeaders(synonyms);
  const candidates = headers.flatMap((header): HeaderCandidate[] => {
    if (used.has(header)) return [];
    const form = normalizeHeader(header);
    if (forms.includes(form)) return [{ header, score: 100, reason: '表头完全匹配' }];
    if (forms.some((synonym) => !isLatin(synonym) && form.includes(synonym))) {
      return [{ header, score: 80, reason: '表头包含字段名称' }];
    }
    return [];
  });
  return candidates.sort((a, b) => b.score - a.score);
}

/** The one header that fits best; empty when two fit equally well. */
export function findBestHeader(
  headers: readonly string[],
  synonyms: readonly string[],
  used?: ReadonlySet<string>,
): string {
  const [best, second] = scoreHeaderCandidates(headers, synonyms, used);
  return best && best.score > (second?.score ?? 0) ? best.header : '';
}

/** Looks for one synonym after the other, so that 学号 wins over 学生学号 beside it. */
export function findStudentNoHeader(headers: readonly string[], used?: ReadonlySet<string>): string {
  for (const synonym of IMPORT_FIELD_SYNONYMS.studentNo) {
    const header = findBestHeader(headers, [synonym], used);
    if (header) return header;
  }
  return '';
}

const UNNAMED_HEADER = /^(第\d+列|column\d+|未命名\d*)$/;
const TELLING_VALUES: Partial<Record<ImportField, RegExp>> = {
  gender: /^(男|女|male|female)$/i,
  residencyType: /^(寄宿|走读|住校|内宿生|外宿生|寄宿生|走读生)$/,
};
const ROWS_TO_LOOK_AT = 100;

/** The only column without a name whose values are all those of the field. */
export function sniffUnnamedColumn(
  headers: readonly string[],
  records: readonly TableRecord[],
  field: ImportField,
  used: ReadonlySet<string> = NO_HEADERS,
): string {
  const pattern = TELLING_VALUES[field];
  if (!pattern) return '';
  const fitting = headers.filter((header) => {
    if (used.has(header) || !UNNAMED_HEADER.test(normalizeHeader(header))) return false;
    const values = records
      .slice(0, ROWS_TO_LOOK_AT)
      .map((record) => (record[header] ?? '').normalize('NFKC').trim())
      .filter(Boolean);
    return values.length >= 2 && values.every((value) => pattern.test(value));
  });
  return fitting.length === 1 ? (fitting[0] ?? '') : '';
}

/** Which column holds which field, as far as the headers and values say it. No column serves two fields. */
export function suggestFieldMapping(headers: readonly string[], records: readonly TableRecord[] = []): FieldMapping {
  const used = new Set<string>();
  const found = IMPORT_FIELDS.map((field): [ImportField, string] => {
    const named =
      field === 'studentNo'
        ? findStudentNoHeader(headers, used)
        : findBestHeader(headers, IMPORT_FIELD_SYNONYMS[field], used);
    const header = named || sniffUnnamedColumn(headers, records, field, used);
    used.add(header);
    return [field, header];
  });
  return Object.fromEntries(found) as FieldMapping;
}

const withoutAsterisks = (text = '') => normalizeHeader(text.trim().replace(/(?<!\*)\*+$/, ''));
const STUDENT_NO_FORMS = new Set(normalizeHeaders(IMPORT_FIELD_SYNONYMS.studentNo));
const FULL_NAME_FORMS = new Set(normalizeHeaders(IMPORT_FIELD_SYNONYMS.fullName));

/** Lists of several pages repeat their header, as 学号* and 姓名*. */
export function isRepeatedHeaderRow(record: TableRecord, studentNoHeader: string, fullNameHeader: string): boolean {
  if (!studentNoHeader || !fullNameHeader) return false;
  const name = withoutAsterisks(record[fullNameHeader]);
  const isSameName = name !== '' && name === withoutAsterisks(fullNameHeader);
  if (!isSameName && !FULL_NAME_FORMS.has(name)) return false; // as nearly every row
  const number = withoutAsterisks(record[studentNoHeader]);
  const isSameNumber = number !== '' && number === withoutAsterisks(studentNoHeader);
  return (isSameName && isSameNumber) || (FULL_NAME_FORMS.has(name) && STUDENT_NO_FORMS.has(number));
}
