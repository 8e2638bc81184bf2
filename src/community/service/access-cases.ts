/*
 * Describes, for the access test, who may call each community endpoint and with which request, and
 * builds the rows those requests point at. Keys join the HTTP method and the route pattern. Names
 * such as `:memberId` in paths and bodies correspond to the ids that `communityIds` returns, so a
 * new name in a route needs an id there as well.
 */
import type { AccessCase, AccessCases } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { PIXEL } from '#service/testing.ts';
import { CIRCLES } from './circles/endpoints.ts';
import { publicResourceAccess, publicResourceIds } from './public-resources/access-cases.ts';
import { circleResourceReports } from './tables.ts';
import { buildCircle, buildResource, publicIdOf } from './testing.ts';

/**
 * Built from the same `CIRCLES` constant as the routes, so a changed base path carries over to
 * these keys.
 */
const CIRCLE = `${CIRCLES}/:circleId`;
const MEMBER = `${CIRCLE}/members/:memberId`;
const RESOURCES = `${CIRCLE}/resources`;
const RESOURCE = `${RESOURCES}/:resourceId`;

/**
 * Shared by creating and editing a resource, which take the same fields here.
 */
const fields = { title: '分数练习', description: '', category: 'WORKSHEET' };
/**
 * The body for recommending a resource to the public; its `fileId` takes the id of the resource,
 * as `communityIds` does.
 */
const recommendation = {
  fileId: ':resourceId',
  rightsBasis: 'ORIGINAL',
  rightsStatement: '本人原创，可以公开分享。',
  sourceNote: '本人的课堂练习',
  usageLicense: '仅限教学使用',
  attribution: '林老师',
  publicRightsConfirmed: true,
  privacyConfirmed: true,
};
/**
 * The case for endpoints kept to a circle's people. `more` is spread last, so it can add a query
 * or a file, or even replace `for`; calls without a body pass undefined first.
 */
const members = (body?: unknown, more?: Partial<AccessCase>): AccessCase => ({ for: 'CIRCLE', body, ...more });

/**
 * The cases from the public resources are spread in last, so an equal key there would replace the
 * one written here.
 */
export const communityAccess: AccessCases = {
  [`GET ${CIRCLES}/search`]: { for: 'ANYONE', query: '?keyword=xx' },
  [`POST ${CIRCLES}`]: {
    for: 'ANYONE',
    body: { name: '圈子:visitorId', province: null, city: null, district: null },
  },
  [`GET ${CIRCLE}`]: { for: 'ANYONE' },
  [`POST ${CIRCLE}/apply`]: { for: 'ANYONE' },
  [`POST ${CIRCLE}/approve`]: members({ userId: ':memberId', approve: true }),
  [`POST ${CIRCLE}/invite`]: members({ email: 'new@example.com', roleCode: 'organization_teacher' }),
  [`DELETE ${MEMBER}`]: members(),
  [`PATCH ${MEMBER}/role`]: members({ roleCode: 'organization_admin' }),

  [`GET ${RESOURCES}`]: members(),
  [`GET ${RESOURCES}/mine`]: members(),
  [`GET ${RESOURCES}/moderation`]: members(),
  [`GET ${RESOURCES}/reuse-metrics`]: members(undefined, { query: '?days=7' }),
  [`POST ${RESOURCES}`]: members(fields),
  [`POST ${RESOURCES}/reports/:reportId/resolve`]: members({ resolution: 'RESOLVED' }),
  [`PATCH ${RESOURCE}`]: members(fields),
  [`POST ${RESOURCE}/submit`]: members({ privacyConfirmed: true }),
  [`POST ${RESOURCE}/withdraw`]: members(),
  [`POST ${RESOURCE}/approve`]: members({ selfReviewConfirmed: true }),
  [`POST ${RESOURCE}/reject`]: members({ reason: '请修改' }),
  [`POST ${RESOURCE}/take-down`]: members({ reason: '请修改' }),
  [`POST ${RESOURCE}/reports`]: members({ reason: 'OTHER', description: '' }),
  [`POST ${RESOURCE}/files`]: members(undefined, { file: new Uint8Array(PIXEL) }),
  [`DELETE ${RESOURCE}/files/:fileId`]: members(),
  [`GET ${RESOURCE}/files/:fileId/content`]: members(),
  [`GET ${RESOURCE}/public-submission`]: { for: 'AUTHOR' },
  [`POST ${RESOURCE}/public-submissions`]: members(recommendation),
  [`POST ${RESOURCE}/public-submissions/:submissionId/withdraw`]: { for: 'AUTHOR' },

  ...publicResourceAccess,
};

/** A circle to which none of the people of the access test belongs. */
export async function communityIds(db: Db) {
  const { circleId, owner } = await buildCircle(db);
  // Published from the start, with the circle's owner as author.
  const resourceId = await buildResource(db, circleId, owner, { status: 'PUBLISHED', publishedAt: new Date() });
  // `as const` keeps the reason a literal type instead of widening it to string.
  const report = { resourceId, reporterUserId: owner.userId, reason: 'OTHER' as const };
  const reportId = await insertRow(db, circleResourceReports, report);
  const memberId = await publicIdOf(db, owner);
  // No separate file or submission is inserted in this function: both names reuse the resource's
  // id.
  const ids = { circleId, memberId, resourceId, fileId: resourceId, submissionId: resourceId };
  // Later entries win: ids of the public resources may replace those above, but `reportId` stays
  // the one inserted here.
  return { ...ids, ...(await publicResourceIds(db)), reportId };
}
