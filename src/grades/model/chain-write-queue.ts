import { messageOf } from '#core/request/errors.ts';
import type { SubmissionPayload, TaskSubmission } from '../contract/checkin.ts';
import { isSubmissionFilled } from './task-submissions.ts';

/** One press on a student's card. */
export interface CheckinIntent {
  taskId: string;
  /** As it was shown. */
  submission: TaskSubmission;
  /** false takes the student's record back. */
  desiredFilled: boolean;
  recordPayload: SubmissionPayload;
  studentName: string;
  slotNumber: number;
}

export interface ChainQueueCallbacks {
  /** Whether anybody still looks at the task: a page that has moved on hears nothing more. */
  isTaskCurrent(taskId: string): boolean;
  write(intent: CheckinIntent, confirmed: TaskSubmission): Promise<TaskSubmission>;
  /** What the service has. */
  reconcile(taskId: string, studentId: string): Promise<TaskSubmission | undefined>;
  isVersionConflict(error: unknown): boolean;
  onOptimistic(intent: CheckinIntent): void;
  onAuthoritative(taskId: string, studentId: string, row: TaskSubmission): void;
  onNotice(text: string): void;
  onError(text: string): void;
}

/** What the teacher wants of one student, until the service has it. */
interface ChainQueueEntry {
  key: string;
  taskId: string;
  studentId: string;
  confirmed: TaskSubmission;
  latestIntent: CheckinIntent;
  /** How many presses there were. */
  presses: number;
  isFlushing: boolean;
}

const keyOf = (taskId: string, studentId: string) => `${taskId}:${studentId}`;

/** An older row never takes the place of a newer one. */
const mergeSubmission = (base: TaskSubmission, incoming: TaskSubmission): TaskSubmission =>
  incoming.version < base.version ? base : { ...base, ...incoming, student: incoming.student ?? base.student };

/**
 * Every press shows at once. Each student has one write at a time; what is pressed meanwhile becomes the latest wish, and
 * is written only if it still differs. Each burst ends with one notice or one error.
 */
export class ChainCheckinWriteQueue {
  readonly #page: ChainQueueCallbacks;
  readonly #entries = new Map<string, ChainQueueEntry>();

  constructor(page: ChainQueueCallbacks) {
    this.#page = page;
  }

  enqueue(intent: CheckinIntent): void {
    const { taskId, submission } = intent;
    const key = keyOf(taskId, submission.studentId);
    const entry = this.#entries.get(key) ?? {
      key,
      taskId,
      studentId: submission.studentId,
      confirmed: submission,
      latestIntent: intent,
      presses: 0,
      isFlushing: false,
    };
    entry.latestIntent = intent;
    entry.presses += 1;
    this.#entries.set(key, entry);
    if (this.#page.isTaskCurrent(taskId)) this.#page.onOptimistic(intent);
    void this.#flush(entry);
  }

  /** A list just read, with what is still on its way laid over it. */
  mergeSnapshot(taskId: string, rows: readonly TaskSubmission[]): TaskSubmission[] {
    return rows.map((row) => {
      const entry = this.#entries.get(keyOf(taskId, row.studentId));
      if (!entry) return row;
      entry.confirmed = mergeSubmission(entry.confirmed, row);
      return withWish(entry.confirmed, entry.latestIntent.desiredFilled);
    });
  }

  /** What was pressed last for a student, while it is on its way. */
  latestIntent(taskId: string, studentId: string): CheckinIntent | undefined {
    return this.#entries.get(keyOf(taskId, studentId))?.latestIntent;
  }

  async #flush(entry: ChainQueueEntry): Promise<void> {
    if (entry.isFlushing) return; // the running loop takes the newest wish up
    entry.isFlushing = true;
    try {
      while (this.#entries.get(entry.key) === entry) if (await this.#writeOnce(entry)) return;
    } finally {
      entry.isFlushing = false;
    }
  }

  /** True when the student is settled. */
  async #writeOnce(entry: ChainQueueEntry): Promise<boolean> {
    const { presses, latestIntent: intent } = entry;
    const isAsWished = () => isSubmissionFilled(entry.confirmed) === entry.latestIntent.desiredFilled;
    let error: unknown;
    let row: TaskSubmission | undefined;
    try {
      row = await this.#page.write(intent, entry.confirmed);
    } catch (failure) {
      error = failure;
      row = await this.#page.reconcile(entry.taskId, entry.studentId).catch(() => undefined);
    }
    if (row) entry.confirmed = mergeSubmission(entry.confirmed, row);

    if (row && entry.presses !== presses) {
      if (isAsWished()) this.#settle(entry, syncedNotice(entry.latestIntent));
      return isAsWished();
    }
    if (error === undefined && !isAsWished()) error = new Error('服务端返回的登记状态与本次操作不一致');
    if (error === undefined) this.#settle(entry, doneNotice(intent));
    else this.#fail(entry, error, row !== undefined);
    return true;
  }

  #settle(entry: ChainQueueEntry, notice: string): void {
    this.#showConfirmed(entry);
    if (this.#page.isTaskCurrent(entry.taskId)) this.#page.onNotice(notice);
    this.#entries.delete(entry.key);
  }

  #fail(entry: ChainQueueEntry, error: unknown, isReadAgain: boolean): void {
    this.#showConfirmed(entry);
    if (this.#page.isTaskCurrent(entry.taskId)) {
      const isConflict = this.#page.isVersionConflict(error);
      const what = isConflict
        ? `该学生状态已被其他窗口更新，${isReadAgain ? '已同步服务端状态。' : '但暂时无法读取最新服务端状态。'}`
        : `打卡未能保存，${isReadAgain ? '已同步服务端状态。' : '且暂时无法读取最新服务端状态。'}`;
      const why = isConflict ? '' : messageOf(error, '');
      this.#page.onError(`${what}如仍需变更，请再次点击。${why && `（${why}）`}`);
    }
    this.#entries.delete(entry.key);
  }

  #showConfirmed({ taskId, studentId, confirmed }: ChainQueueEntry): void {
    if (this.#page.isTaskCurrent(taskId)) this.#page.onAuthoritative(taskId, studentId, confirmed);
  }
}

/** The row as it will be once the wish is saved. */
export const withWish = (row: TaskSubmission, isFilled: boolean): TaskSubmission =>
  isFilled
    ? { ...row, status: 'SUBMITTED', submittedAt: row.submittedAt ?? new Date().toISOString() }
    : { ...row, status: 'VOID', submittedAt: null };

const doneNotice = ({ desiredFilled, slotNumber, studentName }: CheckinIntent) =>
  desiredFilled ? `已登记 ${slotNumber} 号 ${studentName}。` : `已撤销 ${studentName} 的打卡登记。`;

const syncedNotice = ({ slotNumber, studentName }: CheckinIntent) =>
  `已同步 ${slotNumber} 号 ${studentName} 的最新登记。`;
