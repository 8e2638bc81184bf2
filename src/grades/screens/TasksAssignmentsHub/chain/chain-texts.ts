/*
 * Turns the rows of a chain check-in into what a teacher passes on: a message naming who is
 * missing, a reminder, and a CSV file. The message and the file both rely on isSubmissionFilled to
 * tell who is done, while the file also shows work that was sent back as a state of its own.
 */
import { csvFile } from '#core/files/csv-file.ts';
import { tellApart } from '#roster/model/student-names.ts';
import type { CheckinTask } from '../../../contract/checkin.ts';
import { type ChainRow, chainModeLabels } from '../../../model/chain-rows.ts';
import { formatTaskTime } from '../../../model/task-labels.ts';
import { isSubmissionFilled } from '../../../model/task-submissions.ts';

// What leaves the page: for the class's chat, or as a file.

/** Null when nobody is missing. */
export function missingText(task: CheckinTask, rows: readonly ChainRow[]): { text: string; count: number } | null {
  // A row without a name falls back to its number, such as 7号, so that nobody drops out of the
  // message.
  const students = rows.map(({ number, submission }) => ({
    fullName: submission.student?.name || `${number}号`,
    studentNo: submission.student?.studentNo,
    isMissing: !isSubmissionFilled(submission),
  }));
  // All students go through tellApart before the filter, so a missing one is also told apart from
  // a namesake who is done.
  const names = tellApart(students, 'LAST_DIGITS').flatMap(({ fullName, isMissing }) => (isMissing ? fullName : []));
  if (names.length === 0) return null;
  const lines = [`【${task.name}】`, `以下同学尚未完成：${names.join('、')}`, `截止：${formatTaskTime(task.dueAt)}`];
  return { text: lines.join('\n'), count: names.length };
}

export const reminderText = ({ name, mode, dueAt }: CheckinTask) =>
  `【${name}】请在 Kelvo 小程序完成${chainModeLabels[mode].label}，截止 ${formatTaskTime(dueAt)}。`;

export function chainFile(rows: readonly ChainRow[]): Blob {
  // REVISION_REQUIRED is tested first, so such a row reads 需修改 whatever isSubmissionFilled
  // answers.
  const lines = rows.map(({ number, submission }) => [
    String(number),
    submission.student?.name ?? '',
    submission.student?.studentNo ?? '',
    submission.status === 'REVISION_REQUIRED' ? '需修改' : isSubmissionFilled(submission) ? '已完成' : '未完成',
    submission.submittedAt ? formatTaskTime(submission.submittedAt) : '',
    submission.remark ?? '',
  ]);
  return csvFile([['序号', '姓名', '学号', '状态', '提交时间', '备注'], ...lines], '\n');
}
