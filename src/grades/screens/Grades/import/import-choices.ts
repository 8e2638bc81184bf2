import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { localDateString } from '#core/kit/calendar-days.ts';
import type { ParsedWorkbook, TabularSheet } from '#roster/model/import/tabular-sheet.ts';
import { type Exam, LONGEST_EXAM_TEXT } from '../../../contract/exams.ts';
import { academicYearProblem, currentAcademicTerm } from '../../../model/academic-term.ts';
import type { MatchMode } from '../../../model/score-sheet/match-score-rows.ts';
import { beginningOfPastedScores } from '../../../model/score-sheet/pasted-scores.ts';
import {
  detectScoreColumns,
  detectSubjectScoreColumns,
  NO_COLUMNS,
  type ScoreColumnMapping,
} from '../../../model/score-sheet/score-columns.ts';
import { typedNumber } from '../../../model/typed-number.ts';

/** `multi` makes an exam of each subject in the sheet. */
export type ImportMode = 'multi' | 'single';

export interface ScoreImportForm {
  title: string;
  academicYear: string;
  termName: string;
  /** YYYY-MM-DD. */
  occurredOn: string;
  subjectName: string;
  fullScore: string;
}

/** Everything that the teacher has said about an import. */
export interface ImportChoices {
  importMode: ImportMode;
  /** What the present sheet is, whatever was chosen for others; null when it doesn't say. */
  sheetMode: ImportMode | null;
  target: 'new' | 'existing';
  existingExamId: string;
  /** The exam to make. */
  form: ScoreImportForm;
  /** Where a subject's differs from the form's. */
  subjectFullScores: Readonly<Record<string, string>>;
  /** Null until the teacher chooses: what the sheet allows. */
  matchMode: MatchMode | null;
  defaultClassId: string;
  source: 'file' | 'paste';
  pastedText: string;
  workbook: ParsedWorkbook | null;
  sheetName: string;
  mapping: ScoreColumnMapping;
}

export const newChoices = (importMode: ImportMode, existingExamId: string): ImportChoices => ({
  importMode,
  sheetMode: null,
  target: 'new',
  existingExamId,
  form: {
    title: '',
    ...currentAcademicTerm(),
    occurredOn: localDateString(),
    subjectName: '',
    fullScore: '100',
  },
  subjectFullScores: {},
  matchMode: null,
  defaultClassId: '',
  source: 'file',
  pastedText: '',
  workbook: null,
  sheetName: '',
  mapping: NO_COLUMNS,
});

/** The exam that an earlier import of the sheet has made, or one for another class: the scores belong there, too. */
export const findSameExam = (
  exams: readonly Exam[],
  { title, academicYear, termName, occurredOn }: ScoreImportForm,
  { subjectName, fullScore }: Pick<Exam, 'subjectName' | 'fullScore'>,
) =>
  exams.find(
    (exam) =>
      exam.status !== 'ARCHIVED' &&
      exam.title === title.trim() &&
      exam.academicYear === academicYear.trim() &&
      exam.termName === termName.trim() &&
      exam.occurredOn === occurredOn &&
      exam.subjectName === subjectName &&
      exam.fullScore === fullScore,
  );

/** What follows from the choices, in the light of the exams and classes that there are. */
export function readChoices(choices: ImportChoices, exams: readonly Exam[], classes: readonly ClassRecord[]) {
  const { target, form, source, pastedText } = choices;
  const importMode = choices.sheetMode ?? choices.importMode;
  const isMulti = importMode === 'multi' && target === 'new';
  const sheet = choices.workbook?.sheets.find(({ name }) => name === choices.sheetName);
  const table = source === 'file' ? sheet : (beginningOfPastedScores(pastedText) ?? undefined);
  const headers = table?.headers ?? [];
  const subjects = detectSubjectScoreColumns(headers).map((subject) => ({
    ...subject,
    fullScore: typedNumber(choices.subjectFullScores[subject.subjectName] ?? form.fullScore),
  }));
  const existingExam = exams.find(({ id }) => id === choices.existingExamId);
  const targetExam =
    target === 'existing'
      ? existingExam
      : {
          subjectName: form.subjectName.trim() || subjects[0]?.subjectName || '',
          fullScore: typedNumber(form.fullScore),
        };
  const columns =
    source === 'file' ? choices.mapping : detectScoreColumns(headers, isMulti ? '' : targetExam?.subjectName);
  const matchMode = choices.matchMode ?? (table && !columns.className ? 'student' : 'class');
  const wantedExams = target === 'existing' || !targetExam ? [] : isMulti ? subjects : [targetExam];
  return {
    importMode,
    isMulti,
    sheet,
    /** Of a pasted one the beginning. */
    table,
    columns,
    matchMode,
    /** Those in the headers, with their columns. */
    subjects,
    targetExam,
    hasSameExam: wantedExams.some((subject) => findSameExam(exams, form, subject)),
    defaultClass: classes.find(({ id }) => id === choices.defaultClassId),
    /** What is still missing or wrong, in words; empty when nothing is. */
    problem:
      tableProblem({ source, pastedText, table, columns, isMulti, hasSubjects: subjects.length > 0, matchMode }) ||
      (target === 'existing'
        ? (!existingExam && '请先选择要导入成绩的考试。') || ''
        : formProblem(form, isMulti ? subjects : [])),
  };
}

export type ReadChoices = ReturnType<typeof readChoices>;

const MISSING_COLUMNS = {
  file: {
    class: '请至少匹配学号、姓名和成绩三列。',
    student: '请至少匹配姓名和成绩列；学号列可选。',
  },
  paste: {
    class: '表头必须包含「学号、姓名、分数」三列，班级列可选。',
    student: '表头必须包含「姓名、分数」列；学号列可选，系统会按姓名匹配名册。',
  },
};

function tableProblem({
  source,
  pastedText,
  table,
  columns,
  isMulti,
  hasSubjects,
  matchMode,
}: Pick<ImportChoices, 'source' | 'pastedText'> & {
  table: TabularSheet | undefined;
  columns: ScoreColumnMapping;
  isMulti: boolean;
  hasSubjects: boolean;
  matchMode: MatchMode;
}): string {
  if (source === 'file' && !table) return '请先选择 CSV、XLSX 或 XLS 成绩文件。';
  if (source === 'paste' && !pastedText.trim()) return '请先粘贴成绩内容。';
  if (!table) return '至少需要一行表头和一行成绩数据。';
  if (isMulti && !hasSubjects) {
    return '班级模式需要包含至少一个学科成绩列，例如“语文”“数学成绩”。只有一科成绩时，请选择“单学科导入”。';
  }
  const hasColumns = columns.name && (isMulti || columns.score) && (matchMode === 'student' || columns.studentNo);
  return hasColumns ? '' : MISSING_COLUMNS[source][matchMode];
}

/** What the service would refuse, too: once an exam has been sent, nothing can be corrected any more. */
function formProblem(form: ScoreImportForm, subjects: readonly { fullScore: number }[]): string {
  const isSingle = subjects.length === 0;
  const fullScores = isSingle ? [typedNumber(form.fullScore)] : subjects.map(({ fullScore }) => fullScore);
  if (!form.title.trim()) return '请填写考试名称。';
  if (form.title.trim().length > LONGEST_EXAM_TEXT) return `考试名称不能超过 ${LONGEST_EXAM_TEXT} 个字。`;
  if (isSingle && !form.subjectName.trim()) return '请填写学科。';
  if (!fullScores.every((fullScore) => Number.isFinite(fullScore) && fullScore > 0)) return '考试满分必须是正数。';
  if (!form.occurredOn) return '请选择考试日期。';
  return academicYearProblem(form.academicYear) ?? '';
}
