/*
 * Loads and saves the seating plan of a class and keeps the last accepted one in localStorage.
 * Answers from the service pass the class's schema before they are kept, and the stored copy
 * passes it again when read back. A load also fills the desktop cache.
 */
import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { hasStatus } from '#core/request/errors.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { isDemoId } from '#core/request/request-context.ts';
import { type SeatingPlanRecord, type SeatPlanRecord, seatingPlanRecord } from '../contract/seating-plan.ts';
import { classPath, demandIdempotencyKey, rosterRequest, rosterWrite } from './request.ts';

const pathOf = (classId: string) => `${classPath(classId)}/seating-plan`;
const storageKey = (classId: string) => `kelvo.class-seating-plan.v1:${encodeURIComponent(classId)}`;

/** The demo students sit in a plan too, but only for guests. */
const recordOf = (classId: string) => seatingPlanRecord(classId, isGuestPreview() ? isDemoId : undefined);

export async function getSeatingPlan(classId: string, signal?: AbortSignal): Promise<SeatingPlanRecord> {
  // Taken before the request, so the cache write and the lock both use the token from when the
  // load began.
  const offlineScope = desktopScopeToken(classId);
  try {
    const answer = await rosterRequest(pathOf(classId), { signal });
    const record = readAnswer(recordOf(classId), answer, '当前座位方案格式无效');
    writeDesktopCache('seating', record, offlineScope);
    keepCopy(record);
    return record;
  } catch (error) {
    // Only a refusal by 401 or 403 locks the scope; a network failure or a malformed answer does
    // not. The caller gets the error in each case.
    if (hasStatus(error, 401, 403)) lockDesktopScope(offlineScope);
    throw error;
  }
}

/** The page of the seats shows by itself what went wrong. */
export async function saveSeatingPlan(
  classId: string,
  body: { expectedVersion: number; plan: SeatPlanRecord },
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<SeatingPlanRecord> {
  demandIdempotencyKey(idempotencyKey, '座位方案保存幂等标识无效');
  const refusal = '座位方案已保存，但服务端返回的数据格式无效';
  const headers = { 'Idempotency-Key': idempotencyKey };
  // The empty reporter takes the place of `reportApiError`, the default in `rosterRequest`; the
  // error is still thrown.
  const answer = await rosterWrite('PUT', pathOf(classId), body, headers, signal, () => {});
  const record = readAnswer(recordOf(classId), answer, refusal);
  // A save must raise the version: with `expectedVersion` 4, an answer of 5 is accepted, while 4
  // is refused and not copied.
  if (record.version <= body.expectedVersion) throw new Error(refusal);
  keepCopy(record);
  return record;
}

/** The last plan that this browser has seen, so that other pages can draw it at once. */
export function readCachedSeatingPlan(classId: string | null | undefined): SeatingPlanRecord | null {
  if (!classId) return null;
  try {
    const stored: unknown = JSON.parse(window.localStorage.getItem(storageKey(classId)) ?? 'null');
    // With nothing stored, the value is null, which fails the schema and gives null, as does a
    // copy in a shape that the schema doesn't accept.
    return recordOf(classId).safeParse(stored).data ?? null;
  } catch {
    return null;
  }
}

/**
 * `setItem` throws when the storage is full or blocked. Let out, that error would make a load or
 * save fail that the service had already answered.
 */
function keepCopy(record: SeatingPlanRecord): void {
  try {
    window.localStorage.setItem(storageKey(record.classId), JSON.stringify(record));
  } catch {
    // Other pages then ask the service.
  }
}
