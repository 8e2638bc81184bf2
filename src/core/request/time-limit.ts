/** A request without an answer by then has failed. */
export const LONGEST_SILENCE_MS = 10_000;

/**
 * Ends `read` after `limitMs`, or when `signal` aborts: on a dead connection it would wait for a quarter of an hour.
 * After the time limit it fails like a lost connection, not like an abort. (Browsers in schools lack
 * `AbortSignal.any`.)
 */
export async function withTimeLimit<Answer>(
  read: (signal: AbortSignal) => Promise<Answer>,
  limitMs: number,
  signal?: AbortSignal,
): Promise<Answer> {
  const limited = new AbortController();
  const end = () => limited.abort();
  if (signal?.aborted) end();
  signal?.addEventListener('abort', end);
  let isLate = false;
  const timer = setTimeout(() => {
    isLate = true;
    end();
  }, limitMs);
  try {
    return await read(limited.signal);
  } catch (error) {
    throw isLate ? new TypeError('No answer in time') : error;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
}
