/*
 * Binds the reading, creating and ending of teaching relations, and the list of teacher profiles,
 * to their HTTP paths. The profiles are queried here, while the work on relations is handed to the
 * functions that list, create and end them. Reading asks for access to the account; the two
 * changes also take the options for administrators.
 */
import { and, asc, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { teacherProfiles, users } from '#core/service/tables.ts';
import type { Api } from '#service/endpoint.ts';
import { forAdmins } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { limitAndCursor, pageFrom } from '#service/paging.ts';
import { newTeachingAssignment, relationEnding } from '../../contract/teaching.ts';
import { createAssignment, endAssignment } from './change-assignments.ts';
import { listAssignments } from './list-assignments.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const listed = limitAndCursor(200);
/**
 * Without a status the list holds active and inactive profiles alike.
 */
const profilesListed = listed.extend({ status: z.optional(z.enum(['ACTIVE', 'INACTIVE'])) });

export function teachingEndpoints(api: Api) {
  // Every member of a school knows who teaches there. Nobody but its owner works in a personal account.
  api.get(
    `${FOUNDATION}/teacher-profiles`,
    { access: 'account', query: profilesListed },
    async ({ db, ctx, query }) => {
      const { id, principalId, staffNo, status, version } = teacherProfiles;
      const { displayName } = users;
      // Names can repeat, so the id settles their order and keeps pages from overlapping. One row
      // beyond the limit is read, which shows whether another page follows.
      const rows = await db
        .select({ id, principalId, displayName, staffNo, status, version })
        .from(teacherProfiles)
        .innerJoin(users, eq(users.id, principalId))
        .where(and(eq(teacherProfiles.accountId, ctx.account.id), query.status ? eq(status, query.status) : undefined))
        .orderBy(asc(displayName), asc(id))
        .limit(query.limit + 1)
        .offset(query.cursor);
      return pageFrom(rows, query);
    },
  );

  const assignments = `${FOUNDATION}/teaching-assignments`;
  api.get(assignments, { access: 'account', query: listed }, ({ db, ctx, query }) =>
    listAssignments(db, ctx.account, query),
  );
  api.post(assignments, { ...forAdmins, body: newTeachingAssignment }, ({ db, ctx, body }) =>
    createAssignment(db, ctx, body),
  );
  const one = { access: 'account', params: z.object({ assignmentId: z.uuid() }) } as const;
  // The options of the path are spread last, so their access value stands over one that the
  // administrator options may hold.
  api.post(
    `${assignments}/:assignmentId/end`,
    { ...forAdmins, ...one, body: relationEnding },
    async ({ db, ctx, params, body, request }) => {
      // The expected version comes from the request header and the reason from the body; nothing
      // is returned to the caller.
      await endAssignment(db, ctx, params.assignmentId, ifMatchVersion(request), body.reason);
    },
  );
}
