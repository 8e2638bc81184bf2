import { transferSize } from '#core/files/file-size.ts';
import type {
  CircleResourceCategory,
  CircleResourceReportReason,
  CircleResourceStatus,
} from '../contract/circle-resources.ts';

export const categoryLabels: Record<CircleResourceCategory, string> = {
  LESSON_PLAN: '教案',
  PRESENTATION: '课件',
  WORKSHEET: '练习单',
  SCHOOL_TEMPLATE: '校本模板',
  OTHER: '其他',
};

export const resourceStatusLabels: Record<CircleResourceStatus, string> = {
  DRAFT: '草稿',
  PENDING_REVIEW: '待审核',
  PUBLISHED: '已发布',
  REJECTED: '需修改',
  WITHDRAWN: '已撤回',
  REMOVED: '已下架',
};

/** What the form for a report offers, and the word that its readers see. */
export const reportReasonLabels: Record<CircleResourceReportReason, { form: string; short: string }> = {
  PRIVACY: { form: '包含学生个人信息', short: '隐私' },
  COPYRIGHT: { form: '版权或授权问题', short: '版权' },
  UNSAFE: { form: '不安全或不适宜内容', short: '不安全内容' },
  OTHER: { form: '其他', short: '其他' },
};

/** No file is smaller than 1 KB. */
export const resourceSize = (bytes: number): string => transferSize(Math.max(bytes, 1024));
