/*
 * Drives ChainCheckinWriteQueue against a scripted service and a card that is just the variable
 * `shown`. A test fills `answers` and `reads`, presses, and waits for the text in `said`;
 * `written` then tells which wishes went out and on which version. The callbacks read these
 * variables when they are called, so a test can change them while a write is under way.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SubmissionStatus, TaskSubmission } from '../contract/checkin.ts';
import { ChainCheckinWriteQueue } from './chain-write-queue.ts';

const row = (status: SubmissionStatus, version: number): TaskSubmission => ({
  taskId: 't',
  studentId: 's',
  student: { name: '陈思远', studentNo: '7', enrollmentType: 'NORMAL' },
  status,
  submittedAt: null,
  payload: null,
  version,
  assignmentVersion: 0,
  remark: null,
});

const CONFLICT = new Error('已在别处更新');
/** What the service answers to each write, in turn, and to the reads after a failure. */
let answers: (TaskSubmission | Error)[];
/**
 * An empty list gives undefined, which the queue takes as a read that failed.
 */
let reads: (TaskSubmission | undefined)[];
let written: [wish: boolean, version: number][];
let shown: TaskSubmission;
let said: string[];
let isCurrent: boolean;
let queue: ChainCheckinWriteQueue;
// Everything is made anew, the queue too, since its entries would otherwise carry over from one
// test to the next.
beforeEach(() => {
  [answers, reads, written, said, isCurrent, shown] = [[], [], [], [], true, row('PENDING', 0)];
  queue = new ChainCheckinWriteQueue({
    isTaskCurrent: () => isCurrent,
    async write({ desiredFilled }, { version }) {
      // The version is that of the confirmed row, not of the row in the intent: a second write
      // must show the version just answered.
      written.push([desiredFilled, version]);
      const answer = answers.shift();
      // A write beyond the script throws as well, so one too many doesn't pass for a success.
      if (answer instanceof Error || !answer) throw answer ?? new Error('网络中断');
      return answer;
    },
    async reconcile() {
      return reads.shift();
    },
    isVersionConflict: (error) => error === CONFLICT,
    // Changes the status but keeps the version, so a new version on the card can come only from
    // onAuthoritative.
    onOptimistic: ({ desiredFilled }) => {
      shown = { ...shown, status: desiredFilled ? 'SUBMITTED' : 'VOID' };
    },
    onAuthoritative: (_task, _student, authoritative) => {
      shown = authoritative;
    },
    onNotice: (text) => said.push(text),
    onError: (text) => said.push(text),
  });
});

function press(times: number) {
  for (let count = 0; count < times; count += 1) {
    // Each press turns round what the card shows by then. onOptimistic has already run inside
    // enqueue, so three presses wish true, false, true.
    const desiredFilled = shown.status !== 'SUBMITTED';
    const intent = { taskId: 't', recordPayload: {}, studentName: '陈思远', slotNumber: 7 };
    queue.enqueue({ ...intent, submission: shown, desiredFilled });
  }
}

const AGAIN = '如仍需变更，请再次点击。';

test.each([
  {
    name: 'one press is one write',
    presses: 1,
    answers: [row('SUBMITTED', 1)],
    written: [[true, 0]],
    said: '已登记 7 号 陈思远。',
    left: 'SUBMITTED',
  },
  {
    name: 'a tick taken back at once is written with the version just answered',
    presses: 2,
    answers: [row('SUBMITTED', 1), row('VOID', 2)],
    written: [
      [true, 0],
      [false, 1],
    ],
    said: '已撤销 陈思远 的打卡登记。',
    left: 'VOID',
  },
  {
    name: 'three presses end where the first write led: no other is sent',
    presses: 3,
    answers: [row('SUBMITTED', 1)],
    written: [[true, 0]],
    said: '已同步 7 号 陈思远 的最新登记。',
    left: 'SUBMITTED',
  },
  {
    name: 'somebody else was quicker',
    presses: 1,
    answers: [CONFLICT],
    reads: [row('VOID', 4)],
    written: [[true, 0]],
    said: `该学生状态已被其他窗口更新，已同步服务端状态。${AGAIN}`,
    left: 'VOID',
  },
  {
    name: 'after a failure the newest wish is written on the version read anew',
    presses: 2,
    answers: [CONFLICT, row('VOID', 5)],
    reads: [row('SUBMITTED', 4)],
    written: [
      [true, 0],
      [false, 4],
    ],
    said: '已撤销 陈思远 的打卡登记。',
    left: 'VOID',
  },
  {
    name: 'a lost answer: what was saved shows all the same',
    presses: 1,
    answers: [new Error('网络中断')],
    reads: [row('SUBMITTED', 1)],
    written: [[true, 0]],
    said: `打卡未能保存，已同步服务端状态。${AGAIN}（网络中断）`,
    left: 'SUBMITTED',
  },
  {
    name: 'without a line nothing more is written, and the card goes back',
    presses: 2,
    answers: [new TypeError('Failed to fetch')],
    written: [[true, 0]],
    said: `打卡未能保存，且暂时无法读取最新服务端状态。${AGAIN}（网络异常，请检查连接）`,
    left: 'PENDING',
  },
  {
    name: 'an answer that says otherwise is no success',
    presses: 1,
    answers: [row('PENDING', 1)],
    written: [[true, 0]],
    said: `打卡未能保存，已同步服务端状态。${AGAIN}（服务端返回的登记状态与本次操作不一致）`,
    left: 'PENDING',
  },
])('$name', async ({ presses, answers: given, reads: found = [], written: expected, said: text, left }) => {
  answers.push(...given);
  reads.push(...found);
  // All presses fall before the first answer can arrive, so the later ones meet a running write
  // and only replace the latest wish.
  press(presses);
  // enqueue gives nothing to wait for, hence the polling. Comparing the whole list also shows that
  // a burst of presses ends in a single message.
  await vi.waitFor(() => expect(said).toEqual([text]));
  expect(written).toEqual(expected);
  expect(shown.status).toBe(left);
});

test('a list read meanwhile shows what is on its way, and never an older row', async () => {
  shown = row('SUBMITTED', 3);
  answers.push(row('VOID', 4));
  press(1);
  // Must follow the press without an await, as the entry lives only until its answer. The row of
  // version 2 is older than the confirmed 3 and is dropped; the student x has no entry and passes
  // unchanged.
  const [laid, other] = queue.mergeSnapshot('t', [row('SUBMITTED', 2), { ...row('PENDING', 0), studentId: 'x' }]);
  expect(laid).toMatchObject({ status: 'VOID', submittedAt: null, version: 3 });
  expect(other).toMatchObject({ status: 'PENDING' });
  await vi.waitFor(() => expect(said).toHaveLength(1));
  // The entry is gone once the notice is out, so the row comes back as it was read.
  expect(queue.mergeSnapshot('t', [row('VOID', 4)])).toEqual([row('VOID', 4)]);
});

test('a page that has moved on hears nothing', async () => {
  answers.push(row('SUBMITTED', 1));
  press(1);
  isCurrent = false;
  await vi.waitFor(() => expect(written).toHaveLength(1));
  await Promise.resolve();
  // The press itself left version 0 on the card; onAuthoritative would have brought 1.
  expect([said, shown.version]).toEqual([[], 0]);
});
