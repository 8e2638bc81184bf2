import { answerOrRest } from '#core/page/before-leaving.ts';
import { HOMEWORK_STATUS_CYCLE } from '#roster/model/homework-status.ts';
import type { AssignmentState, AssignmentStateResult } from '../contract/checkin.ts';
import { setAssignmentState } from './checkin-tasks.ts';

export interface PressedStudent {
  taskId: string;
  studentId: string;
}

/** Where presses show. */
interface StateBoard {
  /** Changes what is shown of a student, if the student is still shown. */
  change: (pressed: PressedStudent, update: (present: AssignmentStateResult) => AssignmentStateResult) => void;
  onSaved?: (pressed: PressedStudent, status: AssignmentState) => void;
  /** By then the student shows again what the service had last. No press counts until this is done. */
  onFailed: (pressed: PressedStudent, error: unknown) => unknown;
  /** Once nothing of the student is on its way any more. */
  onSettled?: (pressed: PressedStudent) => void;
}

/** What is on its way for one student of one task, or was saved last. */
interface StateWrites {
  /** What the service said last. */
  confirmed: { version: number; status: AssignmentState };
  shownStatus: AssignmentState;
  pending: number;
  hasFailed: boolean;
  last: Promise<void>;
}

/**
 * A press moves the student on at once. The writes of one student follow each other, each with the version that the one
 * before was answered; others don't wait. A failure shows what the service has, and drops what waited behind it. When the
 * page is closed, the last press goes out with the version that the write on its way will have made.
 */
export function answerStatePresses(board: StateBoard) {
  const writesByKey = new Map<string, StateWrites>();

  /** False when the press does not count. */
  return function press(pressed: PressedStudent, shown: AssignmentStateResult): boolean {
    const key = `${pressed.taskId}:${pressed.studentId}`;
    const before = writesByKey.get(key);
    const writes =
      before && (before.pending > 0 || isBehind(shown, before.confirmed))
        ? before
        : { confirmed: shown, shownStatus: shown.status, pending: 0, hasFailed: false, last: Promise.resolve() };
    if (writes.hasFailed) return false;
    const status = HOMEWORK_STATUS_CYCLE[writes.shownStatus];
    writesByKey.set(key, writes);
    writes.shownStatus = status;
    writes.pending += 1;
    board.change(pressed, (present) => ({ ...present, status }));

    writes.last = writes.last.then(async () => {
      if (!writes.hasFailed) await save(board, pressed, { status, remark: shown.remark }, writes);
      writes.pending -= 1;
      if (writes.pending > 0) return;
      if (writes.hasFailed) writesByKey.delete(key);
      board.onSettled?.(pressed);
    });
    return true;
  };
}

/** A press can come before the screen has been drawn with the version that was just saved. */
const isBehind = (shown: AssignmentStateResult, saved: StateWrites['confirmed']) =>
  shown.status === saved.status && shown.version < saved.version;

async function save(
  board: StateBoard,
  pressed: PressedStudent,
  { status, remark }: Omit<AssignmentStateResult, 'version'>,
  writes: StateWrites,
): Promise<void> {
  const expected = writes.confirmed.version;
  const send = (version: number, target: AssignmentState) =>
    setAssignmentState(pressed.taskId, pressed.studentId, version, target, remark);
  const sendLast = () => {
    if (writes.pending > 1) send(expected + 1, writes.shownStatus).catch(() => {});
  };
  try {
    const saved = await answerOrRest(send(expected, status), sendLast);
    writes.confirmed = saved;
    // A list read meanwhile may still show the state of before.
    board.change(pressed, (present) =>
      present.version === expected
        ? { version: saved.version, status: writes.shownStatus, remark: saved.remark ?? present.remark }
        : present,
    );
  } catch (error) {
    writes.hasFailed = true;
    const abandoned = writes.shownStatus;
    const isOurs = (present: AssignmentStateResult) => present.version === expected && present.status === abandoned;
    board.change(pressed, (present) => (isOurs(present) ? { ...present, status: writes.confirmed.status } : present));
    await board.onFailed(pressed, error);
    return;
  }
  board.onSaved?.(pressed, status);
}
