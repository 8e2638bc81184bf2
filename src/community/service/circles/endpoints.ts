/*
 * Binds the HTTP routes for circles to the functions that do the work. Schemas check path, query
 * and body before a handler runs, and handlers pass on the caller from `ctx` with the checked
 * values. Whether the caller may act in the given circle is left to those functions.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Api } from '#service/endpoint.ts';
import { circleInvitation, circleRoleCodes, newCircle } from '../../contract/circles.ts';
import { createCircle, readCircle, searchCircles } from './circles.ts';
import { applyToCircle, decideApplication, inviteToCircle, removeMember, setMemberRole } from './members.ts';

/**
 * Exported so that the access cases build their keys from the same path.
 */
export const CIRCLES = '/api/kelvo/v2/org/circles';

const person = { access: 'person' } as const;
const ofCircle = { ...person, params: z.object({ circleId: z.uuid() }) };
/**
 * Both ids must be UUIDs, so the member is named by the public id, not the numeric one.
 */
const ofMember = { ...person, params: z.object({ circleId: z.uuid(), memberId: z.uuid() }) };

/**
 * A level may be absent; an empty one has no effect either, as `searchCircles` skips it.
 */
const name = z.optional(trimmedText(50, 0));
const search = z.object({
  keyword: trimmedText(100, 0),
  province: name,
  city: name,
  district: name,
});
const decision = z.object({ userId: z.uuid(), approve: z.boolean() });
const role = z.object({ roleCode: z.enum(circleRoleCodes) });

/** A circle belongs to no account: whoever is signed in comes as herself. */
export function circleEndpoints(api: Api) {
  // Registered ahead of the `:circleId` routes, whose pattern would fit this path too.
  api.get(`${CIRCLES}/search`, { ...person, query: search }, ({ db, query }) => searchCircles(db, query));
  // The founder is taken from the session, not from the body, so nobody can found a circle in
  // another's name.
  api.post(CIRCLES, { ...person, body: newCircle }, ({ db, ctx, body }) => createCircle(db, ctx.user.id, body));

  const circle = `${CIRCLES}/:circleId`;
  api.get(circle, ofCircle, ({ db, ctx, params }) => readCircle(db, params.circleId, ctx.user.id));
  api.post(`${circle}/apply`, ofCircle, ({ db, ctx, params }) => applyToCircle(db, ctx.user.id, params.circleId));
  api.post(`${circle}/approve`, { ...ofCircle, body: decision }, ({ db, ctx, params, body }) =>
    decideApplication(db, ctx, params.circleId, body),
  );
  api.post(`${circle}/invite`, { ...ofCircle, body: circleInvitation }, ({ db, ctx, params, body }) =>
    inviteToCircle(db, ctx, params.circleId, body),
  );
  api.delete(`${circle}/members/:memberId`, ofMember, ({ db, ctx, params }) =>
    removeMember(db, ctx, params.circleId, params.memberId),
  );
  api.patch(`${circle}/members/:memberId/role`, { ...ofMember, body: role }, ({ db, ctx, params, body }) =>
    setMemberRole(db, ctx, params.circleId, params.memberId, body.roleCode),
  );
}
