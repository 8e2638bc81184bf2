/*
 * Binds the HTTP routes for organization units, their authorizations and their class links to the
 * service functions. The option objects declare the path parameters, query and body, and the
 * handlers pass the parsed values on with db and ctx. Routes that change an existing row also hand
 * over the version the client last saw, taken from the request by ifMatchVersion; creating and
 * listing need none.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, forAdmins } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { limitAndCursor } from '#service/paging.ts';
import { ending, newUnitClass, organizationUnitDraft, unitGrant, unitGrantChange } from '../../contract/units.ts';
import { changeAuthorization, grantUnit, listAuthorizations, revokeAuthorization } from './authorizations.ts';
import { detachClass, linkClass, listClassLinks } from './class-links.ts';
import { archiveUnit, changeUnit, createUnit, listUnits } from './units.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const UNITS = `${FOUNDATION}/organization-units`;
const UNIT = `${UNITS}/:unitId`;
const AUTHORIZATION = `${FOUNDATION}/organization-unit-authorizations/:unitAuthorizationId`;

const ofUnit = { ...account, params: z.object({ unitId: z.uuid() }) };
const ofAuthorization = { ...account, params: z.object({ unitAuthorizationId: z.uuid() }) };
const ofLink = { ...account, params: z.object({ unitClassLinkId: z.uuid() }) };
/**
 * Builds the query schema of a list: listed('REVOKED') accepts ACTIVE, REVOKED or no status at
 * all. Without a status the unit and class link lists leave out that filter and return both kinds.
 */
const listed = <Status extends string>(other: Status) =>
  limitAndCursor(200).extend({ status: z.optional(z.enum(['ACTIVE', other])) });

/** Every member of a school sees how it is organised; its administrators change that. */
export function unitEndpoints(api: Api) {
  api.get(UNITS, { ...account, query: listed('ARCHIVED') }, ({ db, ctx, query }) => listUnits(db, ctx, query));
  api.post(UNITS, { ...forAdmins, body: organizationUnitDraft }, ({ db, ctx, body }) => createUnit(db, ctx, body));
  // Takes the same complete draft as creating does, so a client sends the fields it keeps as well
  // as those it changes.
  api.patch(UNIT, { ...forAdmins, ...ofUnit, body: organizationUnitDraft }, ({ db, ctx, params, body, request }) =>
    changeUnit(db, ctx, params.unitId, ifMatchVersion(request), body),
  );
  // Archiving is a POST and not a DELETE because the row stays and the body carries a reason for
  // the audit entry.
  api.post(`${UNIT}/archive`, { ...forAdmins, ...ofUnit, body: ending }, ({ db, ctx, params, body, request }) =>
    archiveUnit(db, ctx, params.unitId, ifMatchVersion(request), body.reason),
  );

  api.get(`${UNIT}/authorizations`, { ...ofUnit, query: listed('REVOKED') }, ({ db, ctx, params, query }) =>
    listAuthorizations(db, ctx, params.unitId, query),
  );
  api.post(`${UNIT}/authorizations`, { ...forAdmins, ...ofUnit, body: unitGrant }, ({ db, ctx, params, body }) =>
    grantUnit(db, ctx, params.unitId, body),
  );
  // An authorization is addressed by its own id, without its unit in the path.
  api.patch(
    AUTHORIZATION,
    { ...forAdmins, ...ofAuthorization, body: unitGrantChange },
    ({ db, ctx, params, body, request }) =>
      changeAuthorization(db, ctx, params.unitAuthorizationId, ifMatchVersion(request), body),
  );
  api.post(
    `${AUTHORIZATION}/revoke`,
    { ...forAdmins, ...ofAuthorization, body: ending },
    ({ db, ctx, params, body, request }) =>
      revokeAuthorization(db, ctx, params.unitAuthorizationId, ifMatchVersion(request), body.reason),
  );

  api.get(`${UNIT}/classes`, { ...ofUnit, query: listed('DETACHED') }, ({ db, ctx, params, query }) =>
    listClassLinks(db, ctx, params.unitId, query),
  );
  api.post(`${UNIT}/classes`, { ...forAdmins, ...ofUnit, body: newUnitClass }, ({ db, ctx, params, body }) =>
    linkClass(db, ctx, params.unitId, body),
  );
  // The link's own id is needed here: a class that was detached and linked again has several rows
  // for the same unit, so unit and class together wouldn't name one.
  api.post(
    `${FOUNDATION}/organization-unit-class-links/:unitClassLinkId/detach`,
    { ...forAdmins, ...ofLink, body: ending },
    ({ db, ctx, params, body, request }) =>
      detachClass(db, ctx, params.unitClassLinkId, ifMatchVersion(request), body.reason),
  );
}
