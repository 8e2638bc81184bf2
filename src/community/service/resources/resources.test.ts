/*
 * Runs circle resources through a live test service and its database: drafting, review, upload,
 * download, public recommendation and the purge of old files. Client functions act for whoever was
 * last signed in, while raw uploads and reads carry the cookie of the teacher passed to them, so
 * several people can act at once. Each test builds its own circle, and some write a status, size
 * or date straight into the tables to reach a state that would otherwise need a review, a full
 * store or a month's wait.
 */
import { createHash } from 'node:crypto';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { eq } from 'drizzle-orm';
import { expect, test, vi } from 'vitest';
import { publicResources } from '#console/service/public-resources/tables.ts';
import { organizationMembers, organizations } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fileObjects } from '#service/tables.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import { applyToCircle, decideCircleApplication, removeCircleMember } from '../../client/circle-api.ts';
import {
  approveCircleResource,
  circleResourceFileUrl,
  createCircleResource,
  createPublicRecommendation,
  deleteCircleResourceFile,
  getCircleResourceModeration,
  getCircleResourceReuseMetrics,
  getPublicRecommendation,
  listCircleResources,
  listMyCircleResources,
  rejectCircleResource,
  reportCircleResource,
  submitCircleResource,
  takeDownCircleResource,
  updateCircleResource,
  withdrawCircleResource,
  withdrawPublicRecommendation,
} from '../../client/circle-resources.ts';
import { fetchRecommended } from '../../client/public-resources.ts';
import { type CircleResourceFile, resourceLimits } from '../../contract/circle-resources.ts';
import { listRecommendations, mayBePublished } from '../recommendations/recommendations.ts';
import { circleResourceFiles, circleResources } from '../tables.ts';
import { buildCircle, buildResource, publicIdOf } from '../testing.ts';
import { purgeClosedResources } from './resource-files.ts';

// Vitest lifts this above the imports, so the client functions load with a reporter that does
// nothing. The tests below provoke refusals such as 404 and 409 on purpose.
vi.mock('#core/request/report-api-error.ts', () => ({ reportApiError: () => {} }));

const service = runTestService();
/** Not the one that signs in for the client functions. */
const request = globalThis.fetch;
/**
 * Holds until the next call: each client function after it acts for this teacher, also across
 * helper functions. Uploads and opened links are not affected.
 */
const as = (who: BuiltTeacher) => signInAs(service, who);
const fields = { title: '分数练习', description: '三年级', category: 'WORKSHEET' as const };
/**
 * Twenty bytes long. The quota and range tests reckon with that length, and the leading %PDF has
 * to fit the default name ending in .pdf.
 */
const PDF = Buffer.from('%PDF-1.7 a worksheet');

/**
 * The reader is an ordinary member, and the manager is someone other than the owner, so a review
 * never falls to the author by accident.
 */
async function buildMembers() {
  const [author, reader, manager] = [
    await buildTeacher(service.db),
    await buildTeacher(service.db),
    await buildTeacher(service.db),
  ];
  const { circleId, owner } = await buildCircle(service.db, { members: [author, reader], managers: [manager] });
  return { author, reader, manager, owner, circleId };
}

/** As a browser sends it. */
async function upload(
  who: BuiltTeacher,
  circleId: string,
  resourceId: string,
  { bytes = PDF, key = '', name = '练习.pdf' }: { bytes?: Uint8Array; key?: string; name?: string } = {},
) {
  const path = `/api/kelvo/v2/org/circles/${circleId}/resources/${resourceId}/files`;
  // Header values cannot carry Chinese characters, so the name travels percent-encoded. The size
  // header is what demandUpload weighs against the free space before the body is read. An empty
  // key adds no header at all; such an upload is stored with a null key and is never recognised as
  // a repeat.
  const answer = await request(new URL(path, service.origin), {
    method: 'POST',
    headers: {
      cookie: who.cookie,
      'content-type': 'application/octet-stream',
      'x-file-name': encodeURIComponent(name),
      'x-file-size': String(bytes.length),
      ...(key && { 'idempotency-key': key }),
    },
    body: new Uint8Array(bytes),
  });
  const { data, error } = await answer.json();
  return { status: answer.status, file: data as CircleResourceFile, code: error?.code as string };
}

/**
 * Returns as soon as the headers are there. Who needs the transfer to run to its end must read the
 * body as well.
 */
const open = (who: BuiltTeacher, path: string, headers = {}) =>
  request(new URL(path, service.origin), { headers: { cookie: who.cookie, ...headers } });

test('a worksheet goes from draft to a colleague, seen by those alone who may see it', async () => {
  const { author, reader, manager, circleId } = await buildMembers();
  as(author);
  const { id } = await createCircleResource(circleId, fields);
  // Nothing is attached yet; the same call succeeds further down once the draft has a file.
  await expect(submitCircleResource(circleId, id)).rejects.toMatchObject({ status: 409 });
  const { file } = await upload(author, circleId, id);
  const content = circleResourceFileUrl(circleId, id, file.id);
  // Gives the statuses in the fixed order author, manager, reader, whoever is answered first. The
  // link stays the same throughout, so a changed result comes from the resource's status, which
  // demandReadable looks up at each request.
  const whoReads = async () => {
    const seen = await Promise.all([author, manager, reader].map(async (who) => (await open(who, content)).status));
    return seen.join(' ');
  };
  expect(await whoReads()).toBe('200 404 404');

  await submitCircleResource(circleId, id);
  // PENDING_REVIEW opens the file to managers, who could not see the draft; an ordinary member
  // still gets 404.
  expect(await whoReads()).toBe('200 200 404');
  as(manager);
  expect((await getCircleResourceModeration(circleId)).items).toMatchObject([{ id, files: [{ name: '练习.pdf' }] }]);
  await rejectCircleResource(circleId, id, '请去掉姓名');
  // The rejection has ended the waiting, so there is nothing left to approve until the author
  // submits again.
  await expect(approveCircleResource(circleId, id)).rejects.toMatchObject({ status: 409 });

  as(author);
  await updateCircleResource(circleId, id, { description: '三年级，已去掉姓名' });
  await updateCircleResource(circleId, id, {}); // another tab still shows the returned one
  // Editing has turned the rejected resource back into a draft, yet the reason stays, so the
  // author can still read what was asked of her.
  expect((await listMyCircleResources(circleId)).items).toMatchObject([
    { ...fields, description: '三年级，已去掉姓名', status: 'DRAFT', moderationReason: '请去掉姓名' },
  ]);
  await submitCircleResource(circleId, id);
  // holdOpen lets only DRAFT and REJECTED through, so nothing can be slipped in between submission
  // and approval.
  expect((await upload(author, circleId, id, { bytes: PIXEL })).status).toBe(409);
  as(manager);
  await approveCircleResource(circleId, id);
  expect(await whoReads()).toBe('200 200 200');

  as(reader);
  // The two searches differ in the category alone: the keyword is found in the title both times,
  // so the empty second list shows that both conditions must hold.
  expect((await listCircleResources(circleId, { keyword: '分数', category: 'WORKSHEET' })).items).toHaveLength(1);
  expect((await listCircleResources(circleId, { keyword: '分数', category: 'OTHER' })).items).toEqual([]);
  await expect(getCircleResourceModeration(circleId)).rejects.toMatchObject({ status: 403 });
  await reportCircleResource(circleId, id, { reason: 'COPYRIGHT', description: '' });
  as(manager);
  expect((await getCircleResourceModeration(circleId)).reports).toMatchObject([{ resourceTitle: '分数练习' }]);
  await takeDownCircleResource(circleId, id, '版权');
  // Taking down what is already down has to pass quietly, as when two managers press at once.
  await takeDownCircleResource(circleId, id, '版权');
  // REMOVED shuts out the author too, the one status in which her own file is not readable to her.
  expect(await whoReads()).toBe('404 404 404');
  // The queue lists only reports without a resolvedAt, so the takedown must have settled the
  // reader's report as well.
  expect(await getCircleResourceModeration(circleId)).toEqual({ items: [], reports: [] });
  as(author);
  expect((await listMyCircleResources(circleId)).items).toMatchObject([{ status: 'REMOVED', files: [] }]);
});

test('a manager publishes her own only when she says so', async () => {
  const { owner, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, owner, { status: 'PENDING_REVIEW' });
  as(owner);
  // The refusal must leave the resource waiting, or the confirmed approval after it would fail
  // too.
  await expect(approveCircleResource(circleId, id)).rejects.toMatchObject({ status: 409 });
  await approveCircleResource(circleId, id, true);
});

test('an upload that comes again is attached once; removed and chosen again it is there again', async () => {
  const { author, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, author);
  const key = 'circle-resource-1234';
  // The lock on the resource row makes the three writes take turns. The first stores the file; the
  // others find its key and hash in storeFile and answer with the same id.
  const sent = await Promise.all([1, 2, 3].map(() => upload(author, circleId, id, { key })));
  expect(new Set(sent.map(({ file }) => file.id)).size).toBe(1);
  const attached = () => service.db.$count(circleResourceFiles, eq(circleResourceFiles.resourceId, id));
  expect(await attached()).toBe(1);
  // Compares the whole table with the whole directory, so bytes left behind by a repeated upload
  // would show. A row inserted without bytes into the same database beforehand would upset this.
  const rows = await service.db.select({ id: fileObjects.id }).from(fileObjects);
  const kept = (await readdir(join(service.dataDir, 'files'))).filter((name) => name !== 'database');
  expect(kept.sort()).toEqual(rows.map((row) => row.id).sort());

  as(author);
  await deleteCircleResourceFile(circleId, id, sent[0]?.file.id ?? '');
  // The removal took the attachment and its key along, so the repeat finds nothing and is stored
  // anew. The next upload has the same key but other bytes: the hash differs, so it becomes a
  // second file.
  expect((await upload(author, circleId, id, { key })).status).toBe(200);
  expect((await upload(author, circleId, id, { key, bytes: PIXEL })).status).toBe(200);
  expect(await attached()).toBe(2);

  // Three new keys bring the draft from two files to five, which is full. Repeating the last key
  // still works, because demandUpload returns for a known key before it counts; an upload without
  // a key is counted and refused.
  for (const at of [3, 4, 5]) await upload(author, circleId, id, { key: `${key}${at}` });
  expect((await upload(author, circleId, id, { key: `${key}5` })).status).toBe(200);
  expect(await upload(author, circleId, id)).toMatchObject({ status: 409, code: 'TOO_MANY_FILES' });
});

test('what is not what its name says is refused, and ten uploads into the last free bytes never exceed them', async () => {
  const { author, circleId } = await buildMembers();
  const page = Buffer.from('<script>alert(1)</script>');
  const id = await buildResource(service.db, circleId, author);
  expect(await upload(author, circleId, id, { bytes: page, name: '图片.png' })).toMatchObject({ status: 415 });

  // Stands for a file without any bytes on disk. Its size may be 0 here because spaceOf sums the
  // sizes in circleResourceFiles, where the large figure goes.
  const bigId = await insertRow(service.db, fileObjects, {
    id: crypto.randomUUID(),
    kind: 'CIRCLE_RESOURCE',
    name: 'x',
    mime: 'x',
    size: 0,
    sha256: 'x',
  });
  // Leaves 3 × 20 + 1 = 61 bytes free. Three uploads bring that to 41, 21 and 1, and the fourth,
  // needing 20, no longer fits.
  const size = resourceLimits.circleBytes - 3 * PDF.length - 1;
  await service.db.insert(circleResourceFiles).values({ id: bigId, resourceId: id, circleId, size });
  // Ten separate drafts, so neither the lock on one resource nor the limit of files per resource
  // holds the uploads back. Only the lock on the circle's row in demandPlace keeps them from
  // counting the same free bytes.
  const drafts = await Promise.all(Array.from({ length: 10 }, () => buildResource(service.db, circleId, author)));
  const sent = await Promise.all(drafts.map((draft) => upload(author, circleId, draft)));
  expect(sent.filter(({ status }) => status === 200)).toHaveLength(3);
  expect(sent.filter(({ code }) => code === 'STORAGE_FULL')).toHaveLength(7);
});

test('only whole downloads by others count as reuse, a resumed one with its last part', async () => {
  const { author, reader, manager, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, author);
  const { file } = await upload(author, circleId, id);
  await service.db
    .update(circleResources)
    .set({ status: 'PUBLISHED', publishedAt: new Date() })
    .where(eq(circleResources.id, id));
  const link = circleResourceFileUrl(circleId, id, file.id, true);
  // Neither this preview nor the author's own download below may count: sendResourceFile records a
  // transfer only for a download of a published file by somebody else.
  const preview = await open(reader, circleResourceFileUrl(circleId, id, file.id));
  expect(preview.headers.get('content-disposition')).toMatch(/^inline/);
  expect(preview.headers.get('content-security-policy')).toBe('sandbox');
  expect((await open(author, link)).headers.get('content-disposition')).toMatch(/^attachment/);
  // The whole file and the part from byte 4 to the end each count as completed, which makes two.
  // The first four bytes alone count as nothing, not even as interrupted.
  for (const range of [undefined, 'bytes=0-3', 'bytes=4-']) {
    await (await open(reader, link, range ? { range } : {})).text();
  }
  as(manager);
  // The transfer is recorded when the reply ends, which may be after the client has its last byte,
  // so the figures are asked for repeatedly. Both completed rows share one resource, recipient and
  // author, hence 1 for the distinct counts and 2 for the completed ones.
  await expect
    .poll(() => getCircleResourceReuseMetrics(circleId, 7))
    .toMatchObject({
      contributionsReused: 1,
      otherMemberRecipients: 1,
      contributorsReused: 1,
      otherMemberCompleted: 2,
      transferInterrupted: 0,
      transferFailed: 0,
      collectionStartedAt: expect.any(String),
    });
});

const recommendationOf = (fileId: string) => ({
  fileId,
  rightsBasis: 'ORIGINAL' as const,
  rightsStatement: '本人独立编写，没有引用他人内容。',
  sourceNote: '本人的课堂练习',
  usageLicense: '教师可用于教学',
  attribution: '林老师',
  publicRightsConfirmed: true as const,
  privacyConfirmed: true as const,
});

test('a recommended document is a copy of its own, made once, and never public again after a withdrawal', async () => {
  const { author, manager, circleId } = await buildMembers();
  // Leaves the author signed in, and builds a fresh resource each time, so the withdrawal and the
  // takedown below start from the same published state.
  const recommend = async () => {
    const id = await buildResource(service.db, circleId, author);
    const { file } = await upload(author, circleId, id);
    await service.db.update(circleResources).set({ status: 'PUBLISHED' }).where(eq(circleResources.id, id));
    as(author);
    const body = recommendationOf(file.id);
    expect(await getPublicRecommendation(circleId, id)).toBeNull();
    const made = await createPublicRecommendation(circleId, id, body);
    // The same body again returns the first recommendation; a changed one is refused instead of
    // overwriting what was declared.
    expect(await createPublicRecommendation(circleId, id, body)).toEqual(made);
    await expect(createPublicRecommendation(circleId, id, { ...body, attribution: '别人' })).rejects.toMatchObject({
      status: 409,
    });
    const [row] = await listRecommendations(service.db, made.id);
    const publicId = row?.publicResourceId ?? '';
    expect(row).toMatchObject({ sourceAvailable: true, sourceSha256: createHash('sha256').update(PDF).digest('hex') });
    await service.db.update(publicResources).set({ status: 'PUBLISHED' }).where(eq(publicResources.id, publicId));
    expect(await getPublicRecommendation(circleId, id)).toMatchObject({
      publicSlug: expect.stringMatching(/^r-\w{32}$/),
    });
    // The starting point for both endings: without it, a false later on would not prove that the
    // withdrawal or takedown caused it.
    expect(await mayBePublished(service.db, publicId)).toBe(true);
    return { id, made, publicId };
  };

  const withdrawn = await recommend();
  await withdrawPublicRecommendation(circleId, withdrawn.id, withdrawn.made.id);
  expect(await getPublicRecommendation(circleId, withdrawn.id)).toMatchObject({
    status: 'WITHDRAWN',
    publicStatus: 'OFFLINE',
    publicSlug: null,
  });
  expect(await mayBePublished(service.db, withdrawn.publicId)).toBe(false);

  // Here the author withdraws nothing herself; a manager's takedown of the source must be enough
  // to bar the public copy.
  const takenDown = await recommend();
  as(manager);
  await takeDownCircleResource(circleId, takenDown.id, '有误');
  expect(await mayBePublished(service.db, takenDown.publicId)).toBe(false);
});

test.each([
  ['a script', { bytes: Buffer.from('%PDF-1.7 /S /JavaScript') }, '文件含有脚本'],
  ['the name of a program', { name: '练习.hta' }, '文件内容与扩展名不一致'],
])('a document with %s is not recommended to the public', async (_, sent, reason) => {
  const { author, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, author);
  // Both documents are accepted as attachments within the circle. Only the step to the public
  // refuses them.
  const { file } = await upload(author, circleId, id, sent);
  await service.db.update(circleResources).set({ status: 'PUBLISHED' }).where(eq(circleResources.id, id));
  as(author);
  await expect(createPublicRecommendation(circleId, id, recommendationOf(file.id))).rejects.toThrow(reason);
  expect(await getPublicRecommendation(circleId, id)).toBeNull();
});

test('the files of what was withdrawn count for 30 days and then go', async () => {
  const { author, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, author);
  await upload(author, circleId, id);
  as(author);
  await submitCircleResource(circleId, id);
  await withdrawCircleResource(circleId, id);
  await withdrawCircleResource(circleId, id);
  // Closed a moment ago, so still within the 30 days: the file stays and keeps using up the
  // circle's space.
  await purgeClosedResources(service.db);
  expect((await listMyCircleResources(circleId)).quota.usedBytes).toBe(PDF.length);
  const closedAt = new Date(Date.now() - 31 * 86_400_000);
  await service.db.update(circleResources).set({ closedAt }).where(eq(circleResources.id, id));
  await purgeClosedResources(service.db);
  const { items, quota } = await listMyCircleResources(circleId);
  // An empty list, not undefined, shows that the resource itself is still there. The purge deletes
  // the row of a withdrawn resource only when its author's account is DELETED; otherwise just the
  // files go.
  expect([items[0]?.files, quota.usedBytes]).toEqual([[], 0]);
});

test('who has left the circle still takes her document back from the public, and can do nothing else there', async () => {
  const { author, reader, owner, circleId } = await buildMembers();
  const id = await buildResource(service.db, circleId, author);
  const { file } = await upload(author, circleId, id);
  await service.db.update(circleResources).set({ status: 'PUBLISHED' }).where(eq(circleResources.id, id));
  as(author);
  const made = await createPublicRecommendation(circleId, id, recommendationOf(file.id));
  as(owner);
  await removeCircleMember(circleId, await publicIdOf(service.db, author));
  // She is now out of the circle and the circle is closed, so whatever still works for her depends
  // on neither.
  await service.db.update(organizations).set({ status: 'CLOSED' }).where(eq(organizations.id, circleId));

  as(reader);
  // Answers 404 although the reader is a member who was never removed: only the author gets to
  // know that a recommendation exists.
  await expect(withdrawPublicRecommendation(circleId, id, made.id)).rejects.toMatchObject({ status: 404 });
  expect(await fetchRecommended()).toEqual([]);
  as(author);
  await expect(listMyCircleResources(circleId)).rejects.toMatchObject({ status: 404 });
  expect(await fetchRecommended()).toEqual([{ ...made, title: '分数练习', circleId, resourceId: id }]);
  await withdrawPublicRecommendation(circleId, id, made.id);
  // The withdrawn entry stays in her list with its new status instead of vanishing.
  expect(await fetchRecommended()).toMatchObject([{ status: 'WITHDRAWN', publicStatus: 'OFFLINE' }]);
});

test('the files of a draft go 30 days after its author has left, unless she is back', async () => {
  const { author, reader, owner, circleId } = await buildMembers();
  const ids = [];
  for (const who of [author, reader]) {
    const id = await buildResource(service.db, circleId, who);
    await upload(who, circleId, id);
    ids.push(id);
    as(owner);
    await removeCircleMember(circleId, await publicIdOf(service.db, who));
  }
  const filesOf = (id = '') => service.db.$count(circleResourceFiles, eq(circleResourceFiles.resourceId, id));
  // Both have only just left, so their drafts are still within the 30 days.
  await purgeClosedResources(service.db);
  expect(await Promise.all(ids.map(filesOf))).toEqual([1, 1]);

  const isOfCircle = eq(organizationMembers.organizationId, circleId);
  // Sets the date for everybody in the circle, the owner and manager included. That does them no
  // harm, since the purge also requires a membership that is not ACTIVE.
  await service.db
    .update(organizationMembers)
    .set({ leftAt: new Date(Date.now() - 31 * 86_400_000) })
    .where(isOfCircle);
  as(reader);
  await applyToCircle(circleId);
  as(owner);
  await decideCircleApplication(circleId, await publicIdOf(service.db, reader), true);
  await purgeClosedResources(service.db);
  // In the order of ids: the author stayed away and loses her file, while the reader is ACTIVE
  // again and keeps hers.
  expect(await Promise.all(ids.map(filesOf))).toEqual([0, 1]);
});
