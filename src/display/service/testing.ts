import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { hashOf, newToken } from '#service/grants.ts';
import { displays } from './tables.ts';

/** A paired display of a class; `credential` is what it holds. */
export async function buildDisplay(db: Db, classId: string, { userId }: BuiltTeacher) {
  const credential = newToken();
  const expiresAt = new Date(Date.now() + 86_400_000);
  const display = { classId, createdBy: userId, expiresAt, sessionKind: 'DISPLAY_DEVICE', label: '班级大屏' } as const;
  const id = await insertRow(db, displays, { ...display, secretHash: hashOf(credential) });
  return { id, credential };
}

// The client functions of a test speak as a teacher through a `fetch` of their own.
const plainFetch = globalThis.fetch;

/** Asks as a display does: with its credential and nobody's session. */
export function openScreen({ origin }: { origin: string }, credential: string) {
  return async (method: string, path: string, body?: unknown) => {
    const isRaw = body instanceof Blob || body instanceof FormData;
    const answer = await plainFetch(new URL(`/api/kelvo/v1/screen/${path}`, origin), {
      method,
      headers: {
        authorization: `Bearer ${credential}`,
        ...(body instanceof Blob && { 'content-type': 'application/octet-stream' }),
        ...(body !== undefined && !isRaw && { 'content-type': 'application/json' }),
      },
      body: isRaw || body === undefined ? body : JSON.stringify(body),
    });
    const isJson = answer.headers.get('content-type')?.includes('json');
    const content = isJson ? await answer.json() : undefined;
    return { status: answer.status, data: content?.data, code: content?.error?.code };
  };
}
