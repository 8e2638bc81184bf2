/*
 * Talks to the duty roster service for a class: its current roster, new rosters, saved grids and
 * snapshots. Reads, renames and deletions call dutyRequest directly; the other writes pass through
 * write, which adds the common headers and the JSON body. Saving a grid and applying a snapshot
 * also carry the version they start from, so a caller goes on with the version that comes back.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { isVersionConflictError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  DutyRosterContext,
  DutyRosterGrid,
  DutyRosterSnapshot,
  NewDutyRoster,
  NewDutyRosterFromResource,
  NewDutyRosterSnapshot,
} from '../contract/duty-roster.ts';

const DUTY = '/api/kelvo/v1/duty-rosters';

/** Whatever belongs to duty rosters is asked through here: failures are shown once; the page deals with a stale version. */
export const dutyRequest = createDataClient('值日表服务暂时不可用', (error) => {
  if (!isVersionConflictError(error)) reportApiError(error);
});

/**
 * The headers argument is spread last, so an entry replaces one of exactly the same name from
 * writeHeaders.
 */
const write = (method: 'POST' | 'PUT', path: string, body: unknown, headers: Record<string, string> = {}) =>
  dutyRequest(`${DUTY}/${path}`, {
    method,
    headers: { ...writeHeaders(), ...headers },
    body: JSON.stringify(body),
  });

/**
 * If-Match carries the bare number as text: version 3 becomes "3".
 */
const atVersion = (version: number) => ({ 'If-Match': String(version) });
const rosterPath = (rosterId: string) => `rosters/${encodeURIComponent(rosterId)}`;
const snapshotPath = (snapshotId: string) => `snapshots/${encodeURIComponent(snapshotId)}`;

export async function getDutyRosterContext(classId: string, signal?: AbortSignal): Promise<DutyRosterContext> {
  const path = `${DUTY}/context?classId=${encodeURIComponent(classId)}`;
  return (await dutyRequest(path, { signal })) as DutyRosterContext;
}

export async function createDutyRoster({ classId, name, startDate, cycleDays }: NewDutyRoster): Promise<void> {
  await write('POST', 'rosters', { classId, name, startDate, cycleDays });
}

/** The caller keeps the key as long as the request stays the same. */
export async function createDutyRosterFromResource(
  request: NewDutyRosterFromResource,
  idempotencyKey: string,
): Promise<void> {
  await write('POST', 'rosters/from-resource', request, { 'Idempotency-Key': idempotencyKey });
}

/** Refused with 409 when somebody else has saved the roster since `version`. Answers the new version. */
export async function saveDutyRosterGrid(
  rosterId: string,
  version: number,
  grid: DutyRosterGrid,
  idempotencyKey: string = randomUuidV4(),
): Promise<{ version: number }> {
  // The default key is new on each call; to repeat a save under one key, the caller must pass it
  // both times.
  const headers = { ...atVersion(version), 'Idempotency-Key': idempotencyKey };
  return (await write('PUT', `${rosterPath(rosterId)}/grid`, grid, headers)) as { version: number };
}

/** The newest first. */
export async function listDutyRosterSnapshots(classId: string, signal?: AbortSignal): Promise<DutyRosterSnapshot[]> {
  const path = `${DUTY}/snapshots?classId=${encodeURIComponent(classId)}`;
  return (await dutyRequest(path, { signal })) as DutyRosterSnapshot[];
}

export async function createDutyRosterSnapshot(snapshot: NewDutyRosterSnapshot): Promise<void> {
  await write('POST', 'snapshots', snapshot);
}

export async function renameDutyRosterSnapshot(snapshotId: string, name: string): Promise<void> {
  // write takes only POST and PUT, so a PATCH goes to dutyRequest directly.
  await dutyRequest(`${DUTY}/${snapshotPath(snapshotId)}`, { method: 'PATCH', body: JSON.stringify({ name }) });
}

export async function deleteDutyRosterSnapshot(snapshotId: string): Promise<void> {
  await dutyRequest(`${DUTY}/${snapshotPath(snapshotId)}`, { method: 'DELETE' });
}

/** Guarded by `version` as a save is. */
export async function applyDutyRosterSnapshot(snapshotId: string, version: number): Promise<{ version?: number }> {
  // The body is an empty object: the path names the snapshot and the header the version.
  const answer = await write('POST', `${snapshotPath(snapshotId)}/apply`, {}, atVersion(version));
  // An answer of null or undefined becomes {}, so callers must cope with a missing version.
  return (answer ?? {}) as { version?: number };
}
