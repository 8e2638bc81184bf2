import { normalizeHeader } from './cell-text.ts';
import { findBestHeader } from './field-matching.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';

export type TableKind = 'student' | 'grades' | 'dormitory';

const KIND_LABELS: Record<TableKind, string> = { student: '学生名册', grades: '成绩', dormitory: '宿舍安排' };
const GRADE_HEADER =
  /^(分数|成绩|得分|总分|卷面分|score|rawscore|(语文|数学|英语|物理|化学|生物|政治|道德与法治|历史|地理)(.*(成绩|分数|得分|总分|\d分?|期[中末]|考试))?)$/;

/** Tells a person what the table looks like. It never changes what is imported. */
export function describeTableKind(headers: readonly string[], expected: TableKind): string {
  const kinds: TableKind[] = [];
  if (headers.some((header) => GRADE_HEADER.test(normalizeHeader(header.replace(/（.*）$/, ''))))) kinds.push('grades');
  if (findBestHeader(headers, IMPORT_FIELD_SYNONYMS.dormitory)) kinds.push('dormitory');
  if (kinds.length === 0 && findBestHeader(headers, IMPORT_FIELD_SYNONYMS.fullName)) kinds.push('student');

  const labels = kinds.map((kind) => KIND_LABELS[kind]).join('、');
  if (!labels) return '表头信息不足，请核对下方字段；无法确定的字段需手动选择。';
  if (expected !== 'student' && !kinds.includes(expected)) {
    return `此表更像${labels}数据。当前仍按${KIND_LABELS[expected]}导入，请确认入口与字段；不会自动切换。`;
  }
  return `检测到${labels}数据，当前仅导入${KIND_LABELS[expected]}所需字段。请核对自动匹配结果。`;
}
