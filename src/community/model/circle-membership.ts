import type { CircleMember, CircleRole } from '../contract/circles.ts';

const joinLabels: Record<string, string> = { REJECTED: '重新申请', LEFT: '重新加入' };

/** What somebody may do about her own membership. */
export function circleMembershipState(status: string | null, role: string) {
  const isMember = status === 'ACTIVE' || role !== 'none';
  const isPending = status === 'APPLIED';
  return {
    isMember,
    isPending,
    canJoin: !isMember && !isPending,
    joinLabel: joinLabels[status ?? ''] ?? '加入圈子',
  };
}

/** Who founded the circle is its owner, whatever codes her row holds. */
export function shownRole({ userId, roles }: CircleMember, creatorId: string): CircleRole {
  if (userId === creatorId) return 'OWNER';
  return roles.includes('ADMIN') ? 'ADMIN' : 'TEACHER';
}
