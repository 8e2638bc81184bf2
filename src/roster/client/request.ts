import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { DEMO_READ_ONLY_MESSAGE, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { hasStatus, KelvoApiError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';

export const ROSTER = '/api/kelvo/v1/roster';
export const classPath = (classId: string) => `${ROSTER}/classes/${encodeURIComponent(classId)}`;
export const studentPath = (studentId: string) => `${ROSTER}/students/${encodeURIComponent(studentId)}`;

/** Somebody else has changed the record meanwhile. */
export const isStale = (error: unknown) => hasStatus(error, 409);

const words = { name: 'RosterRequestError' };

/** The answer's `data`. A failure has been shown once when it reaches the caller, unless that wants to show it itself. */
export async function rosterRequest(
  path: string,
  init: RequestInit = {},
  report: (error: unknown) => void = reportApiError,
): Promise<unknown> {
  const isWrite = (init.method ?? 'GET') !== 'GET';
  if (isWrite && isGuestPreview()) {
    requestGuestLogin();
    const refusal = new KelvoApiError({ message: DEMO_READ_ONLY_MESSAGE }, 403, words.name);
    report(refusal);
    throw refusal;
  }
  try {
    return await createDataClient('名册服务暂时不可用', report, words)(path, init);
  } finally {
    if (isWrite) clearClassListCache(); // without an answer, it may have been done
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
