/*
 * Binds the directory's routes to the functions that list, change and archive entries and that
 * join people to departments. Path, query and body are described by schemas, so the handlers
 * merely pass on parsed values. Reading needs an account, while the writing routes add the options
 * for administrators; entries.ts relies on this and does not check the right again when it writes.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, forAdmins } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { limitAndOffset } from '#service/paging.ts';
import { administersSchool } from '#service/rights.ts';
import {
  DIRECTORY_PAGE_SIZE,
  type DirectoryContext,
  directoryEntryFields,
  newDirectoryMembership,
} from '../../contract/directory.ts';
import { ending } from '../../contract/units.ts';
import { archiveEntry, changeEntry, createEntry, listEntries } from './entries.ts';
import { joinUnit, leaveUnit, listDirectoryUnits } from './memberships.ts';

/**
 * The keys in access-cases.ts are built from the same paths, so a change here is needed there too.
 */
const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ENTRIES = `${FOUNDATION}/directory/entries`;
const ENTRY = `${ENTRIES}/:directoryEntryId`;

const ofEntry = { ...account, params: z.object({ directoryEntryId: z.uuid() }) };
const ofMembership = { ...account, params: z.object({ directoryMembershipId: z.uuid() }) };
/**
 * A query of nothing but spaces is trimmed to empty and then filters nothing. Without a status
 * only active people are listed; archived ones have to be asked for.
 */
const query = limitAndOffset(DIRECTORY_PAGE_SIZE).extend({
  q: z.string().trim().max(100).default(''),
  unitId: z.uuid().optional(),
  status: z.enum(['ACTIVE', 'INACTIVE', 'ARCHIVED']).default('ACTIVE'),
});

export function directoryEndpoints(api: Api) {
  api.get(`${FOUNDATION}/directory/context`, account, ({ ctx }) => {
    const canManage = administersSchool(ctx);
    // Follows the same right by which readEntries blanks email and phone, so the two must change
    // together.
    return { canManage, canReadSensitive: canManage } satisfies DirectoryContext;
  });
  api.get(`${FOUNDATION}/directory/units`, account, ({ db, ctx }) => listDirectoryUnits(db, ctx));
  api.get(ENTRIES, { ...account, query }, ({ db, ctx, query }) => listEntries(db, ctx, query));

  api.post(ENTRIES, { ...forAdmins, body: directoryEntryFields }, ({ db, ctx, body }) => createEntry(db, ctx, body));
  // The body carries the whole set of fields, and each is written: a title sent as null clears the
  // stored one.
  api.patch(ENTRY, { ...forAdmins, ...ofEntry, body: directoryEntryFields }, ({ db, ctx, params, body, request }) =>
    changeEntry(db, ctx, params.directoryEntryId, ifMatchVersion(request), body),
  );
  api.post(`${ENTRY}/archive`, { ...forAdmins, ...ofEntry, body: ending }, ({ db, ctx, params, body, request }) =>
    archiveEntry(db, ctx, params.directoryEntryId, ifMatchVersion(request), body.reason),
  );
  // Takes no version, since it adds a membership and leaves the entry's own row unchanged.
  api.post(`${ENTRY}/units`, { ...forAdmins, ...ofEntry, body: newDirectoryMembership }, ({ db, ctx, params, body }) =>
    joinUnit(db, ctx, params.directoryEntryId, body),
  );
  // The version expected here is that of the membership, not of the person.
  api.post(
    `${FOUNDATION}/directory-memberships/:directoryMembershipId/detach`,
    { ...forAdmins, ...ofMembership, body: ending },
    ({ db, ctx, params, body, request }) =>
      leaveUnit(db, ctx, params.directoryMembershipId, ifMatchVersion(request), body.reason),
  );
}
