/*
 * Keeps named copies of a duty roster's layout and assignments for a class, and puts one back when
 * asked. Renaming, deleting and applying all start with editableSnapshot, which finds the row and
 * demands the right for its class. Applying doesn't write the roster here but hands the change to
 * changeDutyRoster, so it is held to the same version check as a save by hand.
 */
import { desc, eq } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import type {
  DutyAssignment,
  DutyLayout,
  DutyRosterSnapshot,
  NewDutyRosterSnapshot,
} from '../../contract/duty-roster.ts';
import { dutyRosters, dutySnapshots } from '../tables.ts';
import { changeDutyRoster } from './rosters.ts';

/** The newest first. */
export async function listDutySnapshots(db: Db, classId: string): Promise<DutyRosterSnapshot[]> {
  // The id settles the order of snapshots made at the same moment, so the list doesn't shift
  // between reads.
  const rows = await db
    .select()
    .from(dutySnapshots)
    .where(eq(dutySnapshots.classId, classId))
    .orderBy(desc(dutySnapshots.createdAt), desc(dutySnapshots.id));
  return rows.map(({ id, name, layout, assignments, createdAt }) => ({
    id,
    name,
    layout: layout as DutyLayout,
    assignments: assignments as DutyAssignment[],
    createdAt: shanghaiTimeOf(createdAt),
  }));
}

/**
 * Demands no right itself: the route has checked it for the classId in the body, which is stored
 * as part of the draft.
 */
export async function createDutySnapshot(db: Db, { user }: AccountContext, draft: NewDutyRosterSnapshot) {
  return { id: await insertRow(db, dutySnapshots, { ...draft, createdBy: user.id }) };
}

export async function renameDutySnapshot(db: Db, ctx: AccountContext, snapshotId: string, name: string) {
  // Called for its refusals alone; without it any account could rename a snapshot by its id.
  await editableSnapshot(db, ctx, snapshotId);
  await db.update(dutySnapshots).set({ name }).where(eq(dutySnapshots.id, snapshotId));
}

export async function deleteDutySnapshot(db: Db, ctx: AccountContext, snapshotId: string) {
  await editableSnapshot(db, ctx, snapshotId);
  await db.delete(dutySnapshots).where(eq(dutySnapshots.id, snapshotId));
}

/** Layout and assignments of the roster become those of the snapshot; its title stays. */
export async function applyDutySnapshot(db: Db, ctx: AccountContext, snapshotId: string, expectedVersion: number) {
  const { classId, layout, assignments } = await editableSnapshot(db, ctx, snapshotId);
  // The roster is found through the snapshot's class, so a snapshot can't be applied to another
  // class.
  const [roster] = await db.select({ id: dutyRosters.id }).from(dutyRosters).where(eq(dutyRosters.classId, classId));
  if (!roster) return conflict('当前班级还没有值日表，请先创建');
  // The name is left out on purpose of keeping the current title. If the roster was saved since
  // expectedVersion, the change is refused and the snapshot stays as it was.
  return changeDutyRoster(db, ctx, roster.id, expectedVersion, {
    layout: layout as DutyLayout,
    assignments: assignments as DutyAssignment[],
  });
}

/**
 * Looks the row up first, because the class for which the right is demanded is known only from it.
 * An unknown id therefore ends in 404 before rights are considered.
 */
async function editableSnapshot(db: Db, ctx: AccountContext, snapshotId: string) {
  const [snapshot] = await db.select().from(dutySnapshots).where(eq(dutySnapshots.id, snapshotId));
  if (!snapshot) return fail(404, 'NOT_FOUND', '没有找到这份快照，可能已被删除');
  await demand(db, ctx, 'CLASS_WORK_MANAGE', snapshot);
  return snapshot;
}
