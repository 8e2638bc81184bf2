/*
 * Keeps what a teacher has bookmarked and follows, and joins it with her downloads into the lists
 * she sees. A mark also stores the newest revision she has seen; comparing it and her downloads
 * with the published revision tells whether there is an update. `markResource` moves that number
 * forward, and `tellFollowers` writes to those who follow when a revision is published. Everything
 * goes through `publishedResources`, so a resource taken offline drops out of the lists while its
 * marks remain.
 */
import { and, desc, eq, inArray, isNull, max, or } from 'drizzle-orm';
import { publishedResources } from '#console/service/public-resources/public-resources.ts';
import {
  publicResourceDeliveries,
  publicResourceRevisions,
  publicResources,
} from '#console/service/public-resources/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import { notify } from '#shell/service/notifications.ts';
import type { MyPublicResources, PublicResourceEntry, PublicResourceMarks } from '../../contract/public-resources.ts';
import { notPublished } from './published.ts';
import { publicResourceMarks } from './tables.ts';

/** Downloads that a teacher finds again. */
const MOST_RECENT = 20;

/** What is published no longer is in no list. */
export async function listMine(db: Db, { user }: SessionContext): Promise<MyPublicResources> {
  const marks = await db
    .select()
    .from(publicResourceMarks)
    .where(eq(publicResourceMarks.userId, user.id))
    .orderBy(desc(publicResourceMarks.markedAt));
  const deliveries = await deliveriesTo(db, user.id);
  // A resource that is both marked and downloaded appears twice here, which does no harm in a set
  // of ids to look up.
  const ids = [...marks, ...deliveries].map(({ resourceId }) => resourceId);
  const published = await publishedResources(db, inArray(publicResources.id, ids));

  // Returns a list of one or none, so that `flatMap` drops what is no longer published.
  const entryOf = ({ resourceId }: { resourceId: string }): PublicResourceEntry[] => {
    const resource = published.find(({ id }) => id === resourceId);
    if (!resource) return [];
    const { id, slug, revision } = resource;
    const { title, summary, revisionNo } = revision;
    const mark = marks.find((one) => one.resourceId === id);
    const delivery = deliveries.find((one) => one.resourceId === id);
    // An update is a revision newer than both the one she has seen and the one she has downloaded.
    // With seen 2, downloaded 1 and published 3 it is 3 > 2, so true; once she marks revision 3 as
    // seen it is 3 > 3, so false. A missing mark or download counts as 0.
    return [
      {
        resource: { id, slug, revision: { title, summary, revisionNo } },
        bookmarked: mark?.isBookmarked ?? false,
        following: mark?.isFollowing ?? false,
        updateAvailable: revisionNo > Math.max(mark?.seenRevisionNo ?? 0, delivery?.revisionNo ?? 0),
        lastDeliveredAt: delivery?.at?.toISOString() ?? null,
      },
    ];
  };
  // Taking back both marks leaves a row with two false flags, which is filtered out here. The
  // recent downloads are cut after the unpublished ones are dropped, so those take up none of the
  // 20 places.
  return {
    saved: marks.filter(({ isBookmarked, isFollowing }) => isBookmarked || isFollowing).flatMap(entryOf),
    recent: deliveries.flatMap(entryOf).slice(0, MOST_RECENT),
  };
}

/**
 * For each resource the last time, and the newest revision that she got. One that has no outcome yet counts: it is noted
 * only after the browser has the file, and would be missing in a list read at once.
 */
const deliveriesTo = (db: Db, userId: number) =>
  db
    .select({
      resourceId: publicResourceDeliveries.resourceId,
      at: max(publicResourceDeliveries.startedAt),
      revisionNo: max(publicResourceRevisions.revisionNo),
    })
    .from(publicResourceDeliveries)
    .innerJoin(publicResourceRevisions, eq(publicResourceRevisions.id, publicResourceDeliveries.revisionId))
    .where(
      and(
        eq(publicResourceDeliveries.userId, userId),
        or(isNull(publicResourceDeliveries.outcome), eq(publicResourceDeliveries.outcome, 'COMPLETED')),
      ),
    )
    .groupBy(publicResourceDeliveries.resourceId)
    .orderBy(desc(max(publicResourceDeliveries.startedAt)));

/** Whoever marks a resource, or presses that she knows the new revision, has seen the published one. */
export async function markResource(
  db: Db,
  { user }: SessionContext,
  resourceId: string,
  { bookmarked, following }: PublicResourceMarks = {},
) {
  const [published] = await publishedResources(db, eq(publicResources.id, resourceId));
  if (!published) return notPublished();
  // What is left out stays as it was.
  const marks = {
    ...(bookmarked !== undefined && { isBookmarked: bookmarked }),
    ...(following !== undefined && { isFollowing: following }),
    seenRevisionNo: published.revision.revisionNo,
  };
  // One row per user and resource. On a conflict just the keys present in `marks` are written, so
  // a bookmark does not end the following; `seenRevisionNo` is among them each time, so the update
  // is not empty. The answer holds both flags as they now stand.
  const [marked] = await db
    .insert(publicResourceMarks)
    .values({ ...marks, userId: user.id, resourceId })
    .onConflictDoUpdate({ target: [publicResourceMarks.userId, publicResourceMarks.resourceId], set: marks })
    .returning({ bookmarked: publicResourceMarks.isBookmarked, following: publicResourceMarks.isFollowing });
  return marked;
}

export async function readMarks(db: Db, userId: number, resourceId: string): Promise<Required<PublicResourceMarks>> {
  const [marks] = await db
    .select({ bookmarked: publicResourceMarks.isBookmarked, following: publicResourceMarks.isFollowing })
    .from(publicResourceMarks)
    .where(and(eq(publicResourceMarks.userId, userId), eq(publicResourceMarks.resourceId, resourceId)));
  // No row means that she has never marked the resource, which reads the same as both flags off.
  return marks ?? { bookmarked: false, following: false };
}

const NOTICES_AT_ONCE = 5000;

/** Belongs into the transaction that publishes a new revision; each follower hears of it once. */
export async function tellFollowers(db: Db, resourceId: string) {
  // Reads the revision that is published at this moment, so the call must come after the new one
  // is in place; before that it would announce the old one.
  const [published] = await publishedResources(db, eq(publicResources.id, resourceId));
  if (!published) return;
  const { slug, revision } = published;
  const followers = await db
    .select({ userId: publicResourceMarks.userId })
    .from(publicResourceMarks)
    .where(and(eq(publicResourceMarks.resourceId, resourceId), eq(publicResourceMarks.isFollowing, true)));
  const userIds = followers.map(({ userId }) => userId);
  // Followers are told in batches to keep a single call bounded: 12,000 of them make calls of
  // 5000, 5000 and 2000. Without followers the loop does not run.
  for (let from = 0; from < userIds.length; from += NOTICES_AT_ONCE) {
    // The occasion is built from the revision's id, so calling again for the same revision adds no
    // second notice, while the next revision has an occasion of its own.
    await notify(db, userIds.slice(from, from + NOTICES_AT_ONCE), {
      kind: 'public_resource',
      type: '系统',
      title: `《${revision.title}》有新版本`,
      content: revision.changeNote || '你关注的公开资源发布了新版本，可以查看和下载。',
      payload: { resourceSlug: slug },
      occasion: `public-resource ${revision.id}`,
    });
  }
}
