const SCREEN = '/api/kelvo/v1/screen';
const KEY = 'kelvo.display';

let kept = read(KEY);

/** Null for what is not there; a browser may refuse to keep anything. */
export function read(key) {
  try {
    return JSON.parse(localStorage.getItem(key));
  } catch {
    return null;
  }
}

export function write(key, value) {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {}
}

/** The token of a link stays in the address, which has to work again tomorrow. */
const tokenInAddress = () => new URLSearchParams(location.search).get('viewerToken');

/** This display's own, with the code that it shows while it waits for a teacher. */
export const pairing = () => (tokenInAddress() ? null : kept);

function keep(value) {
  kept = value;
  write(KEY, value);
}

export function forgetCredential() {
  if (tokenInAddress()) return history.replaceState(null, '', location.pathname);
  // Another tab may have a new one already.
  const stored = read(KEY);
  keep(stored?.credential === kept?.credential ? null : stored);
}

let aheadMs = 0;
/** The service's time: classroom computers are often wrong. */
export const now = () => Date.now() + aheadMs;

/** The teacher's session in this browser, if there is one, stays out of it. */
export async function fetchFromService(path, init = {}) {
  const credential = tokenInAddress() ?? kept?.credential;
  const answer = await fetch(`${SCREEN}/${path}`, {
    ...init,
    credentials: 'omit',
    cache: 'no-store',
    headers: { ...init.headers, ...(credential && { authorization: `Bearer ${credential}` }) },
  });
  const sentAt = Date.parse(answer.headers.get('date'));
  if (sentAt) aheadMs = sentAt - Date.now();
  if (answer.ok) return answer;
  const { error } = await answer.json().catch(() => ({}));
  throw Object.assign(new Error(error?.message ?? '服务暂时不可用'), { status: answer.status });
}

/** What is asked again and again. A line that died without a word would hold it, and the screen, for a quarter of an hour. */
const LIMITS_MS = { state: 10_000, live: 30_000 };

/** `body` is sent as JSON, unless it is a file or a form. */
export async function ask(path, method = 'GET', body = undefined) {
  const isFile = body instanceof Blob;
  const isJson = body !== undefined && !isFile && !(body instanceof FormData);
  const limited = new AbortController();
  const timer = LIMITS_MS[path] && setTimeout(() => limited.abort(), LIMITS_MS[path]);
  try {
    const answer = await fetchFromService(path, {
      method,
      headers: {
        ...(isJson && { 'content-type': 'application/json' }),
        ...(isFile && { 'content-type': 'application/octet-stream', 'x-file-mime': body.type }),
      },
      body: isJson ? JSON.stringify(body) : body,
      signal: limited.signal,
    });
    return (await answer.json()).data;
  } finally {
    clearTimeout(timer);
  }
}

export async function startPairing() {
  const [system = ''] = /Windows|Android|Mac|Linux/.exec(navigator.userAgent) ?? [];
  keep(await ask('pairings', 'POST', { deviceName: `${system} 网页大屏`.trim() }));
}
