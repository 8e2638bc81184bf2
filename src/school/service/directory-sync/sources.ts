import { asc, eq, sql } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { seal } from '#service/sealed.ts';
import type { DirectorySyncConfig } from '../../contract/sign-on.ts';
import { demandProvider } from '../sign-on/providers.ts';
import { ssoProviders } from '../sign-on/tables.ts';
import { directorySyncSources } from './tables.ts';

export const secretPlace = (providerId: string) => `directory_sync_sources ${providerId}`;

export const nextHour = () => new Date(Date.now() + 60 * 60_000);

const shown = {
  id: directorySyncSources.id,
  providerId: directorySyncSources.providerId,
  schedule: directorySyncSources.schedule,
  status: directorySyncSources.status,
  hasDirectorySecret: sql<boolean>`${directorySyncSources.directorySecret} is not null`,
  lastSuccessAt: directorySyncSources.lastSuccessAt,
  nextSyncAt: directorySyncSources.nextSyncAt,
};

export const listSources = (db: Db, accountId: string) =>
  db
    .select(shown)
    .from(directorySyncSources)
    .innerJoin(ssoProviders, eq(ssoProviders.id, directorySyncSources.providerId))
    .where(eq(ssoProviders.accountId, accountId))
    .orderBy(asc(ssoProviders.createdAt), asc(ssoProviders.id));

export async function saveSource(
  db: Db,
  ctx: AccountContext,
  { providerId, schedule, status, directorySecret, reason }: DirectorySyncConfig & { providerId: string },
) {
  const provider = await demandProvider(db, ctx.account.id, providerId);
  if (provider.providerKind === 'OIDC')
    fail(400, 'NO_DIRECTORY', '标准 OIDC 不提供通讯录，请选择企业微信、钉钉或飞书认证源');
  const isScheduled = schedule === 'HOURLY' && status === 'ACTIVE';
  const config = {
    schedule,
    status,
    nextSyncAt: isScheduled ? nextHour() : null,
    ...(directorySecret !== null && { directorySecret: await seal(directorySecret, secretPlace(providerId)) }),
  };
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
