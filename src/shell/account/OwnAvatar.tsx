/*
 * Shows the user's own picture, taking the first source that exists: her custom avatar, then the
 * session's avatarUrl. The initial of her name goes along as the fallback.
 */
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { avatarInitial } from '#core/avatars/avatar-choice.ts';
import { readCustomAvatar } from '#core/avatars/custom-avatar.ts';
import { classNames } from '#core/kit/class-names.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { useOwnName } from './use-own-name.ts';

/** The signed-in user's picture with the green dot of being here. */
export function OwnAvatar({ className }: { className: string }) {
  // The custom avatar is looked up by the session's owner id, so it is read only when there is a
  // session. Without one, src and gender are undefined, and so is the seed.
  const { session } = useSession();
  const name = useOwnName();
  return (
    <span className={classNames('relative shrink-0', className)}>
      <AvatarImage
        src={(session && readCustomAvatar(sessionOwnerId(session))) ?? session?.avatarUrl}
        seed={session?.id ?? session?.email}
        gender={session?.gender}
        fallback={avatarInitial(name)}
        alt=""
        className="size-full"
      />
      <span
        role="img"
        aria-label="在线"
        className="absolute -right-px -bottom-px size-2.5 rounded-full border-2 border-sheet bg-leaf"
      />
    </span>
  );
}
