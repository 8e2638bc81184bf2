/*
 * Checks a link to a published duty template and turns the resource it names into a
 * DutyResourceTemplate. checkDutyTemplate tests slug and revision id, fetches the resource by slug
 * and leaves the answer to readTemplate, whose null becomes one message for every kind of
 * mismatch.
 */
import { isRecord } from '#core/is-record.ts';
import type { DutyLayout, DutyTemplate } from '../contract/duty-roster.ts';
import { dutyRequest } from './duty-rosters.ts';

/** The template of a resource's published revision, as a link to this page names it. */
export interface DutyResourceTemplate extends DutyTemplate {
  resourceId: string;
  revisionId: string;
  slug: string;
  title: string;
}

const SLUG = /^r-[0-9a-f]{32}$/;
/**
 * A UUID in lower case with version digit 1 to 8 and variant 8, 9, a or b; upper case fails.
 */
const ID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

const isText = (value: unknown): value is string => typeof value === 'string';
const isFilledText = (value: unknown) => isText(value) && value !== '';

/** Fails when the revision is no longer the published one, or holds no template. */
export async function checkDutyTemplate(
  slug: string,
  revisionId: string,
  signal?: AbortSignal,
): Promise<DutyResourceTemplate> {
  // Tested before the request, so a malformed slug never gets into the path, which is built
  // without encoding.
  if (!SLUG.test(slug) || !ID.test(revisionId)) throw new Error('值日模板链接无效，请返回资源中心重新打开。');
  const resource = await dutyRequest(`/api/kelvo/v1/public-resources/${slug}`, { signal });
  const template = readTemplate(resource, slug, revisionId);
  if (!template) throw new Error('模板已更新或下架，请返回资源页查看当前版本。');
  return template;
}

/**
 * Each step narrows unknown a little further, so the order counts: a field is read only once its
 * parent is known to be a record.
 */
function readTemplate(resource: unknown, slug: string, revisionId: string): DutyResourceTemplate | null {
  if (!isRecord(resource) || !isText(resource.id) || !ID.test(resource.id) || resource.slug !== slug) return null;
  const { revision } = resource;
  if (!isRecord(revision) || revision.id !== revisionId || !isText(revision.title)) return null;
  const template = revision.toolTemplate;
  if (!isRecord(template) || template.kind !== 'DUTY_ROSTER' || template.schemaVersion !== 1) return null;
  const { cycleDays, layout } = template;
  // Whole numbers from 1 to 7 pass; 8, 2.5 and '5' do not.
  if (typeof cycleDays !== 'number' || !Number.isInteger(cycleDays) || cycleDays < 1 || cycleDays > 7) return null;
  if (!isRecord(layout) || !isText(layout.rules) || !isText(layout.remarks)) return null;
  if (!Array.isArray(layout.tasks) || layout.tasks.length === 0 || !layout.tasks.every(isFilledText)) return null;
  if (!Array.isArray(layout.cellNotes)) return null;
  return { resourceId: resource.id, revisionId, slug, title: revision.title, cycleDays, layout: layout as DutyLayout };
}
