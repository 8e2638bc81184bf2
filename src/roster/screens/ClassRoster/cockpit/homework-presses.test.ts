/*
 * Drives the press handler in a simulated tab, where each test answers the requests by hand and so
 * decides what happens in which order. The homework is first read through the real client; after
 * that the board's callbacks write into plain variables instead of React state. A test presses,
 * takes the next request, answers or breaks it, and compares the dot, the message and the headers.
 * An empty working key is the sign that saving has settled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { type RecentHomework, readRecentHomework } from '../../../client/recent-homework.ts';
import { answerHomeworkPresses } from './homework-presses.ts';

const TASKS = '/api/checkin/tasks';
const STATE = `${TASKS}/t/assignment-states/a`;

/**
 * The day is put behind a fixed `0`, so only 1 to 9 give a valid date.
 */
const task = (id: string, day: number, change = {}) => ({
  id,
  name: id,
  version: 1,
  taskType: 'ASSIGNMENT',
  lifecycleStatus: 'PUBLISHED',
  createdAt: `2026-09-0${day}T00:00:00Z`,
  ...change,
});
/**
 * The two versions differ on purpose of the checks: 4 is what the first write must send, and a 0
 * in its place would show that the wrong one was taken.
 */
const submission = (change = {}) => ({
  studentId: 'a',
  version: 0,
  assignmentStatus: 'UNRECORDED',
  assignmentVersion: 4,
  remark: '忘带本子',
  ...change,
});

let tab: ReturnType<typeof openTab>;
let homework: RecentHomework;
let message: string;
let workingKey: string;
let press: (shown?: ReturnType<typeof entry>) => void;
beforeEach(async () => {
  tab = openTab();
  // Not awaited here: the reading ends only after both requests below have been answered, so
  // waiting for it first would hang.
  const reading = readRecentHomework('c');
  (await tab.request(TASKS)).succeed({ items: [task('t', 1)] });
  (await tab.request(`${TASKS}/t/submissions`)).succeed({ task: task('t', 1), submissions: [submission()] });
  homework = await reading;
  message = '';
  workingKey = '';
  // The callbacks apply each update at once, so `entry()` sees the result of a press on the very
  // next line.
  const pressDot = answerHomeworkPresses({
    change: (update) => {
      homework = update(homework);
    },
    tell: (text) => {
      message = text;
    },
    setWorkingKey: (update) => {
      workingKey = update(workingKey);
    },
  });
  // The default is evaluated at each call, so a plain `press()` acts on the dot as it is now.
  // Passing an older entry plays a click on a dot that has not been drawn again.
  press = (shown = entry()) => pressDot('a', shown);
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const entry = () => {
  const [first] = homework.byStudentId.get('a') ?? [];
  if (!first) throw new Error('The student has no dot.');
  return first;
};

test('three quick presses show at once and are saved in turn, each with the version answered before', async () => {
  const shown = [1, 2, 3].map(() => {
    press();
    return entry().status;
  });
  expect(shown).toEqual(['COMPLETED', 'MISSING', 'INCOMPLETE']);
  for (const [index, status] of shown.entries()) {
    const sent = await tab.request(STATE);
    // While one write is unanswered, the presses behind it must not have been sent.
    expect(tab.sent).toEqual([]);
    // The writes carry 4, 5 and 6, and their answers bring 5, 6 and 7, which is why the dot ends
    // at version 7.
    expect(sent.headers.get('If-Match')).toBe(`"${4 + index}"`);
    expect(JSON.parse(String(sent.body))).toEqual({ targetStatus: status, remark: '忘带本子' });
    sent.succeed({ version: 5 + index, status });
  }
  await vi.waitFor(() => expect(workingKey).toBe(''));
  expect(entry()).toMatchObject({ status: 'INCOMPLETE', version: 7 });
});

test('a press right after a save, on a dot that still has the version of before, counts', async () => {
  press();
  const drawn = entry();
  (await tab.request(STATE)).succeed({ version: 5, status: 'COMPLETED' });
  await vi.waitFor(() => expect(workingKey).toBe(''));
  // `drawn` still says version 4. The write must go out with the 5 from the answer, not with what
  // the dot carried.
  press(drawn);
  const sent = await tab.request(STATE);
  expect([entry().status, sent.headers.get('If-Match')]).toEqual(['MISSING', '"5"']);
});

test('who was too slow sees what somebody else saved, and what waited behind is not sent', async () => {
  press();
  press();
  press();
  // Only the first of the three presses was sent. Its refusal drops the other two and leads to a
  // new reading of the submissions.
  (await tab.request(STATE)).refuse(409, 'VERSION_CONFLICT');
  const saved = submission({ assignmentStatus: 'MISSING', assignmentVersion: 9, remark: null });
  const reading = await tab.request(`${TASKS}/t/submissions`);
  press(); // ignored until all has settled
  reading.succeed({ task: task('t', 1), submissions: [saved] });
  await vi.waitFor(() => expect(workingKey).toBe(''));
  expect(tab.sent).toEqual([]);
  expect(message).toBe('该学生状态已被其他窗口更新，已刷新当前数据。');
  expect(entry()).toMatchObject({ status: 'MISSING', version: 9, remark: null });
  // The next press goes on from the status that was read, MISSING, and not from what had been
  // pressed before.
  press();
  expect(entry().status).toBe('INCOMPLETE');
});

test('a press that is lost on the way takes the dot back to what was saved', async () => {
  press();
  (await tab.request(STATE)).succeed({ version: 5, status: 'COMPLETED' });
  press();
  (await tab.request(STATE)).breakOff();
  await vi.waitFor(() => expect(message).toBe('网络异常，请检查连接'));
  // The way back leads to the last answer, COMPLETED with 5, not to the UNRECORDED with 4 that the
  // test began with.
  expect(entry()).toMatchObject({ status: 'COMPLETED', version: 5 });
});

test.each(['closed', 'left by a link: the browser has broken the write off by then'])(
  'when the page is %s, what was pressed last goes out after the write on its way',
  async (how) => {
    press();
    press();
    press();
    const first = await tab.request(STATE);
    if (how !== 'closed') first.breakOff();
    // One turn of the event loop lets the broken write reach its handlers before the page goes.
    await new Promise(setImmediate);
    tab.window.dispatchEvent(new Event('pagehide'));
    const last = await tab.request(STATE);
    // MISSING, pressed in between, is skipped. The first write has no answer in either case, so
    // the last one counts on the version that would follow it: 4 + 1.
    expect(
      [first, last].map(({ headers, body }) => [headers.get('If-Match'), JSON.parse(String(body)).targetStatus]),
    ).toEqual([
      ['"4"', 'COMPLETED'],
      ['"5"', 'INCOMPLETE'],
    ]);
    // `keepalive` lets the browser finish the request after the page is gone.
    expect(last.keepalive).toBe(true);
  },
);
