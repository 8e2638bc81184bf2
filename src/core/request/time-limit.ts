/**
 * Calls `read` off after `limitMs`, and when `signal` aborts: a line that died without a word would keep it waiting for a
 * quarter of an hour. Either way it ends as an aborted request does. (Browsers in schools lack `AbortSignal.any`.)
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
  const timer = setTimeout(end, limitMs);
  try {
    return await read(limited.signal);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
}
