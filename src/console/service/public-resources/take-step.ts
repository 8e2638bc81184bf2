/*
 * Guards the steps of a resource's life. `holdFor` locks the resource, compares versions and asks
 * `stateAfter` whether the step is allowed; `takeStep` then writes the result to the revision, and
 * `markChanged` raises the version on the resource.
 */
import { eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict } from '#service/fail.ts';
import { versionConflict } from '#service/versioned-update.ts';
import { type ResourceStep, stateAfter } from '../../model/resource-states.ts';
import { noResource } from './read-resources.ts';
import { publicResourceRevisions, publicResources } from './tables.ts';

/** A resource as its writer saw it last. */
export interface KnownResource {
  id: string;
  expectedVersion: number;
}

const REFUSALS: Record<ResourceStep, string> = {
  EDIT: '这一版已提交审核或已通过，不能再修改，请刷新后查看',
  SUBMIT: '这一版已提交审核或已通过，请刷新后查看',
  APPROVE: '这一版不在待审核状态，请刷新后查看',
  REJECT: '这一版不在待审核状态，请刷新后查看',
  TAKE_OFFLINE: '资源没有在公开展示，请刷新后查看',
  REVISE: '当前版本尚未通过审核，不能新建版本',
};

/** Holds the resource until the transaction ends, and says how it stands after the step; refuses one that can't be taken. */
export async function holdFor(db: Db, step: ResourceStep, { id, expectedVersion }: KnownResource) {
  // Writers of the same resource wait here for each other, and so does the share lock of
  // `publishTopic`. The version is compared after the wait, so it is the latest one.
  const [resource] = await db.select().from(publicResources).where(eq(publicResources.id, id)).for('no key update');
  if (!resource) return noResource();
  if (resource.rowVersion !== expectedVersion) return versionConflict();
  const [revision] = await db
    .select()
    .from(publicResourceRevisions)
    .where(eq(publicResourceRevisions.id, resource.revisionId as string));
  if (!revision) return noResource();
  // The step is judged by the resource's status and the working revision's review state together;
  // no next state means refusal.
  const next = stateAfter({ status: resource.status, reviewState: revision.reviewState }, step);
  return next ? { revision, next } : conflict(REFUSALS[step]);
}

/** Takes a step that changes nothing but the revision and how it stands. */
export async function takeStep(
  db: Db,
  step: ResourceStep,
  resource: KnownResource,
  change: Partial<typeof publicResourceRevisions.$inferInsert> = {},
) {
  const { revision, next } = await holdFor(db, step, resource);
  // The new state is spread last, so `change` can't override it.
  await db
    .update(publicResourceRevisions)
    .set({ ...change, reviewState: next.reviewState })
    .where(eq(publicResourceRevisions.id, revision.id));
  // The version stands on the resource, so it must rise even when only the revision has changed.
  await markChanged(db, resource.id);
  return revision;
}

/**
 * Checks no version itself: call it after `holdFor`, under the same lock.
 */
export async function markChanged(db: Db, id: string, change: Partial<typeof publicResources.$inferInsert> = {}) {
  await db
    .update(publicResources)
    .set({ ...change, rowVersion: sql`${publicResources.rowVersion} + 1` })
    .where(eq(publicResources.id, id));
}
