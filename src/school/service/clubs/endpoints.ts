/*
 * Registers the routes for clubs and hands the parsed path, query and body on to the functions
 * that do the work. Changes to an existing club carry no check of rights here, because their
 * functions start with `openClub`. The two reads inside a club call `demand` themselves, because
 * their functions don't refuse anyone.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inAccount } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import { demand } from '#service/rights.ts';
import { CLUB_STATES, membershipChange, newAdvisor, newClub, newClubMember } from '../../contract/clubs.ts';
import { ending } from '../../contract/units.ts';
import { addClubMember, changeClubMember, listClubMembers } from './club-members.ts';
import { addAdvisor, listClubStaff, removeAdvisor } from './club-staff.ts';
import { changeClubState, createClub, listClubs } from './clubs.ts';

const CLUBS = '/api/kelvo/v1/clubs';
const CLUB = `${CLUBS}/:clubId`;
/**
 * Adds the state to the paging parameters; a request that names none gets what is ACTIVE.
 */
const listed = (most: number) => limitAndOffset(most).extend({ status: z.enum(CLUB_STATES).default('ACTIVE') });

export function clubEndpoints(api: Api) {
  // Needs no right: the query returns only clubs the caller reaches, and an empty list if there
  // are none.
  api.get(CLUBS, { ...account, query: listed(100) }, ({ db, ctx, query }) => listClubs(db, ctx, query));
  // There is no club yet to hold a right in, so CLASS_CREATE is asked for in the account.
  api.post(CLUBS, { ...inAccount('CLASS_CREATE'), body: newClub }, ({ db, ctx, body }) =>
    createClub(db, ctx, body.name),
  );

  // A malformed id is refused by the schema, before a query runs with it.
  const ofClub = { ...account, params: z.object({ clubId: z.uuid() }) };
  // The new state comes from the route; the body brings just the version and the reason.
  api.post(`${CLUB}/archive`, { ...ofClub, body: ending }, ({ db, ctx, params, body }) =>
    changeClubState(db, ctx, params.clubId, 'ARCHIVED', body),
  );
  api.post(`${CLUB}/restore`, { ...ofClub, body: ending }, ({ db, ctx, params, body }) =>
    changeClubState(db, ctx, params.clubId, 'ACTIVE', body),
  );

  // The demand has to be awaited first, for `listClubMembers` isn't given the context and can't
  // check.
  api.get(`${CLUB}/students`, { ...ofClub, query: listed(200) }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'MEMBER_VIEW', { classId: params.clubId });
    return listClubMembers(db, params.clubId, query);
  });
  api.post(`${CLUB}/students`, { ...ofClub, body: newClubMember }, ({ db, ctx, params, body }) =>
    addClubMember(db, ctx, params.clubId, body),
  );
  const ofMember = { ...account, params: z.object({ clubId: z.uuid(), studentId: z.uuid() }), body: membershipChange };
  api.post(`${CLUB}/students/:studentId/archive`, ofMember, ({ db, ctx, params, body }) =>
    changeClubMember(db, ctx, params, 'ARCHIVED', body),
  );
  api.post(`${CLUB}/students/:studentId/restore`, ofMember, ({ db, ctx, params, body }) =>
    changeClubMember(db, ctx, params, 'ACTIVE', body),
  );

  // Here the context decides which actions are offered, not whether the list may be read.
  api.get(`${CLUB}/staff`, ofClub, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'MEMBER_VIEW', { classId: params.clubId });
    return listClubStaff(db, ctx, params.clubId);
  });
  // Only the user's id is handed on; role and duty are fixed in `addAdvisor`.
  api.post(`${CLUB}/staff`, { ...ofClub, body: newAdvisor }, ({ db, ctx, params, body }) =>
    addAdvisor(db, ctx, params.clubId, body.userId),
  );
  // `advisorId` is the id of the place in the staff, a UUID, while an advisor is added by her
  // numeric user id.
  const ofAdvisor = { ...account, params: z.object({ clubId: z.uuid(), advisorId: z.uuid() }), body: ending };
  api.post(`${CLUB}/staff/:advisorId/archive`, ofAdvisor, ({ db, ctx, params, body }) =>
    removeAdvisor(db, ctx, params, body),
  );
}
