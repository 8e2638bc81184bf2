import { and, asc, desc, eq, gte, isNull, or, type SQL, sql } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fileObjects } from '#service/tables.ts';
import {
  type CircleResource,
  type CircleResourceCategory,
  type CircleResourceFile,
  type CircleResourceModerationQueue,
  type CircleResourcePage,
  type CircleResourceReuseMetrics,
  type CircleResourceSpace,
  resourceLimits,
} from '../../contract/circle-resources.ts';
import { nameOf } from '../circles/standing.ts';
import { circleResourceFiles, circleResourceReports, circleResources, circleResourceTransfers } from '../tables.ts';

export async function spaceOf(db: Db, circleId: string): Promise<CircleResourceSpace> {
  const [used] = await db
    .select({ bytes: sql`coalesce(sum(${circleResourceFiles.size}), 0)`.mapWith(Number) })
    .from(circleResourceFiles)
    .where(eq(circleResourceFiles.circleId, circleId));
  const usedBytes = used?.bytes ?? 0;
  const quotaBytes = resourceLimits.circleBytes;
  return { usedBytes, quotaBytes, remainingBytes: Math.max(0, quotaBytes - usedBytes) };
}

const fileRecord = {
  id: fileObjects.id,
  name: fileObjects.name,
  size: fileObjects.size,
  mimeType: fileObjects.mime,
  status: sql<string>`'READY'`,
};

/** What was taken down has none any more. */
const filesOfResource = sql<CircleResourceFile[]>`case when ${circleResources.status} = 'REMOVED' then '[]' else (
  select coalesce(json_agg(json_build_object(
    'id', object.id, 'name', object.name, 'size', object.size, 'mimeType', object.mime, 'status', 'READY'
  ) order by file.created_at, file.id), '[]')
  from circle_resource_files file join file_objects object on object.id = file.id
  where file.resource_id = ${circleResources.id}) end`;

export async function findFile(db: Db, resourceId: string, fileId: string): Promise<CircleResourceFile | undefined> {
  const isMeant = and(eq(circleResourceFiles.id, fileId), eq(circleResourceFiles.resourceId, resourceId));
  const [file] = await db
    .select(fileRecord)
    .from(circleResourceFiles)
    .innerJoin(fileObjects, eq(fileObjects.id, circleResourceFiles.id))
    .where(isMeant);
  return file;
}

interface Part {
  order: SQL[];
  limit?: number;
  offset?: number;
}

async function resourcesWhere(
  db: Db,
  isMeant: SQL | undefined,
  { order, limit = 1000, offset = 0 }: Part,
): Promise<CircleResource[]> {
  const rows = await db
    .select({
      resource: circleResources,
      author: { publicId: users.publicId, displayName: users.displayName, status: users.status },
      files: filesOfResource,
    })
    .from(circleResources)
    .innerJoin(users, eq(users.id, circleResources.authorUserId))
    .where(isMeant)
    .orderBy(...order, asc(circleResources.id))
    .limit(limit)
    .offset(offset);
  return rows.map(({ resource, author, files }) => {
    const { id, title, description, category, status, moderationReason, createdAt, submittedAt, publishedAt } =
      resource;
    return {
      id,
      title,
      description,
      category,
      status,
      author: { userId: author.publicId, displayName: nameOf(author) },
      files,
      moderationReason,
      createdAt: createdAt.toISOString(),
      submittedAt: submittedAt?.toISOString() ?? null,
      publishedAt: publishedAt?.toISOString() ?? null,
    };
  });
}

export async function findResource(db: Db, id: string) {
  const [resource] = await resourcesWhere(db, eq(circleResources.id, id), { order: [] });
  return resource;
}

export async function listPublished(
  db: Db,
  circleId: string,
  { keyword, category, offset }: { keyword?: string; category?: CircleResourceCategory; offset: number },
): Promise<CircleResourcePage> {
  // Chinese has no capitals, and turning thousands of texts into small letters takes long.
  const hasCapitals = keyword?.toLowerCase() !== keyword?.toUpperCase();
  const holds = (text: typeof circleResources.title | typeof circleResources.description) =>
    hasCapitals ? sql`position(lower(${keyword}) in lower(${text})) > 0` : sql`position(${keyword} in ${text}) > 0`;
  const isMeant = and(
    eq(circleResources.circleId, circleId),
    eq(circleResources.status, 'PUBLISHED'),
    category && eq(circleResources.category, category),
    keyword ? or(holds(circleResources.title), holds(circleResources.description)) : undefined,
  );
  return {
    items: await resourcesWhere(db, isMeant, {
      order: [desc(circleResources.publishedAt)],
      limit: resourceLimits.page,
      offset,
    }),
    quota: await spaceOf(db, circleId),
  };
}

export async function listOwn(db: Db, circleId: string, userId: number): Promise<CircleResourcePage> {
  const isOwn = and(eq(circleResources.circleId, circleId), eq(circleResources.authorUserId, userId));
  return {
    items: await resourcesWhere(db, isOwn, { order: [desc(circleResources.createdAt)] }),
    quota: await spaceOf(db, circleId),
  };
}

export async function readModeration(db: Db, circleId: string): Promise<CircleResourceModerationQueue> {
  const isWaiting = and(eq(circleResources.circleId, circleId), eq(circleResources.status, 'PENDING_REVIEW'));
  const reports = await db
    .select({
      id: circleResourceReports.id,
      resourceId: circleResourceReports.resourceId,
      resourceTitle: circleResources.title,
      reason: circleResourceReports.reason,
      description: circleResourceReports.description,
    })
    .from(circleResourceReports)
    .innerJoin(circleResources, eq(circleResources.id, circleResourceReports.resourceId))
    .where(and(eq(circleResources.circleId, circleId), isNull(circleResourceReports.resolvedAt)))
    .orderBy(asc(circleResourceReports.createdAt), asc(circleResourceReports.id));
  return { items: await resourcesWhere(db, isWaiting, { order: [asc(circleResources.submittedAt)] }), reports };
}

/** How far what somebody has published reached others. */
export async function readReuse(db: Db, circleId: string, days: number) {
  const { outcome, recipientUserId, resourceId, at } = circleResourceTransfers;
  const ended = (which: string) => sql`filter (where ${outcome} = ${which})`;
  const counted = (what: SQL, which = 'COMPLETED') => sql`count(${what}) ${ended(which)}`.mapWith(Number);
  const inCircle = eq(circleResources.circleId, circleId);
  const [figures] = await db
    .select({
      contributionsReused: counted(sql`distinct ${resourceId}`),
      otherMemberRecipients: counted(sql`distinct ${recipientUserId}`),
      contributorsReused: counted(sql`distinct ${circleResources.authorUserId}`),
      otherMemberCompleted: counted(sql`*`),
      transferInterrupted: counted(sql`*`, 'INTERRUPTED'),
      transferFailed: counted(sql`*`, 'FAILED'),
    })
    .from(circleResourceTransfers)
    .innerJoin(circleResources, eq(circleResources.id, resourceId))
    .where(and(inCircle, gte(at, new Date(Date.now() - days * 86_400_000))));
  const [first] = await db
    .select({ at })
    .from(circleResourceTransfers)
    .innerJoin(circleResources, eq(circleResources.id, resourceId))
    .where(inCircle)
    .orderBy(asc(at))
    .limit(1);
  const collectionStartedAt = first?.at.toISOString() ?? null;
  return figures && ({ ...figures, collectionStartedAt } satisfies CircleResourceReuseMetrics);
}
