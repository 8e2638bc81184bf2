/*
 * Draws one person as a list row with avatar and name, and gives each circle role its badge. The
 * row takes whatever controls it should end with as children, so members, managers and applicants
 * can share it.
 */
import type { ReactNode } from 'react';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { CircleMember, CircleRole } from '../../../contract/circles.ts';

/**
 * Record over CircleRole makes the compiler ask for an entry when a role is added, so the lookup
 * in RoleBadge needs no fallback.
 */
const badges: Record<CircleRole, { label: string; tone: StatusBadgeTone }> = {
  OWNER: { label: '创建人', tone: 'success' },
  ADMIN: { label: '管理员', tone: 'info' },
  TEACHER: { label: '教师', tone: 'muted' },
};

export function RoleBadge({ role }: { role: CircleRole }) {
  const { label, tone } = badges[role];
  return <StatusBadge tone={tone}>{label}</StatusBadge>;
}

/** Somebody in the circle, or at its door, with what can be done about her. */
export function MemberRow({
  member: { avatarUrl, displayName, nameTail },
  children,
}: {
  member: CircleMember;
  children: ReactNode;
}) {
  // Renders an li, so it belongs inside a ul.
  return (
    <li className="flex min-h-14 items-center gap-3 border-line border-t px-5 py-2 max-md:px-4">
      <AvatarImage src={avatarUrl} seed={displayName} fallback={nameTail} alt="" className="size-9" />
      <span className="min-w-0 flex-1 font-semibold text-ink wrap-anywhere">{displayName}</span>
      {children}
    </li>
  );
}
