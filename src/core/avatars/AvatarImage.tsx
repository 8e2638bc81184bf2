import { type ReactNode, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { avatarServiceUrl, faceAddress, localAvatarUrl } from './avatar-addresses.ts';

/**
 * A person's picture. When it can't be loaded, a face shipped with the workbench; for pictures on foreign servers, and
 * when that fails too, `fallback`.
 */
export function AvatarImage({
  seed,
  src,
  gender,
  fallback,
  alt = '用户头像',
  className,
}: {
  /** Decides which face is drawn. */
  seed?: unknown;
  src?: string | null;
  gender?: unknown;
  /** The person's initial. */
  fallback: ReactNode;
  alt?: string;
  /** Size and place. */
  className?: string;
}) {
  const [failure, setFailure] = useState<{ of: string; count: number }>();
  const face = String(seed ?? '').trim() || 'kelvo-preview';
  const primary = src ? faceAddress(src, gender) : avatarServiceUrl(face, gender);
  const secondary = localAvatarUrl(face, gender);
  // A new address is a new start, whatever failed before.
  const failures = failure?.of === primary ? failure.count : 0;
  const look = classNames('shrink-0 rounded-full', className);
  if (!primary || failures > 1) {
    return (
      <span
        role="img"
        aria-label={alt}
        className={classNames(look, 'inline-grid place-items-center bg-primary-soft font-semibold text-primary')}
      >
        {fallback}
      </span>
    );
  }
  return (
    <img
      src={failures === 0 ? primary : secondary}
      alt={alt}
      loading="lazy"
      decoding="async"
      onError={() => setFailure({ of: primary, count: failures + 1 })}
      className={classNames(look, 'object-cover')}
    />
  );
}
