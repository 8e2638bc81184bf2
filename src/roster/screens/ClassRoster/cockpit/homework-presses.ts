import { messageOf } from '#core/errors.ts';
import { isVersionConflictError, setAssignmentState } from '#grades/client/checkin-tasks.ts';
import type { AssignmentState } from '#grades/contract/checkin.ts';
import {
  type HomeworkDotEntry,
  type RecentHomework,
  readHomeworkEntry,
  withEntry,
} from '../../../client/recent-homework.ts';
import { HOMEWORK_STATUS_CYCLE } from '../../../model/homework-status.ts';

/** Where presses show: on the dots and in the line below the roster. */
interface HomeworkBoard {
  change: (update: (shown: RecentHomework) => RecentHomework) => void;
  tell: (message: string) => void;
  /** The dot pressed last, as long as it is being saved. */
  setWorkingKey: (update: (present: string) => string) => void;
}

/** What is on its way for one dot. */
interface DotWrites {
  /** What the service said last. */
  confirmed: { version: number; status: AssignmentState };
  shownStatus: AssignmentState;
  pending: number;
  hasFailed: boolean;
  last: Promise<void>;
}

export const dotKey = (studentId: string, taskId: string) => `${studentId}:${taskId}`;

/**
 * A press moves the dot on at once. The writes of one dot follow each other, each with the version that the one before
 * was answered; other dots don't wait. A failure shows what the service has, and drops what waited behind it.
 */
export function answerHomeworkPresses(board: HomeworkBoard) {
  const writesByDot = new Map<string, DotWrites>();

  return function press(studentId: string, entry: HomeworkDotEntry): void {
    const key = dotKey(studentId, entry.task.id);
    const writes = writesByDot.get(key) ?? {
      confirmed: entry,
      shownStatus: entry.status,
      pending: 0,
      hasFailed: false,
      last: Promise.resolve(),
    };
    if (writes.hasFailed) return;
    const status = HOMEWORK_STATUS_CYCLE[writes.shownStatus];
    writesByDot.set(key, writes);
    writes.shownStatus = status;
    writes.pending += 1;
    board.change((shown) => withEntry(shown, studentId, entry.task.id, (present) => ({ ...present, status })));
    board.setWorkingKey(() => key);
    board.tell('');

    writes.last = writes.last.then(async () => {
      if (!writes.hasFailed) await save(board, studentId, { ...entry, status }, writes);
      writes.pending -= 1;
      if (writes.pending > 0) return;
      writesByDot.delete(key);
      board.setWorkingKey((present) => (present === key ? '' : present));
    });
  };
}

async function save(
  board: HomeworkBoard,
  studentId: string,
  { task, status, remark }: HomeworkDotEntry,
  writes: DotWrites,
): Promise<void> {
  const expected = writes.confirmed.version;
  const change = (update: (present: HomeworkDotEntry) => HomeworkDotEntry) =>
    board.change((shown) => withEntry(shown, studentId, task.id, update));
  try {
    writes.confirmed = await setAssignmentState(task.id, studentId, expected, status, remark);
    const { version } = writes.confirmed;
    change((present) => (present.version === expected ? { ...present, version } : present));
  } catch (error) {
    writes.hasFailed = true;
    // Unless the homework was read again meanwhile.
    const isOurs = (present: HomeworkDotEntry) => present.version === expected && present.status === writes.shownStatus;
    change((present) => (isOurs(present) ? { ...present, status: writes.confirmed.status } : present));
    if (isVersionConflictError(error)) await showWhatOthersSaved(board, studentId, task.id);
    else board.tell(messageOf(error, '作业状态更新失败'));
  }
}

async function showWhatOthersSaved(board: HomeworkBoard, studentId: string, taskId: string): Promise<void> {
  try {
    const saved = await readHomeworkEntry(taskId, studentId);
    if (saved) {
      board.change((shown) => {
        const { tasks, byStudentId } = withEntry(shown, studentId, taskId, () => saved);
        return { tasks: tasks.map((task) => (task.id === taskId ? saved.task : task)), byStudentId };
      });
    }
    board.tell('该学生状态已被其他窗口更新，已刷新当前数据。');
  } catch (error) {
    board.tell(messageOf(error, '状态已被更新，刷新失败，请重试'));
  }
}
