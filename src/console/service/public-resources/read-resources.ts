/*
 * Reads resources as those who edit and review them see them: each with the revision that is
 * worked on and the files of that revision. Lists and single reads share `readWorkedOn`, which
 * fetches a page of resources first and then their files in one further query. A content file is
 * sent only after it was found among the files of some revision.
 */
import { and, asc, desc, eq, inArray, isNotNull, type SQL } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { sendFile } from '#service/send-file.ts';
import { fileObjects } from '#service/tables.ts';
import type { PublicResource, ReviewState } from '../../contract/public-resources.ts';
import { publicResourceFiles, publicResourceRevisions, publicResources } from './tables.ts';

/**
 * Its result stands where a PublicResource is expected, which works because `fail` throws and
 * never returns.
 */
export const noResource = () => fail(404, 'NOT_FOUND', '资源不存在，请刷新后查看');

/** The revision that is worked on, whatever the public sees. */
const isWorkedOn = eq(publicResourceRevisions.id, publicResources.revisionId);

/**
 * The inner join leaves out a resource that has no revision yet. The default limit of 1 suits
 * reading by id; a list passes its own page.
 */
async function readWorkedOn(db: Db, isMeant?: SQL, { limit = 1, offset = 0 } = {}): Promise<PublicResource[]> {
  const rows = await db
    .select({ resource: publicResources, revision: publicResourceRevisions })
    .from(publicResources)
    .innerJoin(publicResourceRevisions, isWorkedOn)
    .where(isMeant)
    .orderBy(desc(publicResources.createdAt), asc(publicResources.id))
    .limit(limit)
    .offset(offset);
  // Files are fetched apart, since joined above they would repeat a resource for each file and the
  // limit would count those repeated rows.
  const files = await filesOf(
    db,
    rows.map(({ revision }) => revision.id),
  );
  // Each resource picks its files by the revision id, which is then dropped, as it served only for
  // this matching.
  return rows.map(({ resource, revision }) => ({
    id: resource.id,
    slug: resource.slug,
    status: resource.status,
    offlineReason: resource.offlineReason,
    rowVersion: resource.rowVersion,
    revision: {
      id: revision.id,
      revisionNo: revision.revisionNo,
      reviewState: revision.reviewState,
      reviewReason: revision.reviewReason,
      title: revision.title,
      category: revision.category,
      schoolStage: revision.schoolStage,
      attribution: revision.attribution,
      summary: revision.summary,
      fieldSummary: revision.fieldSummary,
      usageSteps: revision.usageSteps,
      sourceNote: revision.sourceNote,
      usageLicense: revision.usageLicense,
      changeNote: revision.changeNote,
      toolTemplate: revision.toolTemplate,
      toolTemplateFileId: revision.toolTemplateFileId,
    } as PublicResource['revision'],
    files: files.filter(({ revisionId }) => revisionId === revision.id).map(({ revisionId: _, ...file }) => file),
  }));
}

/** What stands here was checked when it arrived. */
async function filesOf(db: Db, revisionIds: string[]) {
  // A row here and its file object share one id, so name and type come from a join on that id.
  const files = await db
    .select({
      revisionId: publicResourceFiles.revisionId,
      id: publicResourceFiles.id,
      kind: publicResourceFiles.kind,
      name: fileObjects.name,
      mimeType: fileObjects.mime,
    })
    .from(publicResourceFiles)
    .innerJoin(fileObjects, eq(fileObjects.id, publicResourceFiles.id))
    .where(inArray(publicResourceFiles.revisionId, revisionIds))
    .orderBy(asc(publicResourceFiles.createdAt));
  return files.map((file) => ({ ...file, status: 'READY' }));
}

/** The newest first; without a review state all. */
export async function listResources(
  db: Db,
  { reviewState, ...page }: { limit: number; offset: number; reviewState?: ReviewState },
) {
  // Without a state this is undefined, a condition that both `and` and `where` leave out.
  const isMeant = reviewState && eq(publicResourceRevisions.reviewState, reviewState);
  // Older revisions of a resource must not be counted, so the total goes only over those that a
  // resource points to as worked on. It takes the same state as the items but not the page: with
  // 60 matches and a limit of 25 it is still 60.
  const workedOn = db
    .select({ id: publicResources.revisionId })
    .from(publicResources)
    .where(isNotNull(publicResources.revisionId));
  const total = await db.$count(publicResourceRevisions, and(inArray(publicResourceRevisions.id, workedOn), isMeant));
  return { items: await readWorkedOn(db, isMeant, page), total };
}

export async function readResource(db: Db, id: string): Promise<PublicResource> {
  const [resource] = await readWorkedOn(db, eq(publicResources.id, id));
  return resource ?? noResource();
}

/** For who works on it or reviews it: also what is not public. */
export async function sendContentFile(db: Db, reply: Parameters<typeof sendFile>[1], fileId: string) {
  // A stored file that belongs to no revision gets the 404 even if its id exists, so this route
  // cannot hand out files kept for other purposes.
  if ((await db.$count(publicResourceFiles, eq(publicResourceFiles.id, fileId))) === 0) {
    return fail(404, 'NOT_FOUND', '文件不存在，可能已被替换，请刷新后重试');
  }
  return sendFile(db, reply, fileId, { opensPdf: true });
}
