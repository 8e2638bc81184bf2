import { isRecord } from '#core/is-record.ts';
import type { StudentAvatarRecord } from '../contract/student-avatar.ts';

/** This browser's copy of what a student's avatar is, so that every face is drawn at once. */
export interface AvatarPreference {
  customAvatarUrl: string | null;
  /** null: the student's id is the seed. */
  randomSeed: string | null;
  /** Show the photo instead of the drawn face. */
  useRealAvatar: boolean;
}

export const STUDENT_AVATAR_CHANGE_EVENT = 'kelvo:student-avatar-change';

const DEFAULT: AvatarPreference = { customAvatarUrl: null, randomSeed: null, useRealAvatar: false };
const PHOTO_DATA = /^data:image\/(png|jpeg|webp);base64,/;
const PHOTO_PATH = /^\/api\/kelvo\/v1\/roster\/students\/[0-9a-f-]{36}\/avatar\/content$/i;

export const normalizeStudentId = (studentId: string | null | undefined) => String(studentId ?? '').trim() || 'unknown';

const storageKey = (studentId: string) => `kelvo.student-avatar.${normalizeStudentId(studentId)}`;

export const isPhotoData = (url: string | null): url is string => url !== null && PHOTO_DATA.test(url);

function toPreference({ customAvatarUrl, randomSeed, useRealAvatar }: Record<string, unknown>): AvatarPreference {
  const url = typeof customAvatarUrl === 'string' ? customAvatarUrl : '';
  return {
    customAvatarUrl: PHOTO_DATA.test(url) || PHOTO_PATH.test(url) ? url : null,
    randomSeed: typeof randomSeed === 'string' && randomSeed.trim() ? randomSeed : null,
    useRealAvatar: useRealAvatar === true,
  };
}

export function preferenceOf({ hasCustomAvatar, customAvatarUrl, ...record }: StudentAvatarRecord): AvatarPreference {
  return toPreference({ ...record, customAvatarUrl: hasCustomAvatar ? customAvatarUrl : null });
}

/** The copy as text: it changes exactly when the preference does. */
export function storedAvatarPreference(studentId: string): string | null {
  try {
    return window.localStorage.getItem(storageKey(studentId));
  } catch {
    return null;
  }
}

export function parseAvatarPreference(stored: string | null): AvatarPreference {
  try {
    const value: unknown = JSON.parse(stored ?? 'null');
    return isRecord(value) ? toPreference(value) : DEFAULT;
  } catch {
    return DEFAULT;
  }
}

export const readAvatarPreference = (studentId: string) => parseAvatarPreference(storedAvatarPreference(studentId));

/** Every avatar of the student on the page, and in other tabs, follows. */
export function writeAvatarPreference(studentId: string, patch: Partial<AvatarPreference>): AvatarPreference {
  const preference = { ...readAvatarPreference(studentId), ...patch };
  try {
    window.localStorage.setItem(storageKey(studentId), JSON.stringify(preference));
  } catch {
    // Without storage the service's record is read each time.
  }
  const detail = { studentId: normalizeStudentId(studentId), preference };
  window.dispatchEvent(new CustomEvent(STUDENT_AVATAR_CHANGE_EVENT, { detail }));
  return preference;
}

export function subscribeAvatarPreference(studentId: string, onChange: () => void): () => void {
  const id = normalizeStudentId(studentId);
  const onOwnTab = (event: Event) => event instanceof CustomEvent && event.detail?.studentId === id && onChange();
  const onOtherTab = (event: StorageEvent) => event.key === storageKey(studentId) && onChange();
  window.addEventListener(STUDENT_AVATAR_CHANGE_EVENT, onOwnTab);
  window.addEventListener('storage', onOtherTab);
  return () => {
    window.removeEventListener(STUDENT_AVATAR_CHANGE_EVENT, onOwnTab);
    window.removeEventListener('storage', onOtherTab);
  };
}
