import * as z from 'zod/mini';
import { localDateString } from '#core/kit/calendar-days.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { type SeatPlanRecord, seatPlan } from '#roster/contract/seating-plan.ts';
import { MOST_HISTORY_ENTRIES, readStoredHistoryEntry, type SeatingHistoryEntry } from './solver-records.ts';

// Every save leaves a copy of the plan as it was then. These are the seating history of a class, newest first.

/** What a class keeps at most. */
export const SEAT_SNAPSHOT_LIMIT = 10;
const LONGEST_NAME = 80;
const NAMELESS = '座位快照';

const trimmedName = (name: string) => name.trim().slice(0, LONGEST_NAME);
const someText = z.string().check(z.minLength(1));

const seatSnapshot = z.object({
  id: someText,
  name: z.pipe(
    someText,
    z.transform((name) => trimmedName(name) || NAMELESS),
  ),
  createdAt: z.string().check(z.refine((time) => !Number.isNaN(Date.parse(time)))),
  record: z.looseObject({ classId: z.string(), version: z.int().check(z.minimum(1)), plan: seatPlan() }),
});

export interface SeatSnapshot {
  id: string;
  name: string;
  createdAt: string;
  /** As the save returned it. */
  record: { classId: string; version: number; plan: SeatPlanRecord };
}

/** Undefined for a damaged one and for one of another class. */
export function parseSeatSnapshot(classId: string, value: unknown): SeatSnapshot | undefined {
  const snapshot = seatSnapshot.safeParse(value).data;
  return snapshot?.record.classId === classId ? snapshot : undefined;
}

/** What is stored for a class, here or in the account. */
export function readSnapshotList(classId: string, stored: unknown, limit = SEAT_SNAPSHOT_LIMIT): SeatSnapshot[] {
  const snapshots = (Array.isArray(stored) ? stored : []).flatMap((one) => parseSeatSnapshot(classId, one) ?? []);
  return capSnapshots(
    snapshots.sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt)),
    limit,
  );
}

export const capSnapshots = (snapshots: readonly SeatSnapshot[], limit: number): SeatSnapshot[] =>
  snapshots.slice(
    0,
    Number.isInteger(limit) && limit >= 1 ? Math.min(limit, SEAT_SNAPSHOT_LIMIT) : SEAT_SNAPSHOT_LIMIT,
  );

/** Without a name it is called after its day. */
export function createSeatSnapshot(record: SeatSnapshot['record'], name: string, now = new Date()): SeatSnapshot {
  const createdAt = now.toISOString();
  const usualName = `${snapshotDateStamp(createdAt)}${NAMELESS}`;
  return { id: `snap-${randomUuidV4()}`, name: trimmedName(name) || usualName, createdAt, record };
}

/** 260724 for 24 July 2026; empty for what is no time. */
export function snapshotDateStamp(time: string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? '' : localDateString(date).replaceAll('-', '').slice(2);
}

// What a page does to the list. Each change works on the list as it is stored then.

export const withSnapshot = (snapshots: readonly SeatSnapshot[], added: SeatSnapshot, limit: number): SeatSnapshot[] =>
  capSnapshots([added, ...snapshots.filter(({ id }) => id !== added.id)], limit);

export const withoutSnapshot = (snapshots: readonly SeatSnapshot[], id: string): SeatSnapshot[] =>
  snapshots.filter((snapshot) => snapshot.id !== id);

/** A blank name changes nothing. */
export function withSnapshotName(snapshots: readonly SeatSnapshot[], id: string, name: string): SeatSnapshot[] {
  const newName = trimmedName(name);
  return snapshots.map((snapshot) => (snapshot.id === id && newName ? { ...snapshot, name: newName } : snapshot));
}

/** What the solver compares a new plan with. It refuses an input with a damaged plan, so that one is left out. */
export const historyFromSnapshots = (snapshots: readonly SeatSnapshot[]): SeatingHistoryEntry[] =>
  snapshots
    .flatMap(({ id, createdAt, record: { plan } }) => {
      const assignments = plan.generation.assignments;
      const entry = { id, createdAt: new Date(createdAt).toISOString(), layout: plan.layout, assignments };
      return readStoredHistoryEntry(entry) ?? [];
    })
    .slice(0, MOST_HISTORY_ENTRIES);

const snapshotTime = new Intl.DateTimeFormat('zh-CN', {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** 2024/05/01 08:30; what is no time stays as it is. */
export function formatSnapshotTime(time: string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? time : snapshotTime.format(date);
}
