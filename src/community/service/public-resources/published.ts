/*
 * Serves the public side of the resources: one whole resource by slug, one file by id, or the slug
 * that an outdated file now leads to. Files belong to a revision, and a resource points to the
 * revision in force through publishedRevisionId, so a file's standing is decided by that link. The
 * reads return undefined when nothing matches and leave it to the caller to answer with
 * notPublished.
 */
import { and, asc, eq, isNotNull } from 'drizzle-orm';
import type { DutyTemplateMapping, RevisionTexts } from '#console/contract/public-resources.ts';
import { publishedResources } from '#console/service/public-resources/public-resources.ts';
import {
  publicResourceFiles,
  publicResourceRevisions,
  publicResources,
} from '#console/service/public-resources/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { fileObjects } from '#service/tables.ts';
import type { PublishedResource } from '../../contract/public-resources.ts';

/**
 * One answer for both cases, so a reader can't tell a resource taken down from one that never was.
 */
export const notPublished = () => fail(404, 'NOT_FOUND', '这份资源已下架或不存在');

/** The resource as it is published now, with its files. */
export async function readPublished(db: Db, slug: string): Promise<PublishedResource | undefined> {
  const [found] = await publishedResources(db, eq(publicResources.slug, slug));
  if (!found) return undefined;
  // The revision's id is needed below to find its files; toolTemplate is set apart because it gets
  // a type of its own.
  const { id, revisionNo, publishedAt, toolTemplate, ...row } = found.revision;
  // Picked by name, so that other columns of the revision don't slip into the public answer. The
  // cast checks nothing at run time.
  const { title, category, schoolStage, attribution, summary, fieldSummary, usageSteps, usageLicense, changeNote } =
    row as RevisionTexts;
  // A file's row and its stored object share one id, hence the join on id. The oldest comes first.
  const files = await db
    .select({
      id: publicResourceFiles.id,
      kind: publicResourceFiles.kind,
      alt: publicResourceFiles.alt,
      name: fileObjects.name,
      mimeType: fileObjects.mime,
      size: fileObjects.size,
    })
    .from(publicResourceFiles)
    .innerJoin(fileObjects, eq(fileObjects.id, publicResourceFiles.id))
    .where(eq(publicResourceFiles.revisionId, id))
    .orderBy(asc(publicResourceFiles.createdAt));
  const texts = {
    title,
    category,
    schoolStage,
    attribution,
    summary,
    fieldSummary,
    usageSteps,
    usageLicense,
    changeNote,
  };
  const template = toolTemplate as DutyTemplateMapping | null;
  return {
    id: found.id,
    slug: found.slug,
    revision: { id, revisionNo, publishedAt, toolTemplate: template, ...texts },
    files,
  };
}

/** A file of the revision that is published now; those of earlier ones are gone with them. */
export async function findPublishedFile(db: Db, fileId: string) {
  // The join goes through publishedRevisionId: with revision 3 in force, a file of revision 2
  // finds no row.
  const [found] = await db
    .select({
      kind: publicResourceFiles.kind,
      resourceId: publicResources.id,
      slug: publicResources.slug,
      revisionId: publicResourceFiles.revisionId,
    })
    .from(publicResourceFiles)
    .innerJoin(publicResources, eq(publicResources.publishedRevisionId, publicResourceFiles.revisionId))
    .where(and(eq(publicResourceFiles.id, fileId), eq(publicResources.status, 'PUBLISHED')));
  return found;
}

/** The resource of a file that was published once, if another revision of it is now. */
export async function findNewerRevision(db: Db, fileId: string): Promise<string | undefined> {
  // This join goes through the revision's resourceId instead, so a file of revision 2 still leads
  // to the slug while 3 is in force. A file of the current revision matches as well, so ask
  // findPublishedFile first. The publishedAt condition keeps out files of revisions that were not
  // published.
  const [found] = await db
    .select({ slug: publicResources.slug })
    .from(publicResourceFiles)
    .innerJoin(publicResourceRevisions, eq(publicResourceRevisions.id, publicResourceFiles.revisionId))
    .innerJoin(publicResources, eq(publicResources.id, publicResourceRevisions.resourceId))
    .where(
      and(
        eq(publicResourceFiles.id, fileId),
        eq(publicResources.status, 'PUBLISHED'),
        isNotNull(publicResourceRevisions.publishedAt),
      ),
    );
  return found?.slug;
}
