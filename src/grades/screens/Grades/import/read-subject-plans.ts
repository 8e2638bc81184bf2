import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { TableRefusal } from '#roster/model/import/tabular-sheet.ts';
import { matchScoreRows, type RosterEntry } from '../../../model/score-sheet/match-score-rows.ts';
import { readPastedScores } from '../../../model/score-sheet/pasted-scores.ts';
import { detectScoreColumns, findDuplicateColumnMappings } from '../../../model/score-sheet/score-columns.ts';
import { readScoreRows, type SubjectRows } from '../../../model/score-sheet/score-rows.ts';
import { readSheetStudents } from '../../../model/score-sheet/sheet-students.ts';
import type { ImportChoices, ReadChoices } from './import-choices.ts';

/** The scores of one subject, as read from the sheet. */
export interface SubjectImportPlan extends SubjectRows {
  subjectName: string;
  scoreColumn: string;
  fullScore: number;
}

/** Templates have columns for more subjects than were written: an empty one is nothing to make an exam of. */
export const hasScores = ({ importable }: SubjectImportPlan) =>
  importable.some(({ scoreStatus }) => scoreStatus !== 'MISSING');

/** Reads the sheet for each subject. What can't be read is refused in words. */
export async function readSubjectPlans(
  choices: ImportChoices,
  { isMulti, sheet, subjects, matchMode, targetExam, defaultClass }: ReadChoices,
  classes: readonly ClassRecord[],
  students: readonly RosterEntry[],
): Promise<SubjectImportPlan[]> {
  if (isMulti && subjects.length === 0) {
    throw new TableRefusal('班级模式需要包含至少一个学科成绩列，例如“语文”“数学成绩”。');
  }
  if (!targetExam) throw new TableRefusal('请先选择要导入成绩的考试。');

  const table = choices.source === 'paste' ? await readPastedScores(choices.pastedText) : sheet;
  if (!table) throw new TableRefusal('请先选择 CSV、XLSX 或 XLS 成绩文件。');
  const { subjectName, fullScore } = targetExam;
  const mapping = choices.source === 'paste' ? detectScoreColumns(table.headers, subjectName) : choices.mapping;
  const wanted = isMulti ? subjects : [{ subjectName, scoreColumn: mapping.score, fullScore }];

  const isFromRoster = matchMode === 'student';
  for (const { scoreColumn, fullScore } of wanted) {
    if (!Number.isFinite(fullScore) || fullScore <= 0) throw new TableRefusal('考试满分必须是正数。');
    if (!mapping.name || !scoreColumn || !(mapping.studentNo || isFromRoster)) {
      throw new TableRefusal(MISSING_COLUMNS[choices.source][matchMode]);
    }
    const repeated = findDuplicateColumnMappings({ ...mapping, score: scoreColumn });
    if (repeated.length > 0) throw new TableRefusal(repeated.join('；'));
  }

  const read = await readSheetStudents(table.records, mapping, { defaultClass, isFromRoster });
  const matched = await matchScoreRows(read, classes, { matchMode, students });
  const plans: SubjectImportPlan[] = [];
  for (const { subjectName, scoreColumn, fullScore } of wanted) {
    const columns = { score: scoreColumn, absent: mapping.absent };
    const rows = await readScoreRows(matched, table.records, columns, fullScore);
    plans.push({ subjectName, scoreColumn, fullScore, ...rows });
  }
  return plans;
}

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
