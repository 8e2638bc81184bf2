/*
 * Takes an uploaded original or preview picture into the working revision of a resource.
 * `demandUpload` checks the headers and the resource before the body is read; `uploadFile` checks
 * them again with the received file, then replaces and records it in one transaction. The kind
 * named in the headers decides which types and sizes are accepted.
 */
import { extname, join } from 'node:path';
import { and, eq, inArray } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
import * as z from 'zod/mini';
import { PUBLIC_FILE_BYTES, publicTypes } from '#community/contract/circle-resources.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { fail } from '#service/fail.ts';
import { FileBody, keepFile, type ReceivedFile } from '#service/receive-file.ts';
import { fileObjects } from '#service/tables.ts';
import { LONGEST_PREVIEW_TEXT } from '../../contract/public-resources.ts';
import { demandPlainDocument } from './document-thread.ts';
import { publicResourceFiles } from './tables.ts';
import { holdFor, type KnownResource, takeStep } from './take-step.ts';

const PICTURE_BYTES = 5 * 1024 * 1024;
const pictureTypes = ['image/png', 'image/jpeg'];

/**
 * The narrower limits for a kind, applied in `uploadFile` once the file has been received.
 */
const KINDS = {
  ORIGINAL: {
    types: publicTypes,
    mostBytes: PUBLIC_FILE_BYTES,
    refusal: '文档原件只收 20 MB 以内的 PDF、DOCX 或 XLSX 文件',
  },
  PREVIEW: { types: pictureTypes, mostBytes: PICTURE_BYTES, refusal: '预览图只收 5 MB 以内的 PNG 或 JPG 图片' },
};
const ENDINGS: Record<string, RegExp> = {
  'application/pdf': /^\.pdf$/i,
  'image/png': /^\.png$/i,
  'image/jpeg': /^\.jpe?g$/i,
};
/** It stays when its operator goes. */
const OF_PLATFORM = { user: null, sessionId: null };

/**
 * Types missing from the table are told apart by the word "word" in their name: a wordprocessingml
 * type must end in .docx, anything else in .xlsx.
 */
const endingOf = (type: string) => ENDINGS[type] ?? (/word/.test(type) ? /^\.docx$/i : /^\.xlsx$/i);

/** A program may begin as a document does: what counts on a teacher's computer is its name. */
export function demandTrueEnding({ name, type }: { name: string; type: string }) {
  // Only the last ending counts, in either case: `plan.PDF` passes as a PDF, `plan.pdf.exe`
  // doesn't.
  if (endingOf(type).test(extname(name))) return;
  fail(415, 'UNSUPPORTED_TYPE', '文件内容与扩展名不一致，请用原来的程序重新保存后上传');
}

/**
 * Covers both kinds with the limit for originals, so a picture above its own 5 MB limit is refused
 * later, in `uploadFile`.
 */
export const contentFile = new FileBody(PUBLIC_FILE_BYTES, [...publicTypes, ...pictureTypes]);

const decoded = (text: string) => {
  try {
    // Malformed escapes such as a lone `%` throw here. The empty text that results makes a preview
    // fail for want of a description, while an original doesn't need one.
    return decodeURIComponent(text);
  } catch {
    return '';
  }
};

/**
 * Header values arrive as strings, hence the coercion; a missing version becomes NaN and is
 * refused.
 */
const uploadHeaders = z.object({
  'x-file-kind': z.enum(['ORIGINAL', 'PREVIEW']),
  'x-resource-version': z.coerce.number(),
  'x-preview-alt': z._default(z.pipe(z.string(), z.transform(decoded)), ''),
});

/** What the headers say beside the file itself. */
function readUpload({ headers }: FastifyRequest) {
  const { data } = uploadHeaders.safeParse(headers);
  if (!data) return fail(400, 'INVALID_INPUT', '请选择要上传的文件');
  const alt = data['x-preview-alt'].trim();
  const kind = data['x-file-kind'];
  if (kind === 'PREVIEW' && (!alt || alt.length > LONGEST_PREVIEW_TEXT)) {
    return fail(400, 'INVALID_INPUT', `请用 1 至 ${LONGEST_PREVIEW_TEXT} 个字写明预览图的内容`);
  }
  return { kind, alt: kind === 'PREVIEW' ? alt : '', expectedVersion: data['x-resource-version'] };
}

/** Asked before the bytes are read: they would come for nothing. */
export async function demandUpload(db: Db, id: string, request: FastifyRequest) {
  const { expectedVersion } = readUpload(request);
  // This lock is gone before the bytes arrive, so the result may be out of date by then;
  // `takeStep` below checks the same version anew.
  await transaction(db, (tx) => holdFor(tx, 'EDIT', { id, expectedVersion }));
}

/** A file of the same kind and name takes the place of the earlier one, which is gone. */
export async function uploadFile({ db, request }: { db: Db; request: FastifyRequest }, id: string, file: ReceivedFile) {
  const { kind, alt, expectedVersion } = readUpload(request);
  const { types, mostBytes, refusal } = KINDS[kind];
  if (!types.includes(file.type) || file.size > mostBytes) fail(415, 'UNSUPPORTED_TYPE', refusal);
  demandTrueEnding(file);
  if (kind === 'ORIGINAL') await demandPlainDocument(join(request.server.filesFolder, file.id));

  const resource: KnownResource = { id, expectedVersion };
  await transaction(db, async (tx) => {
    const { id: revisionId } = await takeStep(tx, 'EDIT', resource);
    const earlier = tx
      .select({ id: publicResourceFiles.id })
      .from(publicResourceFiles)
      .where(and(eq(publicResourceFiles.revisionId, revisionId), eq(publicResourceFiles.kind, kind)));
    // `earlier` is not awaited but runs as a subquery of this delete. It has to run before the new
    // row is inserted, or it would match the new file too. Another original named `b.pdf` stays
    // when `a.pdf` is replaced.
    await tx.delete(fileObjects).where(and(inArray(fileObjects.id, earlier), eq(fileObjects.name, file.name)));
    // The replacement gets its own row and id, so a template mapping to the earlier file no longer
    // matches and approval is refused until it is renewed.
    const fileId = await keepFile(tx, OF_PLATFORM, file, { kind: 'PUBLIC_RESOURCE' });
    await tx.insert(publicResourceFiles).values({ id: fileId, revisionId, kind, alt });
  });
}
