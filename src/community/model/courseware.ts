import type { CoursewareFile, CoursewareMessage } from '#shell/personal/courseware/courseware.ts';

export type CoursewareEntry = ({ kind: 'file' } & CoursewareFile) | ({ kind: 'message' } & CoursewareMessage);

/** Files and texts in one list, the newest first. */
export function coursewareEntries(files: CoursewareFile[], messages: CoursewareMessage[]): CoursewareEntry[] {
  return [
    ...files.map((file) => ({ kind: 'file' as const, ...file })),
    ...messages.map((message) => ({ kind: 'message' as const, ...message })),
  ].sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt));
}

export type CoursewareFileKind = 'image' | 'media' | 'presentation' | 'pdf' | 'other';

const kindByExtension: Record<string, CoursewareFileKind> = {
  ...Object.fromEntries(['jpg', 'jpeg', 'png', 'webp', 'gif', 'svg'].map((extension) => [extension, 'image'])),
  ...Object.fromEntries(['mp4', 'mov', 'm4a', 'mp3'].map((extension) => [extension, 'media'])),
  ppt: 'presentation',
  pptx: 'presentation',
  pdf: 'pdf',
};

export function fileKindOf(name: string): CoursewareFileKind {
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return name.includes('.') && Object.hasOwn(kindByExtension, extension)
    ? (kindByExtension[extension] as CoursewareFileKind)
    : 'other';
}

const MIB = 1024 * 1024;
const DAY_MS = 86_400_000;

export const transferSize = (bytes: number): string =>
  bytes < MIB ? `${Math.round(bytes / 1024)} KB` : `${(bytes / MIB).toFixed(1)} MB`;

export function expiryLabel(expiresAt: string, now = Date.now()): string {
  const days = Math.ceil((Date.parse(expiresAt) - now) / DAY_MS);
  if (Number.isNaN(days)) return '7 天有效';
  return days <= 1 ? '明日过期' : `${days} 天后过期`;
}

export interface TextPart {
  text: string;
  isLink: boolean;
}

const LINK = /https?:\/\/[^\s<]+/gi;
const BEHIND_LINK = /[，。！？；：、）)\]}>]+$/;

/** The addresses in a text, without the punctuation behind them, and what stands between. */
export function textParts(text: string): TextPart[] {
  const parts: TextPart[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(LINK)) {
    const link = found.replace(BEHIND_LINK, '');
    if (link.endsWith('//')) continue;
    parts.push({ text: text.slice(end, index), isLink: false }, { text: link, isLink: true });
    end = index + link.length;
  }
  parts.push({ text: text.slice(end), isLink: false });
  return parts.filter((part) => part.text !== '');
}

const extensionByType: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/svg+xml': 'svg',
};

/**
 * What a paste brings along, each file once: a clipboard offers the same picture as a file and as an item, and then both
 * differ in their time.
 */
export function pastedFiles(files: File[], items: File[], now = Date.now()): File[] {
  const likeness = ({ name, size, type }: File) => JSON.stringify([name, size, type]);
  const offered = new Set(files.map(likeness));
  const taken = new Set<string>();
  return [...files, ...items].flatMap((file, index) => {
    const whole = `${likeness(file)}-${file.lastModified}`;
    if (taken.has(whole) || (index >= files.length && offered.has(likeness(file)))) return [];
    taken.add(whole);
    return [file.name.trim() ? file : named(file, index + 1, now)];
  });
}

function named(file: File, position: number, now: number): File {
  const isImage = file.type.startsWith('image/');
  const extension = extensionByType[file.type] ?? (isImage ? 'png' : 'bin');
  return new File([file], `粘贴${isImage ? '图片' : '文件'}-${now}-${position}.${extension}`, {
    type: file.type || 'application/octet-stream',
    lastModified: file.lastModified,
  });
}

const MOST_FAVOURITES = 200;

/**
 * The stored favourites with one more at the front, or one less. When there would be too many, those whose entries no
 * longer exist go: `listed` names what exists.
 */
export function changeFavourite(stored: string[], id: string, isFavourite: boolean, listed: Set<string>): string[] {
  const others = stored.filter((favourite) => favourite !== id);
  if (!isFavourite) return others;
  return [id, ...(others.length < MOST_FAVOURITES ? others : others.filter((favourite) => listed.has(favourite)))];
}
