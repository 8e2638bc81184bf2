import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { localDateString } from '#core/kit/calendar-days.ts';
import type { ParsedWorkbook } from '#roster/model/import/tabular-sheet.ts';
import type { Exam } from '../../../contract/exams.ts';
import { currentAcademicTerm } from '../../../model/academic-term.ts';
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
  const { target, form, source, mapping, pastedText } = choices;
  const isMulti = choices.importMode === 'multi' && target === 'new';
  const sheet = choices.workbook?.sheets.find(({ name }) => name === choices.sheetName);
  const table = source === 'file' ? sheet : beginningOfPastedScores(pastedText);
  const subjects = detectSubjectScoreColumns(table?.headers ?? []).map((subject) => ({
    ...subject,
    fullScore: typedNumber(choices.subjectFullScores[subject.subjectName] ?? form.fullScore),
  }));
  const classColumn = source === 'file' ? mapping.className : detectScoreColumns(table?.headers ?? []).className;
  const matchMode = choices.matchMode ?? (table && !classColumn ? 'student' : 'class');
  const existingExam = exams.find(({ id }) => id === choices.existingExamId);
  const fullScore = typedNumber(form.fullScore);
  const targetExam =
    target === 'existing'
      ? existingExam
      : { subjectName: form.subjectName.trim() || subjects[0]?.subjectName || '', fullScore };

  const wantedExams = target === 'existing' || !targetExam ? [] : isMulti ? subjects : [targetExam];

  const isFullScoreGiven = Number.isFinite(fullScore) && fullScore > 0;
  const isSubjectGiven = isMulti ? subjects.length > 0 : form.subjectName.trim() !== '';
  const isTargetComplete =
    target === 'existing' ? Boolean(existingExam) : form.title.trim() !== '' && isSubjectGiven && isFullScoreGiven;
  const isMappingComplete =
    mapping.name !== '' && (isMulti || mapping.score !== '') && (matchMode === 'student' || mapping.studentNo !== '');
  return {
    isMulti,
    sheet,
    /** Of a pasted one the beginning. */
    table,
    matchMode,
    /** Those in the headers, with their columns. */
    subjects,
    targetExam,
    hasSameExam: wantedExams.some((subject) => findSameExam(exams, form, subject)),
    defaultClass: classes.find(({ id }) => id === choices.defaultClassId),
    isComplete:
      isTargetComplete && (source === 'file' ? Boolean(sheet) && isMappingComplete : pastedText.trim() !== ''),
  };
}

export type ReadChoices = ReturnType<typeof readChoices>;
