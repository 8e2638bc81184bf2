/*
 * Runs the solver for one input in a worker and turns the message traffic into a single promise.
 * Progress goes to the callback, while a result, an error or a cancellation settles the promise,
 * the first of them for good. However it ends, the worker is terminated and the listener on the
 * caller's signal removed. The worker module has to send back the request's number with its
 * replies.
 */
import type { SeatingResult, SeatingSolverInput } from '../model/solver-records.ts';

export interface SeatingWorkerRequest {
  requestId: number;
  input: SeatingSolverInput;
  count: number;
}

export type SeatingWorkerReply = { requestId: number } & (
  | { kind: 'progress'; completed: number; total: number }
  | { kind: 'result'; results: SeatingResult[] }
  | { kind: 'error'; message: string }
);

interface RunOptions {
  signal?: AbortSignal;
  onProgress?: (progress: { completedCandidates: number; totalCandidates: number }) => void;
}

let lastRequestId = 0;

const cancelled = () => new DOMException('排座已取消', 'AbortError');

/** Where there are no workers. The page stands still meanwhile. */
async function solveCandidatesInline(input: SeatingSolverInput, count: number): Promise<SeatingResult[]> {
  const { solveCandidates } = await import('../model/solve-candidates.ts');
  return solveCandidates(input, count);
}

/** One to five plans for an input, the best first. Each run has a worker of its own, which ends with it. */
export async function runSeatingCandidates(
  input: SeatingSolverInput,
  count = 1,
  { signal, onProgress }: RunOptions = {},
): Promise<SeatingResult[]> {
  // An abort that has already happened fires no event, so a listener added later would miss it.
  if (signal?.aborted) throw cancelled();
  if (typeof Worker === 'undefined') return solveCandidatesInline(input, count);

  const worker = new Worker(new URL('./seating-generation.worker.ts', import.meta.url), { type: 'module' });
  // Wraps to 0 after 4294967295, so it stays a whole unsigned 32-bit number.
  lastRequestId = (lastRequestId + 1) >>> 0;
  const requestId = lastRequestId;
  const ended = new AbortController();
  try {
    return await new Promise<SeatingResult[]>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(cancelled()), { signal: ended.signal });
      worker.onmessage = ({ data }: MessageEvent<SeatingWorkerReply>) => {
        // A message may already be queued when the run is cancelled; without the second test its
        // progress would still be reported.
        if (data.requestId !== requestId || signal?.aborted) return;
        if (data.kind === 'progress') {
          onProgress?.({ completedCandidates: data.completed, totalCandidates: data.total });
        } else if (data.kind === 'result') resolve(data.results);
        else reject(new Error(data.message));
      };
      worker.onerror = ({ error, message }) => reject(error ?? new Error(message || '排座计算线程异常退出。'));
      worker.onmessageerror = () => reject(new Error('排座计算结果无法读取，请重试。'));
      // Sent last, when all handlers stand. If the input can't be cloned, the throw in here
      // rejects the promise and the worker still ends.
      worker.postMessage({ requestId, input, count } satisfies SeatingWorkerRequest);
    });
  } finally {
    ended.abort();
    worker.terminate();
  }
}
