import { defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { localDateString } from '#core/kit/calendar-days.ts';
import type { ParsedWorkbook, TabularSheet } from '#roster/model/import/tabular-sheet.ts';
import { type Exam, LONGEST_EXAM_TEXT } from '../../../contract/exams.ts';
import { academicYearProblem, currentAcademicTerm } from '../../../model/academic-term.ts';
import { GRADE_SUBJECTS } from '../../../model/grade-subjects.ts';
import { describedExam, detectSubjectName, examTitleFromFileName } from '../../../model/score-sheet/exam-names.ts';
import type { MatchMode } from '../../../model/score-sheet/match-score-rows.ts';
import { beginningOfPastedScores } from '../../../model/score-sheet/pasted-scores.ts';
import {
  detectScoreColumns,
  detectSubjectScoreColumns,
  findLeftOut,
  findMixedColumn,
  NO_COLUMNS,
  type ScoreColumnMapping,
  type SubjectScoreColumn,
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
  /** What of it the teacher has typed herself: it holds for the next sheet, too. */
  typed: Partial<ScoreImportForm>;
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
  /** The columns that she has chosen in this sheet, by subject; an empty one is not imported. */
  subjectColumns: Readonly<Record<string, string>>;
  /** The same for the only subject of an import; null until she chooses. */
  scoreColumn: string | null;
}

const newForm = (): ScoreImportForm => ({
  title: '',
  ...currentAcademicTerm(),
  occurredOn: localDateString(),
  subjectName: '',
  fullScore: '100',
});

export const newChoices = (importMode: ImportMode, existingExamId: string): ImportChoices => ({
  importMode,
  sheetMode: null,
  target: 'new',
  existingExamId,
  form: newForm(),
  typed: {},
  subjectFullScores: {},
  matchMode: null,
  defaultClassId: '',
  source: 'file',
  pastedText: '',
  workbook: null,
  sheetName: '',
  mapping: NO_COLUMNS,
  subjectColumns: {},
  scoreColumn: null,
});

/** 音乐 and 社会 are subjects, though no exam is made of their columns. */
const ANY_SUBJECT = [...defaultSubjectNames, ...GRADE_SUBJECTS.map(({ name }) => name), '社会', '文综', '理综'];

const sheetOf = ({ workbook, sheetName }: ImportChoices) => workbook?.sheets.find(({ name }) => name === sheetName);

/** Of a pasted one the beginning. */
const tableOf = (choices: ImportChoices): TabularSheet | undefined =>
  choices.source === 'file' ? sheetOf(choices) : (beginningOfPastedScores(choices.pastedText) ?? undefined);

const toldBy = (table: TabularSheet | undefined): Partial<ScoreImportForm> => (table ? describedExam(table) : {});

/** What the teacher types into the form. */
export function withTyped(choices: ImportChoices, part: Partial<ScoreImportForm>): ImportChoices {
  const { form, typed, scoreColumn } = choices;
  // 期末成绩 stays chosen while she types 数学, 语文成绩 does not.
  const subjects = detectSubjectScoreColumns(scoreColumn && part.subjectName !== undefined ? [scoreColumn] : []);
  const isOfAnother = subjects.some(({ subjectName }) => !part.subjectName?.includes(subjectName));
  return {
    ...choices,
    form: { ...form, ...part },
    typed: { ...typed, ...part },
    scoreColumn: isOfAnother ? null : scoreColumn,
  };
}

/**
 * Another table: what the last one told of its exam goes with it, and so do the columns that were chosen there. A single
 * subject in a column 分数 is imported as such.
 */
export function withTable(
  choices: ImportChoices,
  part: Partial<Pick<ImportChoices, 'source' | 'workbook' | 'sheetName' | 'pastedText'>>,
): ImportChoices {
  const next = { ...choices, ...part, subjectColumns: {}, scoreColumn: null };
  const [before, table] = [tableOf(choices), tableOf(next)];
  const [toldBefore, told] = [toldBy(before), toldBy(table)];
  const isSameText = choices.source === 'paste' && next.source === 'paste'; // as she goes on typing in it
  if (isSameText && JSON.stringify(told) === JSON.stringify(toldBefore)) return next;

  const isSingle = told.subjectName && detectSubjectScoreColumns(table?.headers ?? []).length === 0;
  const form = { ...newForm(), ...choices.typed };
  if (next.source === 'file' && next.workbook) {
    const { fileName } = next.workbook;
    const isSameFile = choices.source === 'file' && choices.workbook === next.workbook;
    /** What was corrected since the file was chosen. */
    const stays = (field: 'title' | 'subjectName') => isSameFile && !toldBefore[field];
    form.title = stays('title') ? choices.form.title : examTitleFromFileName(fileName);
    form.subjectName = stays('subjectName')
      ? choices.form.subjectName
      : detectSubjectName(fileName, table?.headers ?? []) || form.subjectName;
  }
  return { ...next, sheetMode: isSingle ? 'single' : null, form: { ...form, ...told } };
}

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
  const { target, form, source, subjectColumns } = choices;
  const importMode = choices.sheetMode ?? choices.importMode;
  const isMulti = importMode === 'multi' && target === 'new';
  const table = tableOf(choices);
  const { headers = [], records = [] } = table ?? {};
  const subjects = detectSubjectScoreColumns(headers, records).map((subject) => ({
    ...subject,
    scoreColumn: subjectColumns[subject.subjectName] ?? subject.scoreColumn,
    fullScore: typedNumber(choices.subjectFullScores[subject.subjectName] ?? form.fullScore),
  }));
  const imported = subjects.flatMap(({ scoreColumn, ...subject }) => (scoreColumn ? { ...subject, scoreColumn } : []));
  const existingExam = exams.find(({ id }) => id === choices.existingExamId);
  const targetExam =
    target === 'existing'
      ? existingExam
      : {
          subjectName: form.subjectName.trim() || subjects[0]?.subjectName || '',
          fullScore: typedNumber(form.fullScore),
        };
  const found =
    source === 'file' ? choices.mapping : detectScoreColumns(headers, isMulti ? '' : targetExam?.subjectName, records);
  const columns = isMulti ? found : { ...found, score: choices.scoreColumn ?? found.score };
  // Some lists name a class in its first row only.
  const hasClasses = records.filter((record) => record[columns.className]).length * 2 > records.length;
  const matchMode = choices.matchMode ?? (table && !(hasClasses && columns.studentNo) ? 'student' : 'class');
  const wantedExams = target === 'existing' || !targetExam ? [] : isMulti ? imported : [targetExam];
  return {
    importMode,
    isMulti,
    /** Of the file, whether or not it is the source. */
    sheet: sheetOf(choices),
    /** Of a pasted one the beginning. */
    table,
    columns,
    matchMode,
    /** Those of the sheet. Without a column they aren't imported; where it is null, the teacher has to choose. */
    subjects,
    imported,
    /** Columns of scores that stay behind. */
    leftOut: isMulti
      ? findLeftOut(
          { headers, records },
          ANY_SUBJECT,
          imported.map(({ scoreColumn }) => scoreColumn),
        )
      : findLeftOut({ headers, records }, [targetExam?.subjectName ?? ''], [columns.score]),
    targetExam,
    hasSameExam: wantedExams.some((subject) => findSameExam(exams, form, subject)),
    defaultClass: classes.find(({ id }) => id === choices.defaultClassId),
    /** What is still missing or wrong, in words; empty when nothing is. */
    problem:
      tableProblem(choices, { table, columns, matchMode }) ||
      (isMulti ? subjectsProblem(subjects) : columns.score ? '' : `请选择${targetExam?.subjectName ?? ''}成绩列。`) ||
      (target === 'existing'
        ? (!existingExam && '请先选择要导入成绩的考试。') || ''
        : formProblem(form, isMulti ? imported : [])),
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

export function mixedRowsProblem(table: TabularSheet): string {
  const column = findMixedColumn(table);
  return column && `“${column}”列中不止一项，请只保留要导入的那一项的成绩行。`;
}

function tableProblem(
  { source, pastedText }: ImportChoices,
  { table, columns, matchMode }: { table?: TabularSheet; columns: ScoreColumnMapping; matchMode: MatchMode },
): string {
  if (source === 'file' && !table) return '请先选择 CSV、XLSX 或 XLS 成绩文件。';
  if (source === 'paste' && !pastedText.trim()) return '请先粘贴成绩内容。';
  if (!table) return '至少需要一行表头和一行成绩数据。';
  const mixed = mixedRowsProblem(table);
  if (mixed) return mixed;
  // A column that nobody has recognised may hold the scores: the teacher can choose it.
  const hasOthers = table.headers.some((header) => !Object.values(columns).includes(header));
  const isComplete = columns.name && (matchMode === 'student' || columns.studentNo) && (columns.score || hasOthers);
  return isComplete ? '' : MISSING_COLUMNS[source][matchMode];
}

function subjectsProblem(subjects: readonly SubjectScoreColumn[]): string {
  const waiting = subjects.filter(({ scoreColumn }) => scoreColumn === null).map(({ subjectName }) => subjectName);
  if (waiting.length > 0) return `${waiting.join('、')}有多列成绩，请选择要导入的一列。`;
  if (subjects.some(({ scoreColumn }) => scoreColumn)) return '';
  return '班级模式需要包含至少一个学科成绩列，例如“语文”“数学成绩”。只有一科成绩时，请选择“单学科导入”。';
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
