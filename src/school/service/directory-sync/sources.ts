/*
 * Keeps, for each sign-on provider, the settings by which its outside directory is pulled, and
 * works out when the next pull is due. Saving checks the provider, has nextPull name a time if
 * pulls are scheduled, seals a newly given secret, writes the single row of that provider and then
 * records the change in the audit. The time depends on the runs already recorded, so a platform
 * whose calls are spent is left alone until the following month.
 */
import { and, asc, desc, eq, isNull, or, sql } from 'drizzle-orm';
import { addCalendarMonths, calendarMonthRange, monthOfDate, shanghaiDateOf } from '#core/time/school-dates.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { seal } from '#service/sealed.ts';
import type { DirectorySyncConfig, DirectorySyncSource } from '../../contract/sign-on.ts';
import { demandProvider } from '../sign-on/providers.ts';
import { ssoProviders } from '../sign-on/tables.ts';
import type { Tenant } from '../sign-on/work-chat.ts';
import { directorySyncRuns, directorySyncSources } from './tables.ts';

export const secretPlace = (providerId: string) => `directory_sync_sources ${providerId}`;

export const nextHour = () => new Date(Date.now() + 60 * 60_000);

/** Not at midnight: the platform may take its time to count anew. */
const firstMorningAfter = (instant: Date) => {
  // Months are counted in Shanghai time. A run at 17:00 UTC on 31 January falls on 1 February
  // there, so the next pull is 1 March at 06:00 in Shanghai.
  const next = addCalendarMonths(monthOfDate(shanghaiDateOf(instant)), 1);
  return new Date(`${calendarMonthRange(next).from}T06:00:00+08:00`);
};

/** When the next pull comes by itself: in an hour, or next month once the platform's calls of this one are spent. */
export async function nextPull(db: Db, { accountId, issuerUrl }: Tenant): Promise<Date> {
  const { errorCode, createdAt } = directorySyncRuns;
  // Runs that failed for other reasons are passed over, as they tell nothing about the quota: a
  // spent quota followed by some other failure still counts as spent. Runs are matched by account
  // and issuer rather than by source, so providers that share both share the answer.
  const [last] = await db
    .select({ errorCode, createdAt })
    .from(directorySyncRuns)
    .innerJoin(directorySyncSources, eq(directorySyncSources.id, directorySyncRuns.sourceId))
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(
      and(
        eq(ssoProviders.accountId, accountId),
        eq(ssoProviders.issuerUrl, issuerUrl),
        or(isNull(errorCode), eq(errorCode, 'QUOTA_SPENT')),
      ),
    )
    .orderBy(desc(createdAt))
    .limit(1);
  // Zero lets the hour win below. It also wins once that morning has passed, so the result is
  // never in the past.
  const spentUntil = last?.errorCode ? firstMorningAfter(last.createdAt).getTime() : 0;
  return new Date(Math.max(spentUntil, nextHour().getTime()));
}

/**
 * Serves both the select and the returning clause, so a saved row and a listed one have the same
 * columns. The secret is reduced to yes or no inside the database and does not reach the caller.
 */
const shown = {
  id: directorySyncSources.id,
  providerId: directorySyncSources.providerId,
  schedule: directorySyncSources.schedule,
  status: directorySyncSources.status,
  hasDirectorySecret: sql<boolean>`${directorySyncSources.directorySecret} is not null`,
  lastSuccessAt: directorySyncSources.lastSuccessAt,
  nextSyncAt: directorySyncSources.nextSyncAt,
};

export async function listSources(db: Db, accountId: string): Promise<DirectorySyncSource[]> {
  const rows = await db
    .select(shown)
    .from(directorySyncSources)
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(eq(ssoProviders.accountId, accountId))
    .orderBy(asc(ssoProviders.createdAt), asc(ssoProviders.id));
  return rows.map((row) => ({
    ...row,
    lastSuccessAt: row.lastSuccessAt?.toISOString() ?? null,
    nextSyncAt: row.nextSyncAt?.toISOString() ?? null,
  }));
}

export async function saveSource(
  db: Db,
  ctx: AccountContext,
  { providerId, schedule, status, directorySecret, reason }: DirectorySyncConfig & { providerId: string },
) {
  const provider = await demandProvider(db, ctx.account.id, providerId);
  if (provider.providerKind === 'OIDC')
    fail(400, 'NO_DIRECTORY', '标准 OIDC 不提供通讯录，请选择企业微信、钉钉或飞书认证源');
  const isScheduled = schedule === 'HOURLY' && status === 'ACTIVE';
  // A null directorySecret leaves the key out altogether, so an update keeps the secret already
  // stored; setting the column to null would wipe it. nextSyncAt, in contrast, is written each
  // time, and null takes a manual or disabled source off the schedule.
  const config = {
    schedule,
    status,
    nextSyncAt: isScheduled ? await nextPull(db, provider) : null,
    ...(directorySecret !== null && { directorySecret: await seal(directorySecret, secretPlace(providerId)) }),
  };
  // The conflict target needs providerId to be unique. An update leaves lastSuccessAt and
  // pullingUntil as they were and raises the version.
  const [saved] = await db
    .insert(directorySyncSources)
    .values({ providerId, ...config })
    .onConflictDoUpdate({
      target: directorySyncSources.providerId,
      set: { ...config, version: sql`${directorySyncSources.version} + 1` },
    })
    .returning(shown);
  await audit(db, ctx, {
    action: 'DIRECTORY_SYNC_CONFIGURED',
    target: providerId,
    reason,
    details: { schedule, status },
  });
  return saved;
}
