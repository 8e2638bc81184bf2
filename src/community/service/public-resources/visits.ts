import { and, eq, isNull, lt, sql } from 'drizzle-orm';
import { publicResources } from '#console/service/public-resources/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import type { PublicResourceVisit } from '../../contract/public-resources.ts';
import { publicResourceVisits } from './tables.ts';

/** Sent twice, it counts once. What is not published has no visitors. */
export async function noteVisit(db: Db, visit: PublicResourceVisit) {
  const isPublished = and(eq(publicResources.id, visit.resourceId), eq(publicResources.status, 'PUBLISHED'));
  if ((await db.$count(publicResources, isPublished)) === 0) return;
  await db.insert(publicResourceVisits).values(visit).onConflictDoNothing();
}

/** Somebody who was asked to sign in for a document is back for it. Each prompt counts once. */
export async function noteReturn(
  db: Db,
  { user }: SessionContext,
  { promptEventId, fileId }: { promptEventId: string; fileId: string },
) {
  const isPrompt = and(
    eq(publicResourceVisits.id, promptEventId),
    eq(publicResourceVisits.kind, 'AUTH_PROMPT'),
    eq(publicResourceVisits.fileId, fileId),
    isNull(publicResourceVisits.returnedAt),
  );
  const [noted] = await db
    .update(publicResourceVisits)
    .set({ returnedAt: new Date(), returnedUserId: user.id })
    .where(isPrompt)
    .returning({ id: publicResourceVisits.id });
  if (!noted) fail(404, 'NOT_FOUND', '没有找到这次登录提示');
}

/** The console looks back 30 days. */
export const forgetVisits = (db: Db) =>
  db.delete(publicResourceVisits).where(lt(publicResourceVisits.at, sql`now() - interval '31 days'`));
