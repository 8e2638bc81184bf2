import { and, desc, eq, or, type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { copyFile } from '#service/files.ts';
import { contentTopics, publicResourceFiles, publicResourceRevisions, publicResources } from './tables.ts';

type Texts = Pick<typeof publicResourceRevisions.$inferInsert, 'title' | 'attribution' | 'sourceNote' | 'usageLicense'>;

/** A new document for everybody, as a draft: nobody outside sees it. */
export async function beginResource(db: Db, texts: Omit<typeof publicResourceRevisions.$inferInsert, 'resourceId'>) {
  const resourceId = await insertRow(db, publicResources, {});
  const revisionId = await insertRow(db, publicResourceRevisions, { ...texts, resourceId });
  await db.update(publicResources).set({ revisionId }).where(eq(publicResources.id, resourceId));
  return { resourceId, revisionId };
}

/** A draft with a copy of a document of its own: what becomes of the document later does not touch it. */
export async function makeCandidate(db: Db, filesFolder: string, texts: Texts, fileId: string) {
  const { resourceId, revisionId } = await beginResource(db, texts);
  const id = await copyFile(db, filesFolder, fileId, 'PUBLIC_RESOURCE');
  await db.insert(publicResourceFiles).values({ id, revisionId, kind: 'ORIGINAL' });
  return resourceId;
}

/** From this moment on nobody outside sees it, in no topic either. */
export async function takeOffline(db: Db, id: string, offlineReason = '') {
  await db
    .update(publicResources)
    .set({ status: 'OFFLINE', offlineReason, rowVersion: sql`${publicResources.rowVersion} + 1` })
    .where(eq(publicResources.id, id));
  const { draftResourceIds, publishedResourceIds, rowVersion } = contentTopics;
  await db
    .update(contentTopics)
    .set({
      draftResourceIds: sql`array_remove(${draftResourceIds}, ${id}::uuid)`,
      publishedResourceIds: sql`array_remove(${publishedResourceIds}, ${id}::uuid)`,
      rowVersion: sql`${rowVersion} + 1`,
    })
    .where(or(sql`${id}::uuid = any (${draftResourceIds})`, sql`${id}::uuid = any (${publishedResourceIds})`));
}

/** What the public sees now, each with its published revision, the newest first. */
export const publishedResources = (db: Db, isMeant?: SQL) =>
  db
    .select({ id: publicResources.id, slug: publicResources.slug, revision: publicResourceRevisions })
    .from(publicResources)
    .innerJoin(publicResourceRevisions, eq(publicResourceRevisions.id, publicResources.publishedRevisionId))
    .where(and(eq(publicResources.status, 'PUBLISHED'), isMeant))
    .orderBy(desc(publicResourceRevisions.publishedAt), publicResources.id);
