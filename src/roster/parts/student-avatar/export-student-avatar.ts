import { avatarServiceUrl } from '#core/avatars/avatar-addresses.ts';
import { convertAvatarToPng } from '#core/avatars/convert-avatar.ts';
import { saveFile } from '#core/save-file.ts';
import { rawFetch } from '#core/transport.ts';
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
  const source = preference.customAvatarUrl ?? avatarServiceUrl(preference.randomSeed ?? studentId, gender);
  const fileName = `${studentName || 'student'}-avatar.png`;
  const isKeptByService = source.startsWith(`${ROSTER}/students/`);
  try {
    const picture = isKeptByService ? await fetchStudentPhoto(source) : await fetchPicture(source);
    saveFile(await convertAvatarToPng(picture), fileName);
    return '头像已导出';
  } catch {
    if (isKeptByService) return 'PNG转换失败，请重试';
    const original = { href: source, download: fileName, target: '_blank', rel: 'noopener' };
    Object.assign(document.createElement('a'), original).click();
    return 'PNG转换失败，已打开头像原图，可长按或右键保存';
  }
}

async function fetchPicture(address: string): Promise<Blob> {
  const response = await rawFetch(address, { mode: 'cors' });
  if (!response.ok) throw new Error(`The picture answered ${response.status}`);
  return response.blob();
}
