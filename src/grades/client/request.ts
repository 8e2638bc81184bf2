import { createDataClient } from '#core/request/data-client.ts';

const GRADES = '/api/kelvo/v1/grades';

/** One segment of a path. */
export const segment = encodeURIComponent;

let accessToken: string | null = null;

/** Every request carries the token from now on; a blank one or none takes it away. It lives as long as the page. */
export function setGradeAccessToken(token?: string | null): void {
  accessToken = token?.trim() || null;
}

const quietly = () => {};
const request = createDataClient('成绩服务暂时不可用');
const requestQuietly = createDataClient('成绩行暂存失败', quietly);

function withAccess(init: RequestInit): RequestInit {
  const headers = new Headers(accessToken ? { 'X-Kelvo-Grade-Access': accessToken } : undefined);
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
  return { ...init, headers };
}

/** The answer's `data`. A failure has been shown once when it reaches the caller. */
export const gradesRequest = (path: string, init: RequestInit = {}): Promise<unknown> =>
  request(GRADES + path, withAccess(init));

/** The same, for a caller that shows its failures itself. */
export const gradesRequestQuietly = (path: string, init: RequestInit = {}): Promise<unknown> =>
  requestQuietly(GRADES + path, withAccess(init));

export const withKey = (idempotencyKey?: string): HeadersInit =>
  idempotencyKey ? { 'Idempotency-Key': idempotencyKey } : {};
