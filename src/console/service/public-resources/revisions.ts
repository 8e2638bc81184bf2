/*
 * Starts the next revision of a resource as a draft copied from an earlier one, then makes it the
 * working revision. `revise` checks and locks the resource through `holdFor` before it calls
 * `beginRevision`; other callers of `beginRevision` must have done the same, as it checks nothing
 * itself.
 */
import { randomUUID } from 'node:crypto';
import { asc, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { copyFile } from '#service/files.ts';
import { publicResourceFiles, publicResourceRevisions } from './tables.ts';
import { holdFor, type KnownResource, markChanged } from './take-step.ts';

type Revision = typeof publicResourceRevisions.$inferSelect;

/** The next revision begins with everything of the one before, its files as copies: each can then go its own way. */
export async function beginRevision(db: Db, filesFolder: string, before: Revision, createdBy: number | null) {
  const id = randomUUID();
  // The spread comes first so that the fields below override it: revision 3 gives a draft 4 with
  // no submitter, reviewer or reason. The template's file stays null until its copy has an id.
  await db.insert(publicResourceRevisions).values({
    ...before,
    id,
    revisionNo: before.revisionNo + 1,
    reviewState: 'DRAFT',
    changeNote: '',
    createdBy,
    submittedBy: null,
    reviewedBy: null,
    reviewReason: '',
    createdAt: new Date(),
    publishedAt: null,
    toolTemplateFileId: null,
  });
  const files = await db
    .select()
    .from(publicResourceFiles)
    .where(eq(publicResourceFiles.revisionId, before.id))
    .orderBy(asc(publicResourceFiles.createdAt));
  for (const { id: fileId, kind, alt } of files) {
    const copyId = await copyFile(db, filesFolder, fileId, 'PUBLIC_RESOURCE');
    await db.insert(publicResourceFiles).values({ id: copyId, revisionId: id, kind, alt });
    // Moves the template mapping from the old file to its copy. Without this `approve` would
    // refuse the new revision, as its mapping would match none of its own originals.
    if (fileId !== before.toolTemplateFileId) continue;
    await db
      .update(publicResourceRevisions)
      .set({ toolTemplateFileId: copyId })
      .where(eq(publicResourceRevisions.id, id));
  }
  // Only the working pointer moves; `publishedRevisionId` stays as it was.
  await markChanged(db, before.resourceId, { revisionId: id });
}

/** The published one stays with the public until the new one is approved. */
export async function revise(db: Db, filesFolder: string, resource: KnownResource, createdBy: number) {
  const { revision } = await holdFor(db, 'REVISE', resource);
  await beginRevision(db, filesFolder, revision, createdBy);
}
