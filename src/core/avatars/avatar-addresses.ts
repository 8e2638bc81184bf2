import { parseUrl } from '#core/parse-url.ts';
import { avatarFileName, normalizeAvatarGender } from './avatar-choice.ts';

const withoutTrailingSlash = (address: string) => address.replace(/\/+$/, '');

/** Where the avatar service lives. A deployment may put it elsewhere than the workbench. */
const siteOrigin = withoutTrailingSlash(import.meta.env?.VITE_SITE_ORIGIN || globalThis.location?.origin || '');
const localAvatarBase = withoutTrailingSlash(import.meta.env?.VITE_AVATAR_BASE || `${siteOrigin}/workbench/avatars`);

export function avatarServiceUrl(seed: unknown, gender?: unknown): string {
  const query = new URLSearchParams({ seed: String(seed ?? 'kelvo-profile'), collection: 'mixed-v3' });
  const hint = normalizeAvatarGender(gender);
  if (hint !== 'neutral') query.set('gender', hint);
  return `${siteOrigin}/avatar/api/doru?${query}`;
}

export function localAvatarUrl(seed: unknown, gender?: unknown): string {
  return `${localAvatarBase}/${avatarFileName(seed, gender)}`;
}

/**
 * The present address of a stored face: the avatar service may have moved. Null for pictures on other servers, whose
 * owners could see who looks at them.
 */
export function faceAddress(address: string, gender?: unknown): string | null {
  const url = parseUrl(address);
  if (!url?.pathname.startsWith('/avatar/api/'))
    return /^(data:|\/\w)/.test(address) || url?.origin === siteOrigin ? address : null;
  const hint = normalizeAvatarGender(gender);
  if (url.pathname.endsWith('/api/doru') && hint !== 'neutral' && !url.searchParams.has('gender')) {
    url.searchParams.set('gender', hint);
  }
  return siteOrigin + url.pathname + url.search + url.hash;
}
