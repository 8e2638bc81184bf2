/*
 * Supplies the periods a ranking can cover, with their texts, and shortens record times for
 * display. Times are cut as text, so no time zone is applied; an empty one becomes a dash.
 */
import type { GrowthBalancePeriod } from '../contract/growth-ledger.ts';

export type RankingMode = 'growth' | 'beans';
export type RankingPeriod = 'TOTAL' | GrowthBalancePeriod;

export const RankingPeriods: readonly { value: RankingPeriod; label: string; description: string }[] = [
  { value: 'TOTAL', label: '总榜', description: '按累计成长记录排行' },
  { value: 'TODAY', label: '今日', description: '按今天的成长记录排行' },
  { value: 'THIS_WEEK', label: '本周', description: '按本周的成长记录排行' },
  { value: 'LAST_WEEK', label: '上周', description: '按上周的成长记录排行' },
  { value: 'THIS_MONTH', label: '本月', description: '按本月的成长记录排行' },
];

/**
 * A period without an entry gets the same words as the total ranking.
 */
export const rankingPeriodDescription = (period: RankingPeriod): string =>
  RankingPeriods.find(({ value }) => value === period)?.description ?? '按累计成长记录排行';

/** Date and time as the service wrote them, without seconds. */
export const formatRecordTime = (time: string): string => time.slice(0, 16).replace('T', ' ') || '—';
