/*
 * Gives the cycle and layout of a resource's duty template to a caller who names both resource and
 * revision, and answers with a conflict once that revision is no longer the published one.
 */
import { and, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import { conflict } from '#service/fail.ts';
import { dutyTemplateMapping } from '../../contract/public-resources.ts';
import { publishedResources } from './public-resources.ts';
import { publicResourceRevisions, publicResources } from './tables.ts';

/** The empty duty roster of a resource, as long as this revision is the published one. */
export async function readDutyTemplate(db: Db, { resourceId, revisionId }: { resourceId: string; revisionId: string }) {
  const isNamed = and(eq(publicResources.id, resourceId), eq(publicResourceRevisions.id, revisionId));
  const [published] = await publishedResources(db, isNamed);
  // A missing row gives undefined here, so it fails the parse just as a revision without a
  // template does.
  const template = z.safeParse(dutyTemplateMapping, published?.revision.toolTemplate);
  if (!template.success) return conflict('模板已更新或下架，请返回资源页查看当前版本。');
  const { cycleDays, layout } = template.data;
  return { cycleDays, layout };
}
