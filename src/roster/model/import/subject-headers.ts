import { defaultSubjectCatalog, defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { normalizeHeader } from './cell-text.ts';

/** 基本信息 and 综合 name other columns, too. */
const AMBIGUOUS = new Set(['信息', '综合', '班会']);
const TOTALS = ['总分', '总成绩'];
/** What scores are listed by. */
const SUBJECTS = [...defaultSubjectNames.filter((name) => !AMBIGUOUS.has(name)), '信息技术', '政治', ...TOTALS].join(
  '|',
);
const SUBJECT = new RegExp(SUBJECTS);
const NAMED = new RegExp(`^(${SUBJECTS})(成绩|分数|得分|总分|满分|分|\\d|[表单])*$`);

const OTHER_NAMES = new Map([
  ['生物学', '生物'],
  ['思想政治', '政治'],
  ['政', '政治'],
  ...defaultSubjectCatalog.map(({ name, shortName }) => [shortName ?? name, name] as const),
]);
OTHER_NAMES.delete('班'); // a class, and not 班会

/** 道法 and 语 are 道德与法治 and 语文, where nothing else stands in the header. */
export const fullSubjectName = (form: string): string => OTHER_NAMES.get(form) ?? form;

/** 语文, 语文成绩 and 语文（120 分）are about 语文; empty for everything else. */
const subjectOf = (cell: string): string => NAMED.exec(fullSubjectName(normalizeHeader(cell)))?.[1] ?? '';

/** `subjectOf` for 初二3班语文成绩表, as it stands over one of several blocks. */
function subjectOfTitle(cell: string): string {
  const form = normalizeHeader(cell);
  return subjectOf(form.slice(Math.max(form.search(SUBJECT), 0)));
}

/** Whether a column says by itself which subject it is about; 总分 may be that of the subject above it. */
export const isSubject = (cell: string): boolean => !['', ...TOTALS].includes(subjectOf(cell));

/** Whether a column tells anything in a subject, as 语文名次. */
export const isInSubject = (name: string): boolean => normalizeHeader(name).search(SUBJECT) === 0;

export const isRank = (cell: string) => /名次|排名|位次/.test(cell);

/** What is told of a child in a subject. */
export const isScoreWord = (cell: string) => isRank(cell) || /成绩|[得总]?分|[班校级年段]次|等[级第]/.test(cell);

/**
 * The subject over each column: its name stands above the first one alone. The last group is as wide as the one before
 * it, since what follows may belong to nobody.
 */
export function subjectsAbove(upper: readonly string[], columnCount: number): string[] {
  const labels = upper.flatMap((cell, column) => (cell ? { cell, column } : []));
  const subjects: string[] = Array(columnCount).fill('');
  let width = columnCount;
  labels.forEach(({ cell, column }, index) => {
    const isTitle = labels.length === 1; // 总成绩表 is about no column
    const subject = isTitle ? (isSubject(cell) && subjectOf(cell)) || '' : subjectOfTitle(cell);
    if (!subject) return;
    const end = labels[index + 1]?.column ?? column + width;
    width = end - column;
    subjects.fill(subject, column, end);
  });
  return subjects;
}
