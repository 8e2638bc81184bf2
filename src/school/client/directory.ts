/*
 * Reads and changes the directory of a school: its units, its entries and the memberships that tie
 * entries to units. Reads go straight to request, and writes go through send, which adds the
 * headers and the JSON body. Answers are cast to the types of the contract without a check at run
 * time. Entries and memberships each have a version of their own, which must come from the item
 * that is being changed.
 */
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  DIRECTORY_PAGE_SIZE,
  type DirectoryContext,
  type DirectoryEntry,
  type DirectoryEntryFields,
  type DirectoryUnit,
  type DirectoryUnitMembership,
  type NewDirectoryMembership,
} from '../contract/directory.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ENTRIES = `${FOUNDATION}/directory/entries`;
/**
 * A bound on the loop in listDirectoryEntries, so that a service which keeps sending full pages
 * cannot hold it forever.
 */
const MOST_PAGES = 100;

const request = createDataClient('学校通讯录服务暂时不可用');
/**
 * Encoded so that an id with a slash or a question mark stays one part of the path.
 */
const entryPath = (id: string) => `${ENTRIES}/${encodeURIComponent(id)}`;

const send = (method: 'POST' | 'PATCH', path: string, body: object, version?: number) =>
  request(path, { method, headers: writeHeaders('', version), body: JSON.stringify(body) });

export async function getDirectoryContext(signal?: AbortSignal): Promise<DirectoryContext> {
  // An empty answer, or one without these fields, counts as no permission.
  const { canManage = false, canReadSensitive = false } = ((await request(`${FOUNDATION}/directory/context`, {
    signal,
  })) ?? {}) as Partial<DirectoryContext>;
  return { canManage, canReadSensitive };
}

export async function listDirectoryUnits(signal?: AbortSignal): Promise<DirectoryUnit[]> {
  return (await request(`${FOUNDATION}/directory/units`, { signal })) as DirectoryUnit[];
}

/** Everybody who is meant: while a page comes back full, there is a next one. */
export async function listDirectoryEntries({
  query,
  unitId,
  signal,
}: {
  query: string;
  unitId: string;
  signal?: AbortSignal;
}): Promise<DirectoryEntry[]> {
  // A query of spaces or an empty unitId is left out altogether: spreading an empty string adds no
  // parameter.
  const wanted = new URLSearchParams({
    limit: String(DIRECTORY_PAGE_SIZE),
    ...(query.trim() && { q: query.trim() }),
    ...(unitId && { unitId }),
    status: 'ACTIVE',
  });
  const entries: DirectoryEntry[] = [];
  // The offset is the number of entries read so far, and the first request goes without one. A
  // short page ends the loop; if the last page is exactly full, one more request brings an empty
  // one. After MOST_PAGES pages the list ends with what has been read.
  for (let page = 0; page < MOST_PAGES; page += 1) {
    if (page > 0) wanted.set('offset', String(entries.length));
    const rows = (await request(`${ENTRIES}?${wanted}`, { signal })) as DirectoryEntry[];
    entries.push(...rows);
    if (rows.length < DIRECTORY_PAGE_SIZE) break;
  }
  return entries;
}

export async function createDirectoryEntry(fields: DirectoryEntryFields): Promise<DirectoryEntry> {
  return (await send('POST', ENTRIES, fields)) as DirectoryEntry;
}

type Versioned = Pick<DirectoryEntry, 'id' | 'version'>;

export async function updateDirectoryEntry(
  { id, version }: Versioned,
  fields: DirectoryEntryFields,
): Promise<DirectoryEntry> {
  // The version travels in the headers only, so the body holds nothing but the fields.
  return (await send('PATCH', entryPath(id), fields, version)) as DirectoryEntry;
}

export async function archiveDirectoryEntry({ id, version }: Versioned, reason: string): Promise<void> {
  // Unlike an update, this sends the version twice, in the body and to writeHeaders; both must be
  // the same.
  await send('POST', `${entryPath(id)}/archive`, { expectedVersion: version, reason }, version);
}

export async function addDirectoryEntryUnit(entryId: string, membership: NewDirectoryMembership): Promise<void> {
  await send('POST', `${entryPath(entryId)}/units`, membership);
}

/**
 * Ends one membership and not the entry, so it takes the id and version of the membership, and its
 * path does not run through the entry.
 */
export async function detachDirectoryMembership(
  { membershipId, version }: Pick<DirectoryUnitMembership, 'membershipId' | 'version'>,
  reason: string,
): Promise<void> {
  const path = `${FOUNDATION}/directory-memberships/${encodeURIComponent(membershipId)}/detach`;
  await send('POST', path, { expectedVersion: version, reason }, version);
}
