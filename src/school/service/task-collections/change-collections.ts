/*
 * Makes task collections and changes them: moves between states, new participants, new entries. A
 * change to an existing one starts with `demandStep`, which locks the row and settles whether the
 * user may do it and whether the state allows it. Then come the version, the state, the write, and
 * `change`, which raises the version. The `db` handed in has to be a transaction, or the lock is
 * gone before the write and two callers can pass the same version check.
 */
import { eq, sql } from 'drizzle-orm';
import type * as z from 'zod/mini';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { versionConflict } from '#service/versioned-update.ts';
import type { collectionTransition, NewTaskCollection } from '../../contract/task-collections.ts';
import { holdSeenStudent } from '../hold-seen-student.ts';
import { taskCollectionEntries, taskCollectionParticipants, taskCollections } from '../tables.ts';
import { type CollectionAction, isOpenIn, isOpenTo, stepBetween } from './collection-steps.ts';
import { openCollection } from './read-collections.ts';

/** Waits as a draft until it is handed in. */
export async function createCollection(db: Db, ctx: AccountContext, collection: NewTaskCollection): Promise<string> {
  const id = await insertRow(db, taskCollections, { ...collection, accountId: ctx.account.id, createdBy: ctx.user.id });
  await audit(db, ctx, { action: 'TASK_COLLECTION_CREATED', target: id });
  return id;
}

/** For who may do this in its present state; `stepOf` names what is to be done. */
async function demandStep(
  db: Db,
  ctx: AccountContext,
  id: string,
  stepOf: CollectionAction | ((status: typeof taskCollections.$inferSelect.status) => CollectionAction | undefined),
) {
  const { collection, standings } = await openCollection(db, ctx, id);
  // No step leads from ACTIVE straight to CLOSED, so nobody is refused for lack of rights and
  // `isOpen` is false. From DRAFT to ACTIVE the step is APPROVE: a maker who is no administrator
  // gets a 403, while an administrator passes and is stopped by `isOpen`.
  const step = typeof stepOf === 'string' ? stepOf : stepOf(collection.status);
  if (step && !isOpenTo(step, standings)) fail(403, 'FORBIDDEN', '这项操作需要项目创建人或学校管理员授权');
  return { collection, isOpen: step !== undefined && isOpenIn(step, collection.status) };
}

const refuseState = () => conflict('项目当前状态不能进行这项操作，请刷新后重试');

/**
 * Raises the version and the time even with an empty patch, since a participant or an entry
 * changes the whole as well. The row is already locked, so the version isn't compared again here.
 */
const change = (db: Db, id: string, patch: Partial<typeof taskCollections.$inferInsert> = {}) =>
  db
    .update(taskCollections)
    .set({ ...patch, updatedAt: new Date(), version: sql`${taskCollections.version} + 1` })
    .where(eq(taskCollections.id, id));

export async function moveCollection(
  db: Db,
  ctx: AccountContext,
  id: string,
  { expectedVersion, targetStatus, targetPhase, reason }: z.output<typeof collectionTransition>,
) {
  const { collection, isOpen } = await demandStep(db, ctx, id, (status) => stepBetween(status, targetStatus));
  if (collection.version !== expectedVersion) versionConflict();
  if (!isOpen) refuseState();
  await change(db, id, { status: targetStatus, phase: targetPhase });
  const details = { from: collection.status, to: targetStatus };
  await audit(db, ctx, { action: 'TASK_COLLECTION_MOVED', target: id, reason, details });
}

export async function addParticipant(
  db: Db,
  ctx: AccountContext,
  id: string,
  { expectedVersion, studentId, role }: { expectedVersion: number; studentId: string; role: string },
) {
  const { collection, isOpen } = await demandStep(db, ctx, id, 'MANAGE_PARTICIPANTS');
  if (collection.version !== expectedVersion) versionConflict();
  if (!isOpen) refuseState();
  await holdSeenStudent(db, ctx, { accountId: collection.accountId, studentId });
  // On a conflict the insert returns no row instead of failing, and the empty result becomes the
  // 409 below.
  const [added] = await db
    .insert(taskCollectionParticipants)
    .values({ collectionId: id, studentId, role })
    .onConflictDoNothing()
    .returning({ id: taskCollectionParticipants.id });
  if (!added) fail(409, 'DUPLICATE', '学生已经参与这个项目');
  await change(db, id);
  await audit(db, ctx, { action: 'TASK_PARTICIPANT_ADDED', target: id, details: { studentId } });
}

type NewEntry = Pick<typeof taskCollectionEntries.$inferInsert, 'type' | 'kind' | 'text' | 'status'> & {
  phase?: string;
};

/** An entry takes nothing from another: it is kept too when somebody else has added one meanwhile. */
export async function appendEntry(
  db: Db,
  ctx: AccountContext,
  id: string,
  expectedVersion: number,
  { phase, ...entry }: NewEntry,
) {
  const { collection, isOpen } = await demandStep(db, ctx, id, `APPEND_${entry.type}`);
  // A lower version passes: 2 against a present 3 is an entry written beside another change. Only
  // a number the collection has not reached yet is refused.
  if (expectedVersion > collection.version) versionConflict();
  if (!isOpen) refuseState();
  // An entry that comes without a phase gets the one the collection is in.
  await db
    .insert(taskCollectionEntries)
    .values({ ...entry, phase: phase ?? collection.phase, collectionId: id, createdBy: ctx.user.id });
  await change(db, id);
}
