/*
 * Fills the database with example resources and offers helpers that put a published revision in
 * place without going through review. `publishTable` stores a spreadsheet with `keepTable`,
 * publishes a revision with `publishRevision` and then ties the two together.
 * `samplePublicResources` builds on these for two published tables, a topic that lists them and a
 * returned resource.
 */
import { createHash, randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import { eq } from 'drizzle-orm';
import { XLSX } from '#core/files/office-types.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fileObjects } from '#service/tables.ts';
import type { DutyTemplateMapping, RevisionTexts } from '../../contract/public-resources.ts';
import { beginResource } from './public-resources.ts';
import { contentTopics, publicResourceFiles, publicResourceRevisions, publicResources } from './tables.ts';

type Texts = Pick<RevisionTexts, 'title'> & Partial<RevisionTexts>;
type Template = { toolTemplate?: DutyTemplateMapping; toolTemplateFileId?: string };
/** Without an id a new resource begins. */
type Place = { resourceId?: string; revisionNo?: number };

/** A revision as its review leaves it: everybody sees it. */
export async function publishRevision(db: Db, texts: Texts & Template, { resourceId, revisionNo = 1 }: Place = {}) {
  const id = resourceId ?? randomUUID();
  // The resource and its revision point at each other, so the resource is inserted first, without
  // pointers, and receives them once the revision has an id.
  if (!resourceId) await db.insert(publicResources).values({ id });
  const revisionId = await insertRow(db, publicResourceRevisions, {
    ...texts,
    reviewState: 'APPROVED',
    publishedAt: new Date(),
    resourceId: id,
    revisionNo,
  });
  // One revision is both the working and the published one here, as after an approval. The slug is
  // generated by the database, so it has to be read back.
  const [published] = await db
    .update(publicResources)
    .set({ status: 'PUBLISHED', revisionId, publishedRevisionId: revisionId })
    .where(eq(publicResources.id, id))
    .returning({ slug: publicResources.slug });
  return { id, slug: published?.slug as string, revisionId };
}

/** The same with a blank table to download. */
export async function publishTable(
  db: Db,
  filesFolder: string,
  { rows, toolTemplate, ...texts }: Texts & Template & { rows: string[][] },
  place?: Place,
) {
  // The file comes first because the template needs its id; its row in `publicResourceFiles` comes
  // last because that needs the revision's id.
  const fileId = await keepTable(db, filesFolder, `${texts.title}.xlsx`, rows);
  // Without a mapping this is undefined, and spreading it below adds nothing, so the file id isn't
  // set either.
  const template = toolTemplate && { toolTemplate, toolTemplateFileId: fileId };
  const published = await publishRevision(db, { ...texts, ...template }, place);
  await db.insert(publicResourceFiles).values({ id: fileId, revisionId: published.revisionId, kind: 'ORIGINAL' });
  return { ...published, fileId };
}

/** A spreadsheet as somebody has uploaded it. */
export async function keepTable(db: Db, filesFolder: string, name: string, rows: string[][], kind = 'PUBLIC_RESOURCE') {
  const id = randomUUID();
  const sheet = utils.aoa_to_sheet(rows);
  const bytes: Buffer = write({ SheetNames: ['表格'], Sheets: { 表格: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  await mkdir(filesFolder, { recursive: true });
  // On disk the file is named by its bare id; the readable name is kept in `fileObjects` alone.
  // Size and hash are taken from the same buffer that is written, so they agree with the file.
  await writeFile(join(filesFolder, id), bytes);
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  await db.insert(fileObjects).values({ id, name, mime: XLSX, size: bytes.length, sha256, kind });
  return id;
}

/**
 * Used for the rows of the sheet and for the layout of its mapping, so that the two agree.
 */
const tasks = ['扫地', '拖地', '擦黑板', '倒垃圾', '整理讲台', '关灯关窗'];
const rules = '先扫后拖；工具用完放回原处。';

export async function samplePublicResources(db: Db, filesFolder: string) {
  const common = { attribution: '课岚网教研组', usageLicense: '可在本校教学和班级管理中自由使用、修改。' };
  const contacts = await publishTable(db, filesFolder, {
    ...common,
    title: '家校联系记录表',
    category: 'FAMILY_CONTACT',
    summary: '每次联系留一行：谈了什么，下一步做什么。',
    fieldSummary: '日期、联系主题、沟通方式、后续事项、跟进日期、备注',
    rows: [['日期', '联系主题', '沟通方式', '后续事项', '跟进日期', '备注']],
  });
  // The sheet has eight rows: a header with the item and five days, six tasks with their day cells
  // left blank, and the rules. `cycleDays` matches the five day columns.
  const roster = await publishTable(db, filesFolder, {
    ...common,
    title: '五天值日表',
    summary: '周一至周五的班级卫生值日表，可以打印，也可以在线安排学生。',
    fieldSummary: '事项、周一至周五、规则',
    usageSteps: '1. 下载后填写姓名，或选择在线使用。\n2. 每周一张贴在教室。',
    rows: [['事项', '周一', '周二', '周三', '周四', '周五'], ...tasks.map((task) => [task]), ['规则', rules]],
    toolTemplate: {
      kind: 'DUTY_ROSTER',
      schemaVersion: 1,
      cycleDays: 5,
      layout: { tasks, rules, remarks: '', cellNotes: [] },
    },
  });

  // The resource ids exist only after both tables have been published.
  const topic = {
    title: '开学准备',
    summary: '开学第一周要用的表格，下载后即可打印。',
    resourceIds: [roster.id, contacts.id],
  };
  // Draft and published columns get the same values, so the topic starts with no unpublished
  // changes.
  await db.insert(contentTopics).values({
    status: 'PUBLISHED',
    draftTitle: topic.title,
    draftSummary: topic.summary,
    draftResourceIds: topic.resourceIds,
    publishedTitle: topic.title,
    publishedSummary: topic.summary,
    publishedResourceIds: topic.resourceIds,
  });
  await beginResource(db, {
    ...common,
    title: '班会记录表',
    category: 'CLASS_ACTIVITY',
    summary: '每次班会一页：主题、经过、学生的话、后续。',
    reviewState: 'REJECTED',
    reviewReason: '请补充一张空白表格的预览图。',
  });
}
