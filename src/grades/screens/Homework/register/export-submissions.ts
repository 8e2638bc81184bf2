import { csvFile } from '#core/files/csv-file.ts';
import { homeworkStatusBadge } from '#roster/model/homework-status.ts';
import type { CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import { formatTaskTime } from '../../../model/task-labels.ts';
import { sortTaskRoster } from '../../../model/task-roster.ts';
import { nameOf, stateOf } from '../../../model/task-submissions.ts';

/** The students as the register shows them, also what is still on its way to the service. */
export function submissionsFile(task: CheckinTask, submissions: readonly TaskSubmission[], numberLength: number): Blob {
  const rows = sortTaskRoster(submissions, numberLength).map((row) => [
    nameOf(row),
    row.student?.studentNo ?? '',
    homeworkStatusBadge(stateOf(task, row)).label,
    row.submittedAt ? formatTaskTime(row.submittedAt) : '',
  ]);
  return csvFile([['学生', '学号', '状态', '提交时间'], ...rows]);
}
