/*
 * Calls the service for school circles: creating and finding them, applying, inviting and managing
 * members. All calls go through one `request` client, and the path helpers build the addresses.
 * Answers for a circle and for a search pass through the contract's readers before callers get
 * them.
 */
import { createDataClient } from '#core/request/data-client.ts';
import {
  type CircleRoleCode,
  type CircleSearch,
  type NewCircle,
  readCircle,
  readSearch,
  type SchoolCircle,
} from '../contract/circles.ts';

const CIRCLES = '/api/kelvo/v2/org/circles';
const request = createDataClient('学校圈服务暂不可用');

/**
 * Encoding keeps an id within one segment of the path: 'a/b' becomes 'a%2Fb'.
 */
const circlePath = (circleId: string) => `${CIRCLES}/${encodeURIComponent(circleId)}`;
const memberPath = (circleId: string, userId: string) =>
  `${circlePath(circleId)}/members/${encodeURIComponent(userId)}`;
/**
 * Without a body the key is left out altogether, as for an application to a circle.
 */
const post = (path: string, body?: object) =>
  request(path, { method: 'POST', ...(body && { body: JSON.stringify(body) }) });

export async function createCircle(circle: NewCircle) {
  // The cast tells the compiler the shape but checks nothing at run time.
  const answer = (await post(CIRCLES, circle)) as { organization: { id: string; name: string; slug: string } };
  return answer.organization;
}

/** By name, and by the names of regions. */
export async function searchCircles(query: {
  keyword: string;
  province?: string | null;
  city?: string | null;
  district?: string | null;
}): Promise<CircleSearch> {
  const search = new URLSearchParams({ keyword: query.keyword });
  for (const level of ['province', 'city', 'district'] as const) {
    const name = query[level];
    // Null, undefined and empty levels are left out, while the keyword is sent even when empty.
    // With only a city given, the query holds `keyword` and `city`.
    if (name) search.set(level, name);
  }
  return readSearch(await request(`${CIRCLES}/search?${search}`));
}

export const getCircle = async (circleId: string): Promise<SchoolCircle> =>
  readCircle(await request(circlePath(circleId)));

export const applyToCircle = (circleId: string) => post(`${circlePath(circleId)}/apply`);

/**
 * A refusal goes to the same path as an approval; only the `approve` flag in the body tells them
 * apart.
 */
export const decideCircleApplication = (circleId: string, userId: string, approve: boolean) =>
  post(`${circlePath(circleId)}/approve`, { userId, approve });

export const inviteToCircle = (circleId: string, email: string, roleCode: CircleRoleCode) =>
  post(`${circlePath(circleId)}/invite`, { email, roleCode });

export const removeCircleMember = (circleId: string, userId: string) =>
  request(memberPath(circleId, userId), { method: 'DELETE' });

export const setCircleMemberRole = (circleId: string, userId: string, roleCode: CircleRoleCode) =>
  request(`${memberPath(circleId, userId)}/role`, { method: 'PATCH', body: JSON.stringify({ roleCode }) });
