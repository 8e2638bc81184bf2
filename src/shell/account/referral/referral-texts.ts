/*
 * Turns the statuses, codes and times of invitations into what the user reads, and shapes what she
 * types into a code.
 */
import type { StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { InviteReferral } from '#core/referral/referrals.ts';

/**
 * The key type demands a text for each status, so a new one fails the type check until it is named
 * here.
 */
export const referralLabels: Record<InviteReferral['status'], string> = {
  PENDING: '待绑定',
  BOUND: '已绑定',
  PAID: '已完成首单',
};

export const rewardLabels: Record<InviteReferral['reward']['status'], { label: string; tone: StatusBadgeTone }> = {
  PENDING: { label: '绑定后发放', tone: 'muted' },
  AVAILABLE: { label: '待获取', tone: 'warning' },
  GRANTED: { label: '已到账', tone: 'success' },
};

const refusals = new Map([
  ['NOT_FOUND', '未找到该邀请码，请检查后重试。'],
  ['SELF', '不能填写自己的邀请码。'],
  ['TAKEN', '该邀请码已被其他账号使用。'],
  ['EXPIRED', '邀请码填写已超过注册后 3 天有效期。'],
  ['ALREADY_CLAIMED', '当前账号已经填写过邀请码。'],
]);

/**
 * An unknown or missing status gets a general sentence.
 */
export function refusalText(status: string | undefined): string {
  return refusals.get(status ?? '') ?? '邀请码暂时无法使用。';
}

/** What can stand in an invitation code, of what was typed or pasted. */
export function cleanInviteCode(text: string): string {
  // Capitals come first, or the pattern would drop small letters. The cut comes last, so
  // separators use up none of the 16 places: `ab-12 cd` becomes `AB12CD`.
  return text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 16);
}

/**
 * Expects cleaned text: small letters fail.
 */
export function isInviteCode(text: string): boolean {
  return /^[A-Z0-9]{6,16}$/.test(text);
}

/** Leads to the installation on which it was made. */
export function inviteLink(code: string): string {
  return `${location.origin}/workbench/?ref=${encodeURIComponent(code)}`;
}

/**
 * No time zone is given, so the browser's own applies.
 */
const referralTime = new Intl.DateTimeFormat('zh-CN', {
  month: 'numeric',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

export function formatReferralTime(createdAt: string): string {
  const time = new Date(createdAt);
  // `format` throws on an invalid date.
  return Number.isNaN(time.getTime()) ? '' : referralTime.format(time);
}
