import { writeSheetXlsx } from '#roster/client/tabular-file.ts';
import { scoreStatusLabel } from '../../../model/score-status.ts';
import type { ScoreAnalysisProps } from './ScoreAnalysisSections.tsx';

/** Saves what is on record; how absent students count in the analysis never reaches the file. */
export function exportScores({ exam, scores, classLabel, filterDescription }: ScoreAnalysisProps): Promise<void> {
  const records = scores.map((row) => ({
    考试: exam.title,
    日期: exam.occurredOn,
    学科: exam.subjectName,
    满分: exam.fullScore,
    导出范围: filterDescription,
    成绩口径: '原始成绩；不包含缺考模拟分',
    学号: row.studentNo,
    姓名: row.fullName,
    班级: row.className,
    状态: scoreStatusLabel(row.scoreStatus),
    分数: row.rawScore,
  }));
  return writeSheetXlsx(`${exam.title}-${exam.subjectName}-${classLabel}-原始成绩.xlsx`, '成绩明细', records);
}
