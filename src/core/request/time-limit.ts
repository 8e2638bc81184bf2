/**
 * Calls `read` off after `limitMs`, and when `signal` aborts: a line that died without a word would keep it waiting for a
 * quarter of an hour. What was too late fails as a lost connection does; `read` itself sees an abort, of which nobody is
 * told. (Browsers in schools lack `AbortSignal.any`.)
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
