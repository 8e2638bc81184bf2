/*
 * Puts the routes of the school area on one api object: first those of each sub-area through its
 * own function, then the few for the catalogue, standard classes, founding a school, regions and
 * school search. The handlers here decide little: they hand the database, the account or user and
 * the parsed input to a service function and return its answer.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Api } from '#service/endpoint.ts';
import { perhapsOfClass } from '#service/endpoint-options.ts';
import { limitAndCursor, pageOf } from '#service/paging.ts';
import { demandOwnSignIn } from '#service/request-context.ts';
import { newOrganization, regionLevels } from '../contract.ts';
import { clubEndpoints } from './clubs/endpoints.ts';
import { collaborationEndpoints } from './collaboration/endpoints.ts';
import { directoryEndpoints } from './directory/endpoints.ts';
import { directorySyncEndpoints } from './directory-sync/endpoints.ts';
import { listFoundationClasses, readCatalogue } from './foundation.ts';
import { schoolInvitationEndpoints } from './invitations/endpoints.ts';
import { memberEndpoints } from './members/endpoints.ts';
import { createOrganization, searchSchools } from './organizations.ts';
import { listRegions } from './regions.ts';
import { signOnEndpoints } from './sign-on/endpoints.ts';
import { taskCollectionEndpoints } from './task-collections/endpoints.ts';
import { teachingEndpoints } from './teaching/endpoints.ts';
import { unitEndpoints } from './units/endpoints.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ORGANIZATIONS = '/api/kelvo/v2/org';

const text = trimmedText(100);
/**
 * Nothing here checks that parent exists or fits the level; that is left to listRegions.
 */
const regionQuery = z.object({ level: z.enum(regionLevels), parent: z.optional(z.string()) });
/**
 * The search has no cursor, so there is no asking for a next page: who gets too many schools must
 * narrow the keyword or name a city.
 */
const schoolQuery = limitAndCursor(50)
  .omit({ cursor: true })
  .extend({
    province: text,
    keyword: text,
    city: z.optional(z.string()),
  });
/**
 * RECYCLED can't be asked for. Without a status, listFoundationClasses gives active and archived
 * classes together.
 */
const classQuery = limitAndCursor(200).extend({ status: z.optional(z.enum(['ACTIVE', 'ARCHIVED'])) });

export function schoolEndpoints(api: Api) {
  signOnEndpoints(api);
  directorySyncEndpoints(api);
  collaborationEndpoints(api);
  clubEndpoints(api);
  taskCollectionEndpoints(api);
  teachingEndpoints(api);
  unitEndpoints(api);
  memberEndpoints(api);
  directoryEndpoints(api);
  schoolInvitationEndpoints(api);
  // A GET that may do more than read: in July and August readCatalogue also calls
  // openAcademicYear.
  api.get(`${FOUNDATION}/catalog`, perhapsOfClass, ({ db, ctx }) => readCatalogue(db, ctx.account));
  // The whole list is read and sorted for each request, and pageOf gets it together with the
  // query. The order must therefore be the same from one request to the next.
  api.get(`${FOUNDATION}/classes`, { access: 'account', query: classQuery }, async ({ db, ctx, query }) =>
    pageOf(await listFoundationClasses(db, ctx.account, query.status), query),
  );

  // Whoever has an account is a teacher: students and parents found no school.
  api.post(`${ORGANIZATIONS}/organizations`, { access: 'account', body: newOrganization }, ({ db, ctx, body }) => {
    // Stands before the write, so that a sign-in it turns down founds nothing.
    demandOwnSignIn(ctx);
    return createOrganization(db, ctx.user.id, body);
  });
  // Needs a session but no account, and the handler takes no database: the answer depends on the
  // query alone.
  api.get(`${ORGANIZATIONS}/regions`, { access: 'session', query: regionQuery }, ({ query }) => listRegions(query));
  api.get(`${ORGANIZATIONS}/schools`, { access: 'account', query: schoolQuery }, ({ db, query }) =>
    searchSchools(db, query),
  );
}
