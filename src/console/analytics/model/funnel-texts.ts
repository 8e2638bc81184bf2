/*
 * Gives funnels their topic groups, state labels, percentages, bar sizes and elapsed times. Rates
 * come in as percent, whereas the opacity of a card's bar is worked out here from two user counts.
 */
import type { FunnelTopic } from '../contract/funnels.ts';

export const funnelTopicGroups: readonly { key: FunnelTopic; label: string; description: string }[] = [
  { key: 'activation', label: '获客与激活', description: '从注册走到首次教学使用' },
  { key: 'adoption', label: '教学采用', description: '关键教学能力是否持续被使用' },
  { key: 'retention', label: '留存', description: '用户是否回来并形成教学行为' },
  {
    key: 'commercial',
    label: '商业转化',
    description: '从购买意向到会员权益生效，现金、岚币与赠送分开统计',
  },
];

export function formatFunnelPercent(value: number | null | undefined): string {
  if (value == null) return '—';
  // Whole numbers stay bare and others get one decimal: 12 reads 12%, 33.333 reads 33.3%.
  return `${Number.isInteger(value) ? value : value.toFixed(1)}%`;
}

export function evidenceLabel(evidence: string): string {
  if (evidence === 'FACT') return '业务事实';
  return evidence === 'EVENT' ? '成功事件' : '页面访问';
}

export function collectionLabel(state: string): string {
  if (state === 'COMPLETE') return '数据完整';
  return state === 'COLLECTING' ? '采集中' : '部分采集';
}

/** In percent. Who was there is seen, however few. */
export function stepBarWidth({ users, rateOfEntry }: { users: number; rateOfEntry: number | null }): number {
  if (users <= 0) return 0;
  // Held between 2 and 100: a rate of 0.4 or null gives 2, and 140 gives 100.
  return Math.min(100, Math.max(2, rateOfEntry ?? 0));
}

/** How strong the bar of a step is on a funnel's card. */
export function cardBarOpacity(users: number, entryUsers: number): number {
  // 25 of 200 would be 0.125 and is raised to 0.16. Without entries the same floor stands in for
  // the division by 0.
  return entryUsers > 0 ? Math.max(0.16, users / entryUsers) : 0.16;
}

/** From one moment to a later one: 59 分钟, 1.5 小时, 1.4 天. */
export function formatElapsed(from: string | null | undefined, to: string | null | undefined): string {
  if (!from || !to) return '—';
  // An end before its start counts as 0 minutes.
  const minutes = Math.max(0, Math.round((Date.parse(to) - Date.parse(from)) / 60_000));
  if (minutes < 60) return `${minutes} 分钟`;
  // Dividing by 6 and then by 10 gives hours with one decimal: 90 minutes make 15, then 1.5. Days
  // are taken from these rounded hours, so 2000 minutes become 33.3 hours and then 1.4 days.
  const hours = Math.round(minutes / 6) / 10;
  return hours < 24 ? `${hours} 小时` : `${Math.round(hours / 2.4) / 10} 天`;
}
