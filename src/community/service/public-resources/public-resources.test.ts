/*
 * Runs the public resources against a test service over HTTP: who may fetch a file, which
 * downloads are counted, how followers learn of a revision, how a login prompt is answered and
 * where old links lead. Each test starts with a new teacher and a newly published table, and is
 * signed in as that teacher. Requests go through `browse`, as a guest or with a cookie, while the
 * imported client functions rely on the sign-in of the setup. What happens after an answer is sent
 * is awaited with `vi.waitFor`.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { asc, eq } from 'drizzle-orm';
import { beforeEach, expect, test, vi } from 'vitest';
import { takeOffline } from '#console/service/public-resources/public-resources.ts';
import { publishTable } from '#console/service/public-resources/sample.ts';
import { publicResourceDeliveries } from '#console/service/public-resources/tables.ts';
import { type BuiltTeacher, buildTeacher, openBrowser, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchMyPublicResources, markPublicResourceSeen } from '../../client/public-resources.ts';
import { tellFollowers } from './marks.ts';
import { publicResourceVisits } from './tables.ts';

const API = '/api/kelvo/v1/public-resources';

const service = runTestService();
let teacher: BuiltTeacher;
let resource: Awaited<ReturnType<typeof publishTable>>;

/**
 * Without `place` this makes a resource of its own; with it, a further revision of an existing
 * one.
 */
const publish = (place?: { resourceId: string; revisionNo: number }) =>
  publishTable(service.db, join(service.dataDir, 'files'), { title: '值日表', rows: [['事项']] }, place);

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  resource = await publish();
  // The client functions take no cookie, so this is what makes them act as the teacher.
  signInAs(service, teacher);
});

const browse = (visitor?: BuiltTeacher) => openBrowser(service.origin, visitor?.cookie);
/**
 * In order of creation, and for the current resource alone, so rows of other tests do not count.
 */
const deliveries = () =>
  service.db
    .select({ outcome: publicResourceDeliveries.outcome })
    .from(publicResourceDeliveries)
    .where(eq(publicResourceDeliveries.resourceId, resource.id))
    .orderBy(asc(publicResourceDeliveries.id));

test('a document is for the signed in, its page for everybody, until it is taken offline', async () => {
  vi.unstubAllGlobals(); // nobody is signed in
  const visitor = browse();
  const path = `${API}/files/${resource.fileId}/content`;
  expect((await visitor('GET', `${API}/${resource.slug}`)).body.data).toMatchObject({
    revision: { title: '值日表' },
    files: [{ id: resource.fileId, kind: 'ORIGINAL', name: '值日表.xlsx' }],
  });
  expect((await visitor('GET', path)).status).toBe(401);
  // The same path as above: only the cookie turns the 401 into the file.
  const answer = await browse(teacher)('GET', path);
  expect(answer.status).toBe(200);
  // The file name is percent-encoded UTF-8; `%E5%80%BC` is 值, the first character of its name.
  expect(answer.headers.get('content-disposition')).toMatch(/^attachment; filename\*=UTF-8''%E5%80%BC/);

  await takeOffline(service.db, resource.id);
  // Being signed in does not help once the resource is offline, and the JSON answer and the HTML
  // page go together with the file.
  expect((await browse(teacher)('GET', path)).status).toBe(404);
  expect((await visitor('GET', `${API}/${resource.slug}`)).status).toBe(404);
  expect((await visitor('GET', `/resources/${resource.slug}`)).status).toBe(404);
});

test('a download counts once it is whole, resumed ones when their end arrives', async () => {
  const path = `${API}/files/${resource.fileId}/content`;
  await browse(teacher)('GET', path);
  // Read at once, when the outcome may not be noted yet: a delivery without an outcome is listed
  // too.
  expect((await fetchMyPublicResources())?.recent).toHaveLength(1);
  // A request with a range is noted only at its end, so no row appears when it begins.
  await browse(teacher)('GET', path, undefined, { range: 'bytes=0-9' });
  await vi.waitFor(async () => expect(await deliveries()).toEqual([{ outcome: 'COMPLETED' }]));
  await browse(teacher)('GET', path, undefined, { range: 'bytes=10-' });
  // Two rows are expected: the whole download, and the resumed one that reached the end of the
  // file.
  await vi.waitFor(async () => expect(await deliveries()).toHaveLength(2));
  // Both deliveries belong to one resource and are grouped into one entry.
  expect((await fetchMyPublicResources())?.recent).toMatchObject([
    { resource: { id: resource.id }, bookmarked: false },
  ]);
});

test('followers hear of a new revision once, and it stays new until they know it', async () => {
  const press = (marks: object) => browse(teacher)('POST', `${API}/${resource.id}/marks`, marks);
  await press({ following: true });
  // The second press leaves `following` out, and the answer shows that it stayed true.
  expect((await press({ bookmarked: true })).body.data).toEqual({ bookmarked: true, following: true });
  const saved = async () => (await fetchMyPublicResources())?.saved;
  // Pressing a mark counted revision 1 as seen, so nothing is new, and without a download there is
  // no date.
  expect(await saved()).toMatchObject([{ updateAvailable: false, lastDeliveredAt: null }]);

  await publish({ resourceId: resource.id, revisionNo: 2 });
  await tellFollowers(service.db, resource.id);
  // Told twice on purpose: the occasion is the same revision, so one notice is expected below.
  await tellFollowers(service.db, resource.id);
  const { items } = (await browse(teacher)('GET', '/api/notifications')).body.data;
  expect(items).toMatchObject([{ payload: { resourceSlug: resource.slug } }]);
  // The seen revision is still 1 and the published one is 2, and 2 > 1 makes the update available.
  expect(await saved()).toMatchObject([{ updateAvailable: true, resource: { revision: { revisionNo: 2 } } }]);

  await markPublicResourceSeen(resource.id);
  // Noting the revision as seen sends no flags, so both marks survive it.
  expect(await saved()).toMatchObject([{ updateAvailable: false, bookmarked: true, following: true }]);
  await takeOffline(service.db, resource.id);
  // The marks are still stored, but a resource that is offline is not listed.
  expect(await saved()).toEqual([]);
});

test('who met a login prompt comes back once', async () => {
  // The visitor's browser chooses the id of the event, and the return names the same id later.
  const prompt = { id: randomUUID(), visitorId: randomUUID(), kind: 'AUTH_PROMPT', resourceId: resource.id };
  await browse()('POST', `${API}/visits`, { ...prompt, fileId: resource.fileId });
  const comeBack = (fileId: string) =>
    browse(teacher)('POST', `${API}/auth-return`, { promptEventId: prompt.id, fileId }).then(({ status }) => status);
  // The id of the resource is not that of the file, so this is refused. It must not use up the
  // prompt, or the right file in the next line would fail too.
  expect(await comeBack(resource.id)).toBe(404);
  expect(await comeBack(resource.fileId)).toBe(200);
  // The first return has been noted, so the same prompt and file are no longer accepted.
  expect(await comeBack(resource.fileId)).toBe(404);
  const [visit] = await service.db.select().from(publicResourceVisits).where(eq(publicResourceVisits.id, prompt.id));
  expect(visit?.returnedUserId).toBe(teacher.userId);
});

test('who follows an old link reads a page that leads on, and programs an answer of their own', async () => {
  const path = `${API}/files/${resource.fileId}/content`;
  // The accept header is that of somebody following a link in a browser, which gets a page instead
  // of JSON.
  const follow = (visitor?: BuiltTeacher) => browse(visitor)('GET', path, undefined, { accept: 'text/html,*/*;q=0.8' });
  vi.unstubAllGlobals(); // nobody is signed in
  const asked = await follow();
  expect(asked.status).toBe(401);
  // The address stands in an HTML attribute, so its `&` appears as `&amp;`.
  expect(asked.body).toContain(`/workbench/resources?downloadFile=${resource.fileId}&amp;resource=${resource.slug}`);

  // Revision 2 takes the place of the one that `path` belongs to, so the old file is gone although
  // the resource is still published.
  await publish({ resourceId: resource.id, revisionNo: 2 });
  const replaced = await follow(teacher);
  expect(replaced.status).toBe(404);
  expect(replaced.body).toContain(`href="/resources/${resource.slug}"`);
  // Without the accept header the same refusal comes as JSON, with the hint to the new version in
  // its message.
  expect((await browse(teacher)('GET', path)).body.error.message).toContain('新版本');
  await takeOffline(service.db, resource.id);
  // With no published revision left there is nothing to lead on to, so the page must not name the
  // slug.
  expect((await follow(teacher)).body).not.toContain(resource.slug);
});
