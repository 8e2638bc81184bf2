import { DUTY_WEEKDAY_LABELS } from '#class_org/model/duty/duty-layout.ts';
import type { DeliveryRetentionWindow } from '../contract/content.ts';

const STATES: Record<string, string> = {
  DRAFT: '草稿',
  PENDING_REVIEW: '待审核',
  REJECTED: '已退回',
  APPROVED: '已通过',
  PUBLISHED: '已发布',
  OFFLINE: '已下架',
};

/** Of a resource and of its revision. */
export const contentStateLabel = (state: string) => STATES[state] ?? state;

/** One that was never published is a draft, whatever else it is called. */
export const topicStateLabel = (state: string) =>
  state === 'PUBLISHED' || state === 'OFFLINE' ? STATES[state] : '草稿';

/** As "5 天（周一至周五）". */
export const dutyCycleLabel = (days: number) =>
  `${days} 天（${days === 1 ? '周一' : `周一至${DUTY_WEEKDAY_LABELS[days - 1]}`}）`;

/** One on each line, without those that are empty. */
export const dutyTasksIn = (text: string) =>
  text
    .split(/\r?\n/)
    .map((task) => task.trim())
    .filter(Boolean);

export const percentage = (part: number, whole: number) => `${Math.round((part / whole) * 100)}%`;

export function retentionLabel({ state, rate }: Pick<DeliveryRetentionWindow, 'state' | 'rate'>) {
  if (state === 'COMPLETE') return rate === null ? '统计待校验' : percentage(rate, 1);
  if (state === 'PARTIAL') return '历史样本不足';
  return state === 'OBSERVING' ? '等待样本成熟' : '暂无样本';
}
