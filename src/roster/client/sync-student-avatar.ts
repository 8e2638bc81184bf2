import {
  type AvatarPreference,
  isPhotoData,
  normalizeStudentId,
  preferenceOf,
  readAvatarPreference,
  writeAvatarPreference,
} from './avatar-preference.ts';
import { fetchStudentAvatar, saveStudentAvatarSettings, uploadStudentAvatar } from './student-avatar.ts';

const running = new Map<string, Promise<void>>();

/** Brings this browser's copy in step with the service. Several avatars of one student share a run. */
export function syncStudentAvatar(studentId: string): Promise<void> {
  const id = normalizeStudentId(studentId);
  const present = running.get(id);
  if (present) return present;
  const run = bringInStep(studentId).finally(() => running.delete(id));
  running.set(id, run);
  return run;
}

async function bringInStep(studentId: string) {
  const local = readAvatarPreference(studentId);
  const record = await fetchStudentAvatar(studentId);
  // Once somebody has chosen, here or on another device, the service's choice is the newer one.
  if (record.version > 0 || !(await bringUp(studentId, local))) writeAvatarPreference(studentId, preferenceOf(record));
}

/** Earlier versions kept the choice, photos too, in the browser alone. Returns whether there was one to save. */
async function bringUp(studentId: string, local: AvatarPreference): Promise<boolean> {
  const { customAvatarUrl, randomSeed, useRealAvatar } = local;
  const photo = isPhotoData(customAvatarUrl) ? decodePhoto(customAvatarUrl) : null;
  if (photo) await uploadStudentAvatar(studentId, photo);
  else if (randomSeed || useRealAvatar) await saveStudentAvatarSettings(studentId, { randomSeed, useRealAvatar });
  return Boolean(photo || randomSeed || useRealAvatar);
}

function decodePhoto(dataUrl: string): Blob | null {
  const [, type, base64] = /^data:(image\/(?:png|jpeg|webp));base64,([a-z\d+/=]+)$/i.exec(dataUrl) ?? [];
  if (!type || !base64) return null;
  try {
    return new Blob([Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))], { type });
  } catch {
    return null;
  }
}
