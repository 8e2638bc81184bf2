const TIMEOUT_MS = 5_000;

/** Sends figures that belong to nobody: no cookie, no referrer, no answer read. It may outlive the page. */
export async function sendAnonymously(path: string, body: object): Promise<void> {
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
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
  } catch {
    // What is lost is not sent again.
  }
}
