/*
 * Holds the labels for guardian campaigns, their claims and the scopes they open, and two small
 * helpers that pick the active campaigns and put likely students first.
 */
import { GUARDIAN_SCOPE_LABELS, type GuardianVisibleScope } from '#roster/contract/guardians.ts';
import type { GuardianCampaign } from '../contract/guardian-campaigns.ts';

export const SCOPE_LABELS: Record<GuardianVisibleScope, string> = { ...GUARDIAN_SCOPE_LABELS, grades: '成绩摘要' };

export const CAMPAIGN_STATES: Record<string, string> = {
  ACTIVE: '进行中',
  EXPIRED: '已过期',
  REVOKED: '已撤销',
  CLOSED: '已结束',
};

export const CLAIM_STATES: Record<string, string> = {
  PENDING: '待审核',
  APPROVED: '已通过',
  REJECTED: '已拒绝',
  CANCELLED: '已取消',
};

/**
 * A scope without a label is shown by its key.
 */
export const scopesText = (scopes: readonly GuardianVisibleScope[]) =>
  scopes.map((scope) => SCOPE_LABELS[scope] ?? scope).join('、');

export const openCampaigns = (campaigns: readonly GuardianCampaign[] = []) =>
  campaigns.filter(({ status }) => status === 'ACTIVE');

/** The class in its order, but whoever is called as the parent wrote stands in front. */
export function namesakesFirst<Student extends { fullName: string }>(students: readonly Student[], name: string) {
  // Spaces around the typed name are ignored, but otherwise the full name must be equal: "伟" does
  // not find "王伟".
  const isNamesake = ({ fullName }: Student) => fullName === name.trim();
  // Two passes keep the order within each group, and the given list stays as it is.
  return [...students.filter(isNamesake), ...students.filter((student) => !isNamesake(student))];
}
