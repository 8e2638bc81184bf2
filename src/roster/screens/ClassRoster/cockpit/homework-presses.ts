/*
 * Ties the handling of quick presses to the homework dots of the roster. A press goes to
 * `answerStatePresses`, whose callbacks change the dot, report a failure and clear the mark of the
 * dot being saved. A version conflict takes another path: the entry is read again and replaces
 * what is shown. The homework itself stays with the board, which is handed update functions.
 */
import { isVersionConflictError, messageOf } from '#core/request/errors.ts';
import { answerStatePresses, type PressedStudent } from '#grades/client/state-presses.ts';
import {
  type HomeworkDotEntry,
  type RecentHomework,
  readHomeworkEntry,
  withEntry,
} from '../../../client/recent-homework.ts';

/** Where presses show: on the dots and in the line below the roster. */
interface HomeworkBoard {
  /**
   * Takes a function rather than a value, so that changes in quick succession build on each other.
   */
  change: (update: (shown: RecentHomework) => RecentHomework) => void;
  tell: (message: string) => void;
  /** The dot pressed last, as long as it is being saved. */
  setWorkingKey: (update: (present: string) => string) => void;
}

export const dotKey = (studentId: string, taskId: string) => `${studentId}:${taskId}`;

export function answerHomeworkPresses(board: HomeworkBoard) {
  const press = answerStatePresses({
    change: ({ studentId, taskId }, update) =>
      board.change((shown) => withEntry(shown, studentId, taskId, (entry) => ({ ...entry, ...update(entry) }))),
    // The promise of the new reading is handed back, and the dot takes no press until that has
    // settled.
    onFailed: (pressed, error) =>
      isVersionConflictError(error)
        ? showWhatOthersSaved(board, pressed)
        : board.tell(messageOf(error, '作业状态更新失败')),
    onSettled: ({ studentId, taskId }) =>
      board.setWorkingKey((present) => (present === dotKey(studentId, taskId) ? '' : present)),
  });
  return (studentId: string, entry: HomeworkDotEntry): void => {
    // A press that isn't accepted leaves the mark and the message as they are.
    if (!press({ studentId, taskId: entry.task.id }, entry)) return;
    board.setWorkingKey(() => dotKey(studentId, entry.task.id));
    board.tell('');
  };
}

async function showWhatOthersSaved(board: HomeworkBoard, { studentId, taskId }: PressedStudent): Promise<void> {
  try {
    const saved = await readHomeworkEntry(taskId, studentId);
    if (saved) {
      board.change((shown) => {
        const { tasks, byStudentId } = withEntry(shown, studentId, taskId, () => saved);
        // The task is replaced in the list as well, so that it matches the one in the new entry.
        return { tasks: tasks.map((task) => (task.id === taskId ? saved.task : task)), byStudentId };
      });
    }
    board.tell('该学生状态已被其他窗口更新，已刷新当前数据。');
  } catch (error) {
    board.tell(messageOf(error, '状态已被更新，刷新失败，请重试'));
  }
}
