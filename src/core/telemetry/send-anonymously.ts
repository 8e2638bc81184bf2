const TIMEOUT_MS = 5_000;

/**
 * Sends figures that belong to nobody: no cookie, no referrer, no answer read. It may outlive the page. `signal` ends it,
 * after some seconds when none is given.
 */
export async function sendAnonymously(
  path: string,
  body: object,
  signal: AbortSignal | null = AbortSignal.timeout(TIMEOUT_MS),
): Promise<void> {
  try {
    await fetch(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
      credentials: 'omit',
      mode: 'same-origin',
      redirect: 'error',
      referrerPolicy: 'no-referrer',
      cache: 'no-store',
      keepalive: true,
      signal,
    });
  } catch {
    // What is lost is not sent again.
  }
}
