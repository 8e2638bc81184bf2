/*
 * Pulls an outside directory, keeps the result as a run with a preview of its changes, and applies
 * that run once an administrator agrees. Manual and hourly pulls share one path: take the source,
 * read the directory, compare it under the school's lock, store the run. Applying compares the
 * stored pull with the directory as it is by then, and goes on only if the changes are still those
 * that were shown. A run that is ready ends as applied or expired, and its stored pull is dropped
 * with that.
 */
import { createHash } from 'node:crypto';
import { and, desc, eq, inArray, isNotNull, isNull, lt, lte, or, type SQL, sql } from 'drizzle-orm';
import { accounts, organizations } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { databaseErrorCode, transaction } from '#service/database/transaction.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { forEachAlone } from '#service/jobs.ts';
import { logError } from '#service/log.ts';
import type { AccountContext } from '#service/request-context.ts';
import { unseal } from '#service/sealed.ts';
import { versionConflict } from '#service/versioned-update.ts';
import type { DirectorySyncApplication, DirectorySyncRun, DirectorySyncRunStatus } from '../../contract/sign-on.ts';
import { platformFailureText } from '../../model/platform-failures.ts';
import { ssoProviders } from '../sign-on/tables.ts';
import { PlatformFailure, type PulledDirectory, type Tenant } from '../sign-on/work-chat.ts';
import { workChatOf } from '../sign-on/work-chat-of.ts';
import { applyChanges } from './apply-changes.ts';
import { changesOf, type DirectoryChanges, isAlarming, readWhole, summaryOf } from './changes.ts';
import { readKnownDirectory } from './known-directory.ts';
import { nextHour, nextPull, secretPlace } from './sources.ts';
import { directorySyncRuns, directorySyncSources } from './tables.ts';

const PREVIEW_MS = 24 * 60 * 60_000;
const NOTHING = { created: 0, updated: 0, inactivated: 0, conflicts: 0, departments: 0, members: 0 };

/**
 * What a reader of a run gets. The status counts a preview as expired from the moment its time is
 * up, even while the row still says PREVIEW_READY. The pulled people and the hash are left out.
 */
const shown = {
  id: directorySyncRuns.id,
  sourceId: directorySyncRuns.sourceId,
  trigger: directorySyncRuns.trigger,
  status: sql<DirectorySyncRunStatus>`case when ${directorySyncRuns.status} = 'PREVIEW_READY' and ${directorySyncRuns.expiresAt} <= now()
    then 'EXPIRED' else ${directorySyncRuns.status} end`,
  errorCode: directorySyncRuns.errorCode,
  errorDetail: directorySyncRuns.errorDetail,
  summary: directorySyncRuns.summary,
  confirmationRequired: directorySyncRuns.confirmationRequired,
  createdAt: directorySyncRuns.createdAt,
  expiresAt: directorySyncRuns.expiresAt,
  version: directorySyncRuns.version,
};

/**
 * Takes rows selected with the columns above; a run without an end, such as a failed one, keeps
 * null.
 */
const recordOf = (run: Pick<typeof directorySyncRuns.$inferSelect, keyof typeof shown>): DirectorySyncRun => ({
  ...run,
  createdAt: run.createdAt.toISOString(),
  expiresAt: run.expiresAt?.toISOString() ?? null,
});

export async function listRuns(db: Db, accountId: string, limit: number) {
  // A run knows its school only through its source and provider, so both are joined to keep other
  // schools' runs out. The id settles the order of runs from the same moment.
  const runs = await db
    .select(shown)
    .from(directorySyncRuns)
    .innerJoin(directorySyncSources, eq(directorySyncSources.id, directorySyncRuns.sourceId))
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(eq(ssoProviders.accountId, accountId))
    .orderBy(desc(directorySyncRuns.createdAt), desc(directorySyncRuns.id))
    .limit(limit);
  return runs.map(recordOf);
}

/** An administrator asks for a preview. */
export async function preview(db: Db, ctx: AccountContext, sourceId: string) {
  const [source] = await db
    .select({ provider: ssoProviders, status: directorySyncSources.status })
    .from(directorySyncSources)
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(and(eq(directorySyncSources.id, sourceId), eq(ssoProviders.accountId, ctx.account.id)));
  // Another school's source is answered like one that doesn't exist.
  if (!source) return notFound('同步配置');
  if (source.status !== 'ACTIVE') return conflict('同步已停用，请先在“配置”中启用');
  const run = await pull(db, sourceId, source.provider, 'MANUAL');
  if (!run) return fail(409, 'PULL_RUNNING', '正在拉取这份通讯录，请稍后刷新查看');
  const { errorCode, errorDetail } = run;
  // The failed run is already committed here, so this error doesn't take it back.
  if (errorCode) fail(409, errorCode, `${platformFailureText(errorCode, errorDetail)}。学校通讯录没有变化。`);
  return recordOf(run);
}

/** Reads the whole outside directory and keeps what would come of it. null: somebody is doing that already. */
async function pull(db: Db, sourceId: string, provider: Tenant, trigger: 'MANUAL' | 'SCHEDULED') {
  const thisSource = eq(directorySyncSources.id, sourceId);
  // Checks and takes the source in one statement, so of two callers at once only one gets a row.
  // The ten minutes let a source go again if the process dies before it can release it.
  const [taken] = await db
    .update(directorySyncSources)
    .set({ pullingUntil: sql`now() + interval '10 minutes'` })
    .where(
      and(thisSource, or(isNull(directorySyncSources.pullingUntil), lt(directorySyncSources.pullingUntil, new Date()))),
    )
    .returning({ directorySecret: directorySyncSources.directorySecret });
  if (!taken) return null;
  try {
    // The outside platform is asked before the transaction begins, so no transaction or school
    // lock is held while it answers.
    const pulled = await readDirectory(db, provider, taken.directorySecret);
    return await transaction(db, async (tx) => {
      const run = await keepRun(tx, { sourceId, provider, trigger, pulled });
      // A failed pull gets its next time as well, since the failure comes here as a value. A
      // source without a next time stays without one.
      await tx
        .update(directorySyncSources)
        .set({ nextSyncAt: await nextPull(tx, provider) })
        .where(and(thisSource, isNotNull(directorySyncSources.nextSyncAt)));
      return run;
    });
  } finally {
    // Runs after success and error alike, and outside the transaction, so a rollback can't leave
    // the source taken.
    await db.update(directorySyncSources).set({ pullingUntil: null }).where(thisSource);
  }
}

/** The directory, or what went wrong. */
async function readDirectory(
  db: Db,
  provider: Tenant,
  sealed: string | null,
): Promise<PulledDirectory | PlatformFailure> {
  try {
    const secret = sealed && (await unseal(sealed, secretPlace(provider.id)));
    const workChat = await workChatOf(db, provider);
    return readWhole(await workChat.readDirectory(provider, secret));
  } catch (error) {
    // Returned, not thrown, so that it can be stored as a failed run. Any other error is logged,
    // and the run says only PULL_FAILED.
    if (error instanceof PlatformFailure) return error;
    logError(error);
    return new PlatformFailure('PULL_FAILED');
  }
}

interface Pull {
  sourceId: string;
  provider: Tenant;
  trigger: 'MANUAL' | 'SCHEDULED';
  pulled: PulledDirectory | PlatformFailure;
}

/**
 * Must run inside a transaction: the lock taken below ends with it.
 */
async function keepRun(db: Db, { sourceId, provider, trigger, pulled }: Pull) {
  const keep = async (row: Omit<typeof directorySyncRuns.$inferInsert, 'sourceId' | 'trigger'>) => {
    const [run] = await db
      .insert(directorySyncRuns)
      .values({ sourceId, trigger, ...row })
      .returning(shown);
    return run;
  };
  // Leaves before anything expires, so a preview that was ready stays usable after a failed pull.
  if (pulled instanceof PlatformFailure)
    return keep({ status: 'FAILED', errorCode: pulled.code, errorDetail: pulled.detail, summary: NOTHING });

  // Before the directory is read: otherwise another run could be applied between the reading and
  // the storing, and the preview would be out of date from the start.
  await hold(db, provider);
  const known = await readKnownDirectory(db, provider);
  const changes = changesOf(known, pulled);
  // An older preview would bring back who has left since.
  await expire(db, eq(directorySyncRuns.sourceId, sourceId));
  await db.update(directorySyncSources).set({ lastSuccessAt: new Date() }).where(eq(directorySyncSources.id, sourceId));
  // The pull is kept whole, so that applying needn't ask the platform again and works on what the
  // administrator saw.
  return keep({
    status: 'PREVIEW_READY',
    summary: summaryOf(known, pulled, changes),
    confirmationRequired: isAlarming(known, changes),
    pulled,
    changesHash: hashOf(changes),
    expiresAt: new Date(Date.now() + PREVIEW_MS),
  });
}

/**
 * Sees order too: the same changes listed in another order give another hash.
 */
const hashOf = (changes: DirectoryChanges) => createHash('sha256').update(JSON.stringify(changes)).digest('hex');

/** Until the end of the transaction nobody else synchronises this school. */
const hold = (db: Db, { accountId }: Tenant) =>
  db.execute(sql`select pg_advisory_xact_lock(hashtext(${`directory ${accountId}`}))`);

/**
 * Touches only runs that are ready, so applied and failed ones keep their status. The version goes
 * up, so whoever still holds the old one is refused.
 */
const expire = (db: Db, which: SQL) =>
  db
    .update(directorySyncRuns)
    .set({ status: 'EXPIRED', pulled: null, version: sql`${directorySyncRuns.version} + 1` })
    .where(and(which, eq(directorySyncRuns.status, 'PREVIEW_READY')));

const hasChanged = () => fail(409, 'DIRECTORY_CHANGED', '通讯录已变化，请重新同步');

/**
 * Needs a transaction around it, both for the school's lock and so that a failure halfway leaves
 * no part of the changes behind.
 */
export async function applyRun(
  db: Db,
  ctx: AccountContext,
  { id, version, confirmDeactivation, reason }: DirectorySyncApplication & { id: string; version: number },
) {
  const thisRun = eq(directorySyncRuns.id, id);
  // This first look only checks that the run belongs to the school and finds the provider to lock
  // by.
  const [found] = await db
    .select({ run: directorySyncRuns, provider: ssoProviders })
    .from(directorySyncRuns)
    .innerJoin(directorySyncSources, eq(directorySyncSources.id, directorySyncRuns.sourceId))
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(and(thisRun, eq(ssoProviders.accountId, ctx.account.id)));
  if (!found) return notFound('同步记录');
  const { provider } = found;
  await hold(db, provider);
  // Read again now that the lock is held: while we waited, another request may have applied or
  // expired this run.
  const [run] = await db.select().from(directorySyncRuns).where(thisRun);
  const { pulled, expiresAt } = run ?? {};
  if (run?.status !== 'PREVIEW_READY' || !pulled || !expiresAt || expiresAt <= new Date())
    return conflict('这份预览已应用或已过期，请重新同步');
  if (run.version !== version) versionConflict();
  if (run.confirmationRequired && !confirmDeactivation)
    fail(409, 'CONFIRMATION_REQUIRED', '请先确认本次大量停用变更。');

  // Worked out anew from the directory of this moment. If somebody has entered T3 by hand since
  // the preview, the person who was to get T3 turns into a conflict, the hash differs and nothing
  // is written.
  const changes = changesOf(await readKnownDirectory(db, provider), pulled);
  if (hashOf(changes) !== run.changesHash) hasChanged();
  // The lock holds off other synchronisations, not edits by hand, so a number can still be taken
  // between the comparison and the writing.
  await applyChanges(db, provider, pulled, changes).catch((error) => {
    // Somebody has just given the same staff number by hand.
    if (databaseErrorCode(error) === '23505') hasChanged();
    throw error;
  });
  // With this status and without its pull the run can't be applied a second time.
  await db
    .update(directorySyncRuns)
    .set({ status: 'APPLIED', pulled: null, version: version + 1 })
    .where(thisRun);
  await audit(db, ctx, { action: 'DIRECTORY_SYNC_APPLIED', target: id, reason, details: { ...run.summary } });
  const [applied] = await db.select(shown).from(directorySyncRuns).where(thisRun);
  return applied;
}

/** The hourly pulls. Each is a preview that waits for an administrator. */
export async function syncDirectories(db: Db) {
  // Writes down what readers were already shown as expired, and drops the pulled people with it.
  await expire(db, lte(directorySyncRuns.expiresAt, new Date()));
  // Not awaited: it becomes a subquery of the update below.
  const ofOpenSchools = db
    .select({ id: ssoProviders.id })
    .from(ssoProviders)
    .innerJoin(accounts, eq(accounts.id, ssoProviders.accountId))
    .innerJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(eq(organizations.status, 'ACTIVE'));
  // Moves the next time on before any pull begins, in the statement that finds the due sources, so
  // a second call doesn't pick them up again. A source without a next time is never due.
  const due = await db
    .update(directorySyncSources)
    .set({ nextSyncAt: nextHour() })
    .where(
      and(
        eq(directorySyncSources.status, 'ACTIVE'),
        eq(directorySyncSources.schedule, 'HOURLY'),
        lte(directorySyncSources.nextSyncAt, new Date()),
        inArray(directorySyncSources.providerId, ofOpenSchools),
      ),
    )
    .returning({ id: directorySyncSources.id, providerId: directorySyncSources.providerId });
  await forEachAlone(due, async ({ id, providerId }) => {
    const [provider] = await db.select().from(ssoProviders).where(eq(ssoProviders.id, providerId));
    // If a pull of this source is already running, the result is null and this turn is left out;
    // the next time is set already.
    if (provider) await pull(db, id, provider, 'SCHEDULED');
  });
}
