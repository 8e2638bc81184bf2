import { afterEach, expect, test, vi } from 'vitest';
import { assignmentKey } from '../model/seat-geometry.ts';
import { solveSeating } from '../model/solve-seating.ts';
import { buildInput, buildRoom, constraint } from '../model/testing.ts';
import { runSeatingCandidates, type SeatingWorkerReply, type SeatingWorkerRequest } from './run-candidates.ts';

const ids = Array.from({ length: 20 }, (_, index) => `s${index}`);
const input = buildInput({
  layout: buildRoom(5, 5),
  request: { studentIds: ids, seed: 7 },
  rules: [constraint('apart', 'not_adjacent', { studentAId: 's1', studentBId: 's2' })],
});

/** The real worker's module on this thread, with what a browser does between the two. */
async function startedWorker() {
  let receive: (event: { data: unknown }) => void = () => {};
  const replies: SeatingWorkerReply[] = [];
  vi.stubGlobal('addEventListener', (_: string, listener: typeof receive) => {
    receive = listener;
  });
  vi.stubGlobal('postMessage', (reply: SeatingWorkerReply) => replies.push(structuredClone(reply)));
  // The module adds its listener while it loads. A cached one wouldn't load again, and receive
  // would stay the empty function for a second caller.
  vi.resetModules();
  await import('./seating-generation.worker.ts');
  return (request: SeatingWorkerRequest) => {
    // The listener solves before it returns, so replies is complete by then. Both directions are
    // cloned, as between real threads.
    receive({ data: structuredClone(request) });
    return replies;
  };
}

type Answer = (request: SeatingWorkerRequest, worker: StandInWorker) => SeatingWorkerReply[] | undefined;
let started: StandInWorker[] = [];

abstract class StandInWorker {
  onmessage?: (event: { data: SeatingWorkerReply }) => void;
  onerror?: (event: { message: string; error?: Error }) => void;
  onmessageerror?: () => void;
  terminate = vi.fn();
  abstract answer: Answer;
  constructor() {
    started.push(this);
  }
  postMessage(request: SeatingWorkerRequest) {
    const replies = this.answer(request, this);
    // Replies come in a later task, as from a real worker, and they come even after terminate: the
    // run itself has to ignore them.
    setTimeout(() => {
      for (const data of replies ?? []) this.onmessage?.({ data });
    });
  }
}

function workersThat(answer: Answer) {
  vi.stubGlobal(
    'Worker',
    class extends StandInWorker {
      /**
       * The right-hand name is the parameter, since the field can be reached through this alone.
       */
      answer = answer;
    },
  );
}

afterEach(() => {
  vi.unstubAllGlobals();
  started = [];
});

test('a worker answers what this thread would, and ends', async () => {
  const solve = await startedWorker();
  workersThat(solve);
  const onProgress = vi.fn();
  const results = await runSeatingCandidates(input, 3, { onProgress });
  expect(onProgress.mock.calls.map(([progress]) => progress)).toEqual(
    [1, 2, 3].map((completedCandidates) => ({ completedCandidates, totalCandidates: 3 })),
  );
  const here = solveSeating(input);
  // The input's own seed is 7, so one of the three candidates has to seat everyone just as a
  // direct solve does.
  const same = results.find(({ seed }) => seed === 7);
  expect(assignmentKey(same?.assignments ?? [])).toBe(assignmentKey(here.assignments));
  expect(started.map(({ terminate }) => terminate.mock.calls.length)).toEqual([1]);

  vi.stubGlobal('Worker', undefined);
  expect(await runSeatingCandidates(input, 3)).toEqual(results);
});

test('a cancelled run delivers nothing, though the answer was on its way', async () => {
  const cancel = new AbortController();
  workersThat((request) => [
    { requestId: request.requestId, kind: 'progress', completed: 1, total: 1 },
    { requestId: request.requestId, kind: 'result', results: [] },
  ]);
  // The first reply cancels the run from within its own callback, and the result right behind it
  // must then be dropped.
  const onProgress = vi.fn(() => cancel.abort());
  const cancelled = { name: 'AbortError', message: '排座已取消' };
  await expect(runSeatingCandidates(input, 1, { signal: cancel.signal, onProgress })).rejects.toMatchObject(cancelled);
  expect(started[0]?.terminate).toHaveBeenCalledOnce();
  await expect(runSeatingCandidates(input, 1, { signal: cancel.signal })).rejects.toMatchObject(cancelled);
  expect(started).toHaveLength(1);
});

// The last three cases raise their error during postMessage, so the handlers must be set before
// it; void yields undefined, and no reply follows. An empty message falls back to the general
// text, while an error object wins over the message 'x'.
test.each<[string, Answer, string]>([
  ['the solver fails', ({ requestId }) => [{ requestId, kind: 'error', message: '无效' }], '无效'],
  ['the worker breaks', (_, worker) => void worker.onerror?.({ message: '' }), '排座计算线程异常退出。'],
  ['and says why', (_, worker) => void worker.onerror?.({ message: 'x', error: new Error('内存不足') }), '内存不足'],
  ['its answer is unreadable', (_, worker) => void worker.onmessageerror?.(), '排座计算结果无法读取，请重试。'],
])('a run fails once, and its worker ends: %s', async (_, answer, message) => {
  workersThat(answer);
  await expect(runSeatingCandidates(input)).rejects.toThrow(message);
  expect(started[0]?.terminate).toHaveBeenCalledOnce();
});

test('an input that is refused is told as it was refused', async () => {
  workersThat(await startedWorker());
  const twice = { ...input, request: { ...input.request, studentIds: ['s1', 's1'] } };
  await expect(runSeatingCandidates(twice)).rejects.toThrow('studentIds 必须唯一，确保一人一座的输入不重复');
});

test("another run's answer settles nothing", async () => {
  workersThat(({ requestId }) => [
    { requestId: requestId - 1, kind: 'error', message: 'late' },
    { requestId, kind: 'result', results: [] },
  ]);
  expect(await runSeatingCandidates(input)).toEqual([]);
});
