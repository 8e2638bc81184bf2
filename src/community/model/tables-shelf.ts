import * as z from 'zod/mini';
import { textOrEmpty } from '#core/request/answer-fields.ts';
import { listOf } from '#core/request/answer-rows.ts';

/** One of the ready-made tables that lie beside the workbench. */
const shelfFile = z.object({
  /** Its path below the shelf's folder. */
  file: z.string(),
  name: z.string(),
  kind: textOrEmpty,
  extension: textOrEmpty,
  size: z.optional(z.unknown()),
  thumbnail: textOrEmpty,
});
export type ShelfFile = z.output<typeof shelfFile>;

const manifest = z.object({
  shelves: listOf(z.object({ name: z.string(), fileCount: z.number(), files: listOf(shelfFile) })),
});

/** None when there is no shelf, or none that can be read: it then stays away. */
export function readShelves(answer: unknown) {
  const result = z.safeParse(manifest, answer);
  return result.success ? result.data.shelves : [];
}

export const shelfAssetUrl = (folder: string, path: string) =>
  `${folder.replace(/\/$/, '')}/${path.split('/').map(encodeURIComponent).join('/')}`;

/** A name that only begins with its dot is whole. */
export const withoutExtension = (name: string) => name.replace(/(?<=.)\.[^.]*$/s, '');

const MIB = 1024 * 1024;

/** Empty for what is no size. */
export function formatShelfSize(size: unknown): string {
  if (typeof size !== 'number' || !Number.isFinite(size) || size <= 0) return '';
  return size >= MIB ? `${(size / MIB).toFixed(1)} MB` : `${Math.max(1, Math.round(size / 1024))} KB`;
}
