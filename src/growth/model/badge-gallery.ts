import type { BadgeRecord, BadgeScope, BadgeStatus, BadgeTier } from '../contract/achievements.ts';

/** In the order in which they are offered. */
export const BadgeStatusLabels: Record<BadgeStatus, string> = {
  EARNED: '已获得',
  IN_PROGRESS: '进行中',
  UNAVAILABLE: '待统计',
  SEALED: '封印中',
};

const TIER_LABELS: Record<BadgeTier, string> = {
  BRONZE: '铜',
  SILVER: '银',
  GOLD: '金',
  PLATINUM: '铂金',
  EPIC: '史诗',
  LEGENDARY: '传说',
};
export const badgeTierLabel = (tier: string) =>
  Object.hasOwn(TIER_LABELS, tier) ? TIER_LABELS[tier as BadgeTier] : tier;

/** The pictures of both scopes are numbered through, in two runs each. */
export function badgePicture(scope: BadgeScope, iconIndex: number): string {
  const offset = scope === 'PERSONAL' ? (iconIndex < 48 ? 0 : 24) : iconIndex < 24 ? 48 : 76;
  return `/workbench/badges/career/${iconIndex + offset}.png`;
}

export function progressPercent({ progress, target }: Pick<BadgeRecord, 'progress' | 'target'>): number | null {
  if (progress === null || target <= 0) return null;
  return Math.min(100, Math.round((progress / target) * 100));
}

export const progressText = ({ progress, target, unit }: BadgeRecord) =>
  progress === null ? '进度正在核算' : `${progress} / ${target}${unit}`;

/** Of a badge for attendance; null for all others. */
export function streakText({ family, currentProgress, unit }: BadgeRecord): string | null {
  if (family !== 'attendance') return null;
  if (currentProgress === undefined) return '当前连续记录暂未提供';
  return currentProgress === null ? '考勤待核实' : `当前连续 ${currentProgress}${unit}`;
}

/** Why a badge can't be judged as it should, or null. */
export function badgeWarning({ status, family, currentProgress, unavailableReason }: BadgeRecord): string | null {
  const isUncertain = family === 'attendance' && (currentProgress === null || unavailableReason !== null);
  return status === 'UNAVAILABLE' || isUncertain ? unavailableReason || '记录还不完整，暂时无法核算。' : null;
}

const longDate = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'long' });

export function badgeDate(time: string | null): string | null {
  const moment = new Date(time ?? '');
  return Number.isNaN(moment.getTime()) ? null : longDate.format(moment);
}

/** What the badges that are no surprise any more are earned by, as choices. */
export function badgeRoutes(badges: readonly BadgeRecord[]): { family: string; label: string }[] {
  const open = badges.filter(({ status }) => status !== 'SEALED');
  return [...new Map(open.map(({ family, familyLabel }) => [family, familyLabel]))].map(([family, label]) => ({
    family,
    label,
  }));
}

export interface BadgeFilter {
  status: BadgeStatus | 'ALL';
  family: string;
}

const rankOf = ({ status }: BadgeRecord) => ['IN_PROGRESS', 'EARNED', 'UNAVAILABLE', 'SEALED'].indexOf(status);

/** What there is to strive for first, the nearest in front. */
export function shownBadges(badges: readonly BadgeRecord[], { status, family }: BadgeFilter): BadgeRecord[] {
  return badges
    .filter((badge) => (status === 'ALL' || badge.status === status) && (family === 'ALL' || badge.family === family))
    .sort(
      (a, b) =>
        rankOf(a) - rankOf(b) ||
        (progressPercent(b) ?? -1) - (progressPercent(a) ?? -1) ||
        a.id.localeCompare(b.id, 'zh-CN'),
    );
}
