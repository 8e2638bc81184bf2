import { browserStore } from '#core/browser-store.ts';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import { changePreference, loadPreferences } from '#shell/preferences/store.ts';
import { readSnapshotList, type SeatSnapshot } from '../model/seat-snapshots.ts';

// The snapshots of a class: in the browser, and for a signed-in teacher in the account, where they count.

const IN_ACCOUNT = 'personal.seatingSnapshots';

const storeOf = (classId: string, limit?: number) =>
  browserStore(`kelvo:seating-snapshots:${classId}`, (stored) => readSnapshotList(classId, stored, limit));

export const readSeatSnapshots = (classId: string, limit?: number): SeatSnapshot[] => storeOf(classId, limit).read();

/** Null when the account has none or can't be asked: what the browser has then stands. */
export async function loadAccountSnapshots(
  ownerId: OwnerId,
  classId: string,
  { signal, limit }: { signal?: AbortSignal; limit?: number } = {},
): Promise<SeatSnapshot[] | null> {
  const { source, values } = await loadPreferences(ownerId, signal, IN_ACCOUNT);
  const snapshots = readSnapshotList(classId, values[IN_ACCOUNT][classId], limit);
  if (source !== 'server' || snapshots.length === 0 || signal?.aborted) return null;
  storeOf(classId).change(() => snapshots);
  return snapshots;
}

/**
 * Does one thing to the list, here and in the account: one snapshot added, renamed or deleted. What another tab or computer
 * has saved meanwhile stays. Never rejects: the page has a list of its own.
 */
export async function changeSeatSnapshots(
  ownerId: OwnerId | null,
  classId: string,
  change: (snapshots: SeatSnapshot[]) => SeatSnapshot[],
): Promise<void> {
  const before = readSeatSnapshots(classId);
  storeOf(classId).change(change);
  if (!ownerId) return;
  const inAccount = (byClass: Record<string, unknown[]>) => {
    const stored = readSnapshotList(classId, byClass[classId]);
    return { ...byClass, [classId]: change(stored.length > 0 ? stored : before) };
  };
  await changePreference(ownerId, IN_ACCOUNT, inAccount).catch(() => {});
}
