import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import type { ConsoleMember } from '../../../contract/management.ts';

export const contactOf = ({ accountLabel, email }: ConsoleMember) => accountLabel || email;

export function MemberSummary({ member }: { member: ConsoleMember }) {
  const { userId, displayName, avatarUrl } = member;
  return (
    <span className="flex min-w-48 flex-1 items-center gap-3 text-left">
      <AvatarImage
        seed={userId}
        src={avatarUrl}
        fallback={[...displayName][0]}
        alt={`${displayName}的头像`}
        className="size-9"
      />
      <span className="min-w-0">
        <span className="block font-semibold text-ink">{displayName}</span>
        <span className="block text-ink-3 text-note">
          {[contactOf(member), `#${userId}`].filter(Boolean).join(' · ')}
        </span>
      </span>
    </span>
  );
}
