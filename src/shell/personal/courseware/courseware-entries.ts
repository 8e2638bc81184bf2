/*
 * Turns what the drop box holds into what a page can show. Files and messages become one tagged
 * list, a file name yields its kind, an expiry time its label, and a message falls into plain and
 * link parts. Favourites are plain lists of ids, changed by returning a new list. Nothing here
 * keeps state.
 */
import type { CoursewareFile, CoursewareMessage, CoursewareUse } from './courseware.ts';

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
  // Without a dot `lastIndexOf` gives -1 and the whole name is taken, so `includes` below keeps a
  // file named just "pdf" at 'other'. "a.PDF" gives 'pdf'.
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return name.includes('.') && Object.hasOwn(kindByExtension, extension)
    ? (kindByExtension[extension] as CoursewareFileKind)
    : 'other';
}

const DAY_MS = 86_400_000;

export const keptLabels: Record<CoursewareUse, string> = {
  TODO: '待办附件，不会过期',
  NOTE: '观察日志附件，不会过期',
};

export function expiryLabel(expiresAt: string, now = Date.now()): string {
  // Begun days count whole: 49 hours left give 3. Up to 24 hours, or a time already past, ends at
  // 明日过期.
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
    // Only the scheme was left once the punctuation went. `end` stays put, so this stretch joins
    // the next plain part.
    if (link.endsWith('//')) continue;
    parts.push({ text: text.slice(end, index), isLink: false }, { text: link, isLink: true });
    end = index + link.length;
  }
  parts.push({ text: text.slice(end), isLink: false });
  return parts.filter((part) => part.text !== '');
}

const MOST_FAVOURITES = 200;

/**
 * The stored favourites with one more at the front, or one less. When there would be too many, those whose entries no
 * longer exist go: `listed` names what exists.
 */
export function changeFavourite(stored: string[], id: string, isFavourite: boolean, listed: Set<string>): string[] {
  const others = stored.filter((favourite) => favourite !== id);
  if (!isFavourite) return others;
  // 199 others make 200 with the new one. From 200 others on, the unlisted go; if all are listed,
  // all stay.
  return [id, ...(others.length < MOST_FAVOURITES ? others : others.filter((favourite) => listed.has(favourite)))];
}
