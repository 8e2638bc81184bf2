import { saveFile } from '#core/files/save-file.ts';
import { rawFetch } from '#core/request/transport.ts';
import { convertAvatarToPng } from './convert-avatar.ts';

/** Saves the picture at an address as a PNG file; one that can't be read from here is opened. Returns what to say of it. */
export async function saveAvatar(address: string, fileName: string): Promise<string> {
  try {
    const response = await rawFetch(address, { mode: 'cors' });
    if (!response.ok) throw new Error(`The picture answered ${response.status}`);
    saveFile(await convertAvatarToPng(await response.blob()), fileName);
    return '头像已导出';
  } catch {
    const original = { href: address, download: fileName, target: '_blank', rel: 'noopener noreferrer' };
    Object.assign(document.createElement('a'), original).click();
    return 'PNG转换失败，已打开头像原图，可长按或右键保存';
  }
}
