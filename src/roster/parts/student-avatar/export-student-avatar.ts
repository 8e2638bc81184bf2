/*
 * Turns a student's face into a downloaded PNG. Photos kept under the roster's own path are
 * fetched through its client and converted here; any other source is handed to `saveAvatar`.
 */
import { avatarServiceUrl } from '#core/avatars/avatar-addresses.ts';
import { convertAvatarToPng } from '#core/avatars/convert-avatar.ts';
import { saveAvatar } from '#core/avatars/save-avatar.ts';
import { saveFile } from '#core/files/save-file.ts';
import type { AvatarPreference } from '../../client/avatar-preference.ts';
import { ROSTER } from '../../client/request.ts';
import { fetchStudentPhoto } from '../../client/student-avatar.ts';

interface StudentFace {
  studentId: string;
  studentName: string;
  gender?: string | null;
  preference: AvatarPreference;
}

/** Saves the photo, or else the drawn face, as a PNG file. Returns what to tell the teacher. */
export async function exportStudentAvatar({ studentId, studentName, gender, preference }: StudentFace) {
  // The seed falls back to the id just as in `StudentAvatar`, so a face never redrawn is exported
  // with the seed it is shown with.
  const source = preference.customAvatarUrl ?? avatarServiceUrl(preference.randomSeed ?? studentId, gender);
  const fileName = `${studentName || 'student'}-avatar.png`;
  if (!source.startsWith(`${ROSTER}/students/`)) return saveAvatar(source, fileName);
  try {
    // Nothing is saved unless both the fetch and the conversion succeed.
    saveFile(await convertAvatarToPng(await fetchStudentPhoto(source)), fileName);
    return '头像已导出';
  } catch {
    return 'PNG转换失败，请重试';
  }
}
