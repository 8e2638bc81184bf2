/*
 * Runs the console's content client against a test service and follows resources and topics from
 * draft through review to publication and offline, along with file checks, teachers'
 * recommendations and the figures. One service, one editor and one administrator serve all the
 * tests. Who is signed in is shared state: each test begins as the editor, a decision leaves the
 * administrator signed in, and a test switches back by hand where the editor has to act next.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { CFB, utils, write } from '@e965/xlsx';
import { eq } from 'drizzle-orm';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { createPublicRecommendation, withdrawPublicRecommendation } from '#community/client/circle-resources.ts';
import { publicResourceVisits } from '#community/service/public-resources/tables.ts';
import { circleResourceFiles } from '#community/service/tables.ts';
import { buildCircle, buildResource } from '#community/service/testing.ts';
import { buildTeacher, openBrowser, signInAs } from '#core/service/testing.ts';
import { auditEvents } from '#service/tables.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import {
  createContentTopic,
  createPublicResource,
  createPublicResourceRevision,
  getPublicResource,
  getPublicResourceMetrics,
  getPublicSubmission,
  listPublicResources,
  listTopicEligibleResources,
  offlineContentTopic,
  offlinePublicResource,
  publicResourceFileAddress,
  publishContentTopic,
  reviewPublicResource,
  savePublicResourceDutyTemplate,
  submitPublicResource,
  updateContentTopic,
  updatePublicResource,
  uploadPublicResourceFile,
} from '../../client/content-api.ts';
import type { DutyTemplateMapping, PublicResource } from '../../contract/public-resources.ts';
import { listAuditEvents } from '../security/audit-events.ts';
import { type BuiltOperator, buildOperator } from '../testing.ts';
import { keepTable, publishRevision } from './sample.ts';
import { publicResourceDeliveries } from './tables.ts';

const service = runTestService();
let editor: BuiltOperator;
let admin: BuiltOperator;

beforeAll(async () => {
  editor = await buildOperator(service.db, 'operator');
  admin = await buildOperator(service.db, 'admin');
});
beforeEach(() => signInAs(service, editor));

/**
 * Makes a workbook of one sheet. An xlsx file is a zip archive, so a change can open the bytes,
 * add a part and zip them again.
 */
const table = (rows: string[][], change?: (archive: ReturnType<typeof CFB.read>) => void) => {
  const bytes = write(
    { SheetNames: ['表'], Sheets: { 表: utils.aoa_to_sheet(rows) } },
    { type: 'buffer', bookType: 'xlsx' },
  );
  if (!change) return bytes;
  const archive = CFB.read(bytes, { type: 'buffer' });
  change(archive);
  return CFB.write(archive, { fileType: 'zip', type: 'buffer' }) as Buffer;
};
/**
 * A string becomes its UTF-8 bytes, which lets the PDF cases below be written as plain text.
 */
const file = (bytes: string | Buffer, name: string) => new File([new Uint8Array(Buffer.from(bytes))], name);
/**
 * A header row and two tasks with their days left blank: two days, as the mapping's cycleDays
 * says.
 */
const roster = [['事项', '周一', '周二'], ['扫地'], ['擦黑板']];
/**
 * The cell note is for 拖地, a task that no caller passes. It has no row to belong to, and the
 * roster test expects it to be gone after saving.
 */
const mapping = (tasks: string[]): DutyTemplateMapping => ({
  kind: 'DUTY_ROSTER',
  schemaVersion: 1,
  cycleDays: 2,
  layout: { tasks, rules: '', remarks: '', cellNotes: [{ task: '拖地', weekday: 1, text: '先扫后拖' }] },
});

/**
 * Each call creates another resource, so two calls never share a row version.
 */
const draft = async () =>
  uploadPublicResourceFile(
    await createPublicResource('值日表', 'DAILY_CLASS'),
    file(table(roster), '值日表.xlsx'),
    'ORIGINAL',
    '',
  );

/** As an administrator, who then stays signed in. */
async function decide(resource: PublicResource, decision: 'APPROVE' | 'REJECT' = 'APPROVE', isConfirmed = false) {
  signInAs(service, admin);
  // The proof names the revision, so it does not serve for a later revision of the same resource.
  // Taking down, below, names the resource itself.
  const proof = await admin.prove('platform.content.review', resource.revision.id);
  return reviewPublicResource(resource, decision, '内容不完整', proof, isConfirmed);
}
/**
 * Needs the administrator signed in already, since a proof holds only for the user and the sign-in
 * it was issued to.
 */
async function takeDown(resource: PublicResource) {
  const proof = await admin.prove('platform.content.offline', resource.id);
  return offlinePublicResource(resource, '含有学生姓名', proof);
}
/**
 * Asks with the administrator's cookie, whoever is signed in for the client functions at that
 * moment.
 */
const statusOf = async (path: string) => (await openBrowser(service.origin, admin.cookie)('GET', path)).status;

test('one prepares a document, another approves it: public at once, and offline at once with a draft to correct it', async () => {
  // The fields come from a second draft, together with a review state that the editor may not
  // choose; the cast gets it past the type check. The title must be taken over and the state must
  // stay DRAFT.
  const written = await updatePublicResource(await draft(), {
    ...(await draft()).revision,
    title: '五天值日表',
    reviewState: 'APPROVED',
  } as never);
  expect(written.revision).toMatchObject({ title: '五天值日表', reviewState: 'DRAFT' });
  const submitted = await submitPublicResource(written);
  // Submitting locks the revision, so the text cannot change under the administrator who reviews
  // it.
  await expect(updatePublicResource(submitted, submitted.revision)).rejects.toThrow('不能再修改');

  const rejected = await decide(submitted, 'REJECT');
  expect(rejected).toMatchObject({
    status: 'DRAFT',
    revision: { reviewState: 'REJECTED', reviewReason: '内容不完整' },
  });
  // Without this switch the administrator would submit the resource herself, and her approval
  // would be refused as one of her own work.
  signInAs(service, editor);
  const published = await decide(await submitPublicResource(rejected));
  // The approval clears the reason that the rejection had left on the same revision.
  expect(published).toMatchObject({ status: 'PUBLISHED', revision: { reviewState: 'APPROVED', reviewReason: '' } });
  const address = `/api/kelvo/v1/public-resources/files/${published.files[0]?.id}/content`;
  expect([await statusOf(`/resources/${published.slug}`), await statusOf(address)]).toEqual([200, 200]);

  const offline = await takeDown(published);
  expect([await statusOf(`/resources/${published.slug}`), await statusOf(address)]).toEqual([404, 404]);
  // Taking offline opens revision 2 as a draft with the title and file of the published one, so
  // the correction does not start from nothing.
  expect(offline).toMatchObject({
    status: 'OFFLINE',
    offlineReason: '含有学生姓名',
    revision: { revisionNo: 2, reviewState: 'DRAFT', title: '五天值日表' },
    files: [{ name: '值日表.xlsx', status: 'READY' }],
  });
  // The draft's file can still be read through the console, though the public address of the
  // published one now answers 404.
  expect(await statusOf(publicResourceFileAddress(offline.files[0]?.id ?? ''))).toBe(200);
  const isOfflining = eq(auditEvents.action, 'platform.content.offline');
  expect(await service.db.select().from(auditEvents).where(isOfflining)).toMatchObject([
    { target: published.id, reason: '含有学生姓名', details: { result: 'success' } },
  ]);
  // The table keeps the reason in its own column, while the list shows it within the metadata,
  // beside the result.
  expect((await listAuditEvents(service.db, { limit: 1, offset: 0 })).events).toMatchObject([
    { target: published.id, metadata: { result: 'success', reason: '含有学生姓名' } },
  ]);
});

test('a review needs a document, a proof for this very revision, and a word from who reviews her own work', async () => {
  // A resource without a file can be submitted; it is the approval that refuses it.
  const empty = await submitPublicResource(await createPublicResource('空', 'OTHER'));
  await expect(decide(empty)).rejects.toThrow('还没有可用的文档原件');

  // The administrator is still signed in from the decision above, so she drafts and submits this
  // one herself, which the next refusal depends on.
  const own = await submitPublicResource(await draft());
  await expect(decide(own)).rejects.toThrow('本人编辑或提交');
  const other = await admin.prove('platform.content.review', empty.revision.id);
  // Her own work is confirmed with true here, so that the refusal comes from the proof, which was
  // issued for the other revision.
  await expect(reviewPublicResource(own, 'APPROVE', '', other, true)).rejects.toMatchObject({ code: 'PROOF_EXPIRED' });
  // The refused attempts must leave the row version alone, or the approval at the end would fail
  // as a conflict.
  expect(await getPublicResource(own.id)).toMatchObject({ status: 'DRAFT', rowVersion: own.rowVersion });
  await expect(submitPublicResource({ ...own, rowVersion: 1 })).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  expect((await decide(own, 'APPROVE', true)).status).toBe('PUBLISHED');
});

test('a file takes the place of the earlier one of its name', async () => {
  const resource = await draft();
  const preview = await uploadPublicResourceFile(resource, file(PIXEL, '值日表.png'), 'PREVIEW', '空白值日表');
  const again = await uploadPublicResourceFile(preview, file(table([['事项']]), '值日表.xlsx'), 'ORIGINAL', '');
  expect(again.files.map(({ name }) => name)).toEqual(['值日表.png', '值日表.xlsx']);
  // The replaced file's old id leads nowhere, even for the administrator.
  expect(await statusOf(publicResourceFileAddress(resource.files[0]?.id ?? ''))).toBe(404);
});

// Each case gives a name, the file sent and what the refusal must say. The content is checked as
// well as the name: a workbook called a.pdf is refused, and so is a picture, although it may serve
// as a preview. In a PDF name #61 is the code for the letter a, so J#61vaScript reads as
// JavaScript. The damaged workbook has lost its last nine bytes, where a zip archive keeps its
// closing record; any message will do there.
test.each<[string, File, RegExp]>([
  [
    'an object within',
    file(
      table(roster, (archive) => CFB.utils.cfb_add(archive, 'xl/embeddings/a.bin', Buffer.from('x'))),
      'a.xlsx',
    ),
    /内嵌/,
  ],
  ['another type than named', file(table(roster), 'a.pdf'), /扩展名/],
  ['a picture', file(PIXEL, 'a.png'), /文档原件只收/],
  ['a PDF with a password', file('%PDF-1.7\ntrailer << /Encrypt 5 0 R >>', 'a.pdf'), /密码/],
  ['a PDF with a script', file('%PDF-1.7\n<< /S /JavaScript /JS (app.alert) >>', 'a.pdf'), /脚本/],
  ['a PDF that spells it in codes', file('%PDF-1.7\n<< /S /J#61vaScript /JS (app.alert) >>', 'a.pdf'), /脚本/],
  ['a damaged one', file(table(roster).subarray(0, -9), 'a.xlsx'), /./],
])('%s is refused as a document', async (_, sent, says) => {
  const resource = await createPublicResource('值日表', 'OTHER');
  await expect(uploadPublicResourceFile(resource, sent, 'ORIGINAL', '')).rejects.toThrow(says);
  // A refused upload does not raise the row version, so the copy the editor holds stays current.
  expect((await getPublicResource(resource.id)).rowVersion).toBe(resource.rowVersion);
});

test('a blank table becomes a duty roster, which follows into the next revision', async () => {
  const resource = await draft();
  const fileId = resource.files[0]?.id as string;
  // Both saves send the same resource with the same row version, so the second works only if the
  // refused first one changed nothing.
  const save = (tasks: string[]) => savePublicResourceDutyTemplate(resource, fileId, mapping(tasks));
  // The tasks must follow the rows of the sheet. Row 1 is the header and row 2 holds 扫地, but 擦黑板
  // is given first, so the message names row 2.
  await expect(save(['擦黑板', '扫地'])).rejects.toThrow('第 2 行');
  const mapped = await save(['扫地', '擦黑板']);
  expect(mapped.revision).toMatchObject({ toolTemplateFileId: fileId, toolTemplate: { layout: { cellNotes: [] } } });

  const published = await decide(await submitPublicResource(mapped));
  signInAs(service, editor);
  const next = await createPublicResourceRevision(published);
  expect(next).toMatchObject({ status: 'PUBLISHED', revision: { revisionNo: 2, reviewState: 'DRAFT' } });
  // The new revision has a file with an id of its own, and the template must point to that one
  // instead of the file of the published revision.
  expect(next.revision.toolTemplateFileId).toBe(next.files[0]?.id);
  expect(next.files[0]?.id).not.toBe(fileId);

  const replaced = await uploadPublicResourceFile(next, file(table([['张三']]), '值日表.xlsx'), 'ORIGINAL', '');
  // The new table no longer matches the roster taken from the old one. Upload and submission still
  // pass; the approval stops it.
  await expect(decide(await submitPublicResource(replaced))).rejects.toThrow('重新核对');
  // After the refused approval the resource still waits for review, and it is listed so although
  // its first revision is public.
  expect((await listPublicResources(0, 'PENDING_REVIEW')).items.map(({ id }) => id)).toContain(resource.id);
});

test('a topic shows its approved version, without what has been taken offline', async () => {
  const [first, second] = [
    await publishRevision(service.db, { title: '100%家访' }),
    await publishRevision(service.db, { title: '家访' }),
  ];
  // The search finds '0%家' as written within '100%家访'. The comparison also holds each item to its
  // id and title.
  expect((await listTopicEligibleResources(0, '0%家')).items).toEqual([
    { id: first.id, revision: { title: '100%家访' } },
  ]);
  // The resource created second is put first, so the checks below can tell the chosen order from
  // the order of creation.
  const fields = {
    title: '开学准备',
    summary: '开学第一周要用的表格',
    position: 2,
    resourceIds: [second.id, first.id],
  };
  const topic = await updateContentTopic(await createContentTopic('开学'), fields);

  signInAs(service, admin);
  // Publishes the draft unless it is given a later copy of the topic; the proof is for the topic's
  // id, and each call gets a new one.
  const publish = async (known = topic) =>
    publishContentTopic(known, await admin.prove('platform.content.review', topic.id), false);
  const published = await publish();
  expect(published).toMatchObject({ status: 'PUBLISHED', publishedResourceIds: [second.id, first.id] });
  const page = `/resources/topics/${topic.slug}`;
  const read = async (path: string) => (await fetch(new URL(path, service.origin))).text();
  expect(await read('/resources/')).toContain('开学准备');
  // Matches only if a 家访 stands somewhere before 100%家访, as the chosen order demands.
  expect(await read(page)).toMatch(/家访[\s\S]*100%家访/);

  await takeDown(await getPublicResource(first.id));
  expect(await read(page)).not.toContain('100%');
  // Taking the resource down raised the topic's row version by one, so the copy from before is
  // refused. The offline call below adds that one by hand.
  await expect(publish(published)).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  const proof = await admin.prove('platform.content.offline', topic.id);
  await offlineContentTopic({ ...published, rowVersion: published.rowVersion + 1 }, proof, '学期已经结束');
  expect(await statusOf(page)).toBe(404);
});

test('what a teacher recommends out of her circle is published only as long as she stands by it', async () => {
  const { db, dataDir } = service;
  const { owner, circleId } = await buildCircle(db);
  const resourceId = await buildResource(db, circleId, owner, { status: 'PUBLISHED', title: '分数练习' });
  // The id under which the workbook is kept also goes into the circle's file row and the
  // recommendation, which ties the three together.
  const id = await keepTable(db, join(dataDir, 'files'), '分数练习.xlsx', [['题目']], 'CIRCLE_RESOURCE');
  await db.insert(circleResourceFiles).values({ id, resourceId, circleId, size: 1 });
  signInAs(service, owner);
  const recommended = await createPublicRecommendation(circleId, resourceId, {
    fileId: id,
    rightsBasis: 'ORIGINAL',
    rightsStatement: '本人独立编写，没有引用他人内容。',
    sourceNote: '本人的课堂练习',
    usageLicense: '教师可用于教学',
    attribution: '林老师',
    publicRightsConfirmed: true,
    privacyConfirmed: true,
  });

  signInAs(service, editor);
  const submission = await getPublicSubmission(recommended.id);
  expect(submission).toMatchObject({ title: '分数练习', sourceAvailable: true, attribution: '林老师' });
  // The recommendation already has a public resource behind it, which the editor submits like one
  // of her own.
  const candidate = await submitPublicResource(await getPublicResource(submission.publicResourceId));
  signInAs(service, owner);
  await withdrawPublicRecommendation(circleId, resourceId, recommended.id);
  signInAs(service, editor);
  expect((await getPublicSubmission(recommended.id)).sourceAvailable).toBe(false);
  // Withdrawn between submission and review, the source is checked again at approval. The resource
  // is read afresh, so a stale version cannot be the cause of the refusal.
  await expect(decide(await getPublicResource(candidate.id))).rejects.toThrow('校内来源已撤回');
});

test('the figures count browsers and accounts, and who came back on the seventh day', async () => {
  const { db } = service;
  const { id: resourceId, revisionId } = await publishRevision(db, { title: '家访表' });
  const { userId } = await buildTeacher(db);
  // All visits share this id, so two DETAIL rows still count as one visitor.
  const visitorId = randomUUID();
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);
  // The visit lies 60 minutes back, and back is how many minutes later she returned: 5 puts the
  // return 55 minutes ago, 45 puts it 15 minutes ago. Without back there are no return fields.
  const visit = (kind: 'DETAIL' | 'AUTH_PROMPT', back?: number) => ({
    id: randomUUID(),
    visitorId,
    kind,
    resourceId,
    at: minutesAgo(60),
    ...(back !== undefined && { returnedAt: minutesAgo(60 - back), returnedUserId: userId }),
  });
  await db
    .insert(publicResourceVisits)
    .values([visit('DETAIL'), visit('DETAIL'), visit('AUTH_PROMPT', 5), visit('AUTH_PROMPT', 45)]);
  const before = await getPublicResourceMetrics(7);
  expect(before).toMatchObject({
    detailVisitors: 1,
    authPromptVisitors: 1,
    authReturnedVisitors: 1,
    authReturnedNewVisitors: 1,
  });

  const DAY = 24 * 60;
  // The default applies only when the outcome is left out; a null that is passed stays null and
  // marks a delivery with no outcome.
  const delivery = (days: number, outcome: 'COMPLETED' | null = 'COMPLETED') =>
    ({ resourceId, revisionId, userId, startedAt: minutesAgo(days * DAY), outcome }) as const;
  // The first delivery was 9 days ago and the next 2 days ago, exactly seven days later, so one
  // user of one came back. The third, without an outcome, is the one counted as interrupted.
  await db.insert(publicResourceDeliveries).values([delivery(9), delivery(2), delivery(1, null)]);
  const after = await getPublicResourceMetrics(7);
  // Taken as a difference, so it holds whatever number was interrupted before.
  expect(after.transferInterrupted - before.transferInterrupted).toBe(1);
  expect(after.deliveryRetention?.d7).toMatchObject({ state: 'COMPLETE', rate: 1, denominator: 1, returnedUsers: 1 });
  // Only 9 days have passed since the first delivery, so the thirtieth day is still to come.
  expect(after.deliveryRetention?.d30.state).toBe('OBSERVING');
});
