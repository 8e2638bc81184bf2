import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { DEMO_READ_ONLY_MESSAGE, isDemoData, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { isAbortError, parseErrorEnvelope } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { apiFetch, readJson } from '#core/request/transport.ts';

export const ROSTER = '/api/kelvo/v1/roster';
export const classPath = (classId: string) => `${ROSTER}/classes/${encodeURIComponent(classId)}`;
export const studentPath = (studentId: string) => `${ROSTER}/students/${encodeURIComponent(studentId)}`;

/** The message is meant for the person at the screen. */
export class RosterRequestError extends Error {
  override readonly name = 'RosterRequestError';
  readonly httpStatus: number;
  readonly code: string | null;

  constructor(message: string, httpStatus: number, code: string | null = null) {
    super(message);
    this.httpStatus = httpStatus;
    this.code = code;
  }
}

/** Somebody else has changed the record meanwhile. */
export const isStale = (error: unknown) => error instanceof RosterRequestError && error.httpStatus === 409;

/** The answer's `data`. A failure has been shown once when it reaches the caller, unless that wants to show it itself. */
export async function rosterRequest(
  path: string,
  init: RequestInit = {},
  report: (error: unknown) => void = reportApiError,
): Promise<unknown> {
  const isWrite = (init.method ?? 'GET') !== 'GET';
  if (isWrite && isDemoData()) {
    requestGuestLogin();
    const refusal = new RosterRequestError(DEMO_READ_ONLY_MESSAGE, 403);
    report(refusal);
    throw refusal;
  }
  const headers = new Headers({ Accept: 'application/json' });
  if (init.body) headers.set('Content-Type', 'application/json');
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
  try {
    const response = await apiFetch(path, { credentials: 'include', cache: 'no-store', ...init, headers });
    if (isWrite) clearClassListCache();
    const body = await readJson(response);
    if (response.ok && isRecord(body) && body.ok === true && 'data' in body) return body.data;
    const { message, code } = parseErrorEnvelope(response, body, '名册服务暂时不可用');
    throw new RosterRequestError(message, response.status, code);
  } catch (error) {
    if (isAbortError(error)) throw error;
    if (isWrite) clearClassListCache();
    report(error);
    throw error;
  }
}

/** A write with a body, done once however often the network repeats it. */
export function rosterWrite(
  method: 'POST' | 'PATCH' | 'PUT',
  path: string,
  body: unknown,
  headers?: HeadersInit,
  signal?: AbortSignal,
  report?: (error: unknown) => void,
) {
  const sent = new Headers(headers);
  if (!sent.has('Idempotency-Key')) sent.set('Idempotency-Key', randomUuidV4());
  return rosterRequest(path, { method, headers: sent, body: JSON.stringify(body), signal }, report);
}

/** Nothing is sent with a key that the service would refuse. */
export function demandIdempotencyKey(key: string, refusal: string): void {
  if (!/^[\w.:-]{8,128}$/.test(key)) throw new Error(refusal);
}
