import * as z from 'zod/mini';
import { dutyLayout, MOST_CYCLE_DAYS } from '#class_org/contract/duty-roster.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const publicCategories = {
  DAILY_CLASS: '日常班务',
  WORK_PLAN: '工作计划',
  FAMILY_CONTACT: '家校联系',
  CLASS_ACTIVITY: '班级活动',
  OTHER: '其他',
};
export const schoolStages = { GENERAL: '通用', PRIMARY: '小学', MIDDLE: '初中', HIGH: '高中' };

const keysOf = <Labels extends object>(labels: Labels) => Object.keys(labels) as (keyof Labels)[];

/** How long each text of a revision may be. */
export const REVISION_TEXT_LIMITS = {
  title: 60,
  attribution: 150,
  summary: 300,
  fieldSummary: 500,
  usageSteps: 1000,
  sourceNote: 500,
  usageLicense: 500,
  changeNote: 300,
};

/** What editors write of a revision. Whatever else comes with it is dropped: its review, its template. */
export const revisionTexts = z.object({
  title: trimmedText(REVISION_TEXT_LIMITS.title),
  category: z.enum(keysOf(publicCategories)),
  schoolStage: z.enum(keysOf(schoolStages)),
  attribution: trimmedText(REVISION_TEXT_LIMITS.attribution, 0),
  summary: trimmedText(REVISION_TEXT_LIMITS.summary, 0),
  fieldSummary: trimmedText(REVISION_TEXT_LIMITS.fieldSummary, 0),
  usageSteps: trimmedText(REVISION_TEXT_LIMITS.usageSteps, 0),
  sourceNote: trimmedText(REVISION_TEXT_LIMITS.sourceNote, 0),
  usageLicense: trimmedText(REVISION_TEXT_LIMITS.usageLicense, 0),
  changeNote: trimmedText(REVISION_TEXT_LIMITS.changeNote, 0),
});
export type RevisionTexts = z.output<typeof revisionTexts>;

/** Of the words that stand for a preview. */
export const LONGEST_PREVIEW_TEXT = 180;

/** An empty weekly table in which duty rosters begin. */
export const dutyTemplateMapping = z.object({
  kind: z.literal('DUTY_ROSTER'),
  schemaVersion: z.literal(1),
  cycleDays: z.int().check(z.minimum(1), z.maximum(MOST_CYCLE_DAYS)),
  layout: dutyLayout,
});
export type DutyTemplateMapping = z.output<typeof dutyTemplateMapping>;

export type ResourceStatus = 'DRAFT' | 'PUBLISHED' | 'OFFLINE';
export type ReviewState = 'DRAFT' | 'PENDING_REVIEW' | 'REJECTED' | 'APPROVED';

export interface PublicResourceFile {
  id: string;
  /** `ORIGINAL`: the document. `PREVIEW`: a picture of it. */
  kind: 'ORIGINAL' | 'PREVIEW';
  name: string;
  mimeType: string;
  /** Only a `READY` one can be had. */
  status: string;
}

/** As the console works on it. */
export interface PublicResource {
  id: string;
  slug: string;
  status: ResourceStatus;
  /** Why it was taken offline last. */
  offlineReason: string;
  rowVersion: number;
  revision: RevisionTexts & {
    id: string;
    revisionNo: number;
    reviewState: ReviewState;
    /** Why it was returned last; empty once it is submitted again. */
    reviewReason: string;
    toolTemplate: DutyTemplateMapping | null;
    toolTemplateFileId: string | null;
  };
  files: PublicResourceFile[];
}
