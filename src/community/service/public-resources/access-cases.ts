/*
 * Says who may call the endpoints for public resources that need a session, and creates the rows
 * that such calls refer to. The placeholders in paths and bodies, such as `:promptEventId`, bear
 * the names of the ids that `publicResourceIds` returns.
 */
import { randomUUID } from 'node:crypto';
import { publishRevision } from '#console/service/public-resources/sample.ts';
import type { AccessCases } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { PUBLIC_RESOURCES } from './endpoints.ts';
import { publicResourceVisits } from './tables.ts';

export const publicResourceAccess: AccessCases = {
  [`GET ${PUBLIC_RESOURCES}/mine`]: { for: 'ANYONE' },
  [`GET ${PUBLIC_RESOURCES}/recommended`]: { for: 'ANYONE' },
  [`POST ${PUBLIC_RESOURCES}/:publicResourceId/seen-version`]: { for: 'ANYONE' },
  [`POST ${PUBLIC_RESOURCES}/:publicResourceId/marks`]: { for: 'ANYONE', body: { bookmarked: true } },
  [`POST ${PUBLIC_RESOURCES}/auth-return`]: {
    for: 'ANYONE',
    body: { promptEventId: ':promptEventId', fileId: ':publicFileId' },
  },
};

export async function publicResourceIds(db: Db) {
  const { id: publicResourceId } = await publishRevision(db, { title: '值日表' });
  const [promptEventId, publicFileId] = [randomUUID(), randomUUID()];
  const prompt = { id: promptEventId, visitorId: randomUUID(), kind: 'AUTH_PROMPT' } as const;
  // A return is accepted only for a prompt that was noted with the same file, so the visit is
  // stored with both ids before they are handed out.
  await db.insert(publicResourceVisits).values({ ...prompt, resourceId: publicResourceId, fileId: publicFileId });
  return { publicResourceId, promptEventId, publicFileId };
}
