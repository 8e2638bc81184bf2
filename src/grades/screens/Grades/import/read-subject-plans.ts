import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { createClassFinder } from '#roster/model/class-names.ts';
import { hasLostDigits } from '#roster/model/import/cell-values.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { TableRefusal, type TabularSheet } from '#roster/model/import/tabular-sheet.ts';
import {
  findClassesByStudent,
  type MatchMode,
  matchScoreRows,
  type RosterEntry,
  whatTells,
} from '../../../model/score-sheet/match-score-rows.ts';
import { readPastedScores } from '../../../model/score-sheet/pasted-scores.ts';
import { findDuplicateColumnMappings } from '../../../model/score-sheet/score-columns.ts';
import { findRepeated, readScoreRows, type SubjectRows } from '../../../model/score-sheet/score-rows.ts';
import { readSheetStudents, type SheetStudent } from '../../../model/score-sheet/sheet-students.ts';
import { type ImportChoices, mixedRowsProblem, type ReadChoices } from './import-choices.ts';

/** The scores of one subject, as read from the sheet. */
export interface SubjectImportPlan extends SubjectRows {
  subjectName: string;
  scoreColumn: string;
  fullScore: number;
}

/** Templates have columns for more subjects than were written: an empty one is nothing to make an exam of. */
export const hasScores = ({ importable }: SubjectImportPlan) =>
  importable.some(({ scoreStatus }) => scoreStatus !== 'MISSING');

/** How the rows of a sheet found their students. */
export interface StudentMatching {
  matchMode: MatchMode;
  /** Why it is not the way that was chosen; empty when it is. */
  matchNote: string;
}

export interface ReadSheet extends StudentMatching {
  plans: SubjectImportPlan[];
  /** Where each row stands in the sheet: the rows of a list in blocks are counted through. */
  sheetRowNumbers: number[];
}

type RosterReader = (classes: readonly ClassRecord[]) => Promise<readonly RosterEntry[]>;

/** Reads the sheet for each subject. What can't be read is refused in words. */
export async function readSubjectPlans(
  choices: ImportChoices,
  read: ReadChoices,
  classes: readonly ClassRecord[],
  readStudents: RosterReader,
): Promise<ReadSheet> {
  const { isMulti, imported, targetExam, columns } = read;
  const table = choices.source === 'paste' ? await readPastedScores(choices.pastedText) : read.table;
  const problem = read.problem || (table ? mixedRowsProblem(table) : '');
  if (problem || !targetExam || !table) throw new TableRefusal(problem);
  const { subjectName, fullScore } = targetExam;
  const wanted = isMulti ? imported : [{ subjectName, scoreColumn: columns.score, fullScore }];
  for (const { scoreColumn } of wanted) {
    const repeated = findDuplicateColumnMappings({ ...columns, score: scoreColumn });
    if (repeated.length > 0) throw new TableRefusal(repeated.join('；'));
  }

  const { students, ...matching } = await findStudents(table, read, classes, readStudents);
  const repeated = await findRepeated(students);
  const plans: SubjectImportPlan[] = [];
  for (const { subjectName, scoreColumn, fullScore } of wanted) {
    const rows = await readScoreRows(
      students,
      table.records,
      { score: scoreColumn, absent: columns.absent },
      fullScore,
      repeated,
    );
    plans.push({ subjectName, scoreColumn, fullScore, ...rows });
  }
  return { ...matching, plans, sheetRowNumbers: table.sheetRowNumbers };
}

/**
 * Whom the rows are about. Numbers that are not those of the roster would have every row refused, or take its score to
 * another child: then the names decide, whatever was chosen.
 */
async function findStudents(
  { records }: TabularSheet,
  { matchMode, defaultClass, columns }: ReadChoices,
  classes: readonly ClassRecord[],
  readStudents: RosterReader,
): Promise<StudentMatching & { students: SheetStudent[] }> {
  const isFromRoster = matchMode === 'student';
  const rows = await readSheetStudents(records, columns, { defaultClass, isFromRoster });
  const classNames = isFromRoster ? [] : new Set(rows.map(({ className }) => className));
  const named = new Set((await mapInSlices(classNames, createClassFinder(classes))).flat());
  const entries = await readStudents(isFromRoster ? classes : classes.filter((one) => named.has(one)));
  const inClasses = isFromRoster ? rows : await matchScoreRows(rows, classes, { students: entries });
  const known = isFromRoster ? rows : inClasses.filter(({ classGroupId }) => classGroupId);
  // Who has no number there is found by class alone.
  const findable = isFromRoster ? entries : entries.filter(({ studentNo }) => studentNo.trim());
  const tells = await whatTells(known, findable);

  let matchNote = '';
  if (records.some((record) => hasLostDigits(record[columns.studentNo] ?? ''))) {
    matchNote = '表格软件截短了学号，已按姓名匹配名册。';
  } else if (columns.studentNo && known.length > 0 && tells.namesIn.size > 0 && !tells.numbers) {
    const isEmpty = !known.some(({ studentNo }) => studentNo);
    if (!isEmpty) matchNote = `“${columns.studentNo}”列不是名册中的学号，已按姓名匹配名册。`;
    else if (!isFromRoster) matchNote = `“${columns.studentNo}”列没有填写，已按姓名匹配名册。`;
  }
  if (!isFromRoster && !matchNote) return { matchMode, matchNote, students: inClasses };

  const byRoster = isFromRoster
    ? rows
    : await readSheetStudents(records, columns, { defaultClass, isFromRoster: true });
  const inOwnClass = tells.numbers ? await findClassesByStudent(byRoster, entries) : byRoster;
  const students = await matchScoreRows(inOwnClass, classes, { matchMode: 'student', students: entries });
  return { matchMode: 'student', matchNote, students };
}
