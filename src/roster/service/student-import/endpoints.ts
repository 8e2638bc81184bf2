import type { FastifyReply } from 'fastify';
import * as z from 'zod/mini';
import { XLSX } from '#core/files/office-types.ts';
import type { Api } from '#service/endpoint.ts';
import { account } from '#service/endpoint-options.ts';
import { type ImportRules, type ImportTaskRow, importCommit, importPrecheck } from '../../contract/student-import.ts';
import { commitImport, listTaskRows, precheckImport, toTaskRow } from './import-tasks.ts';
import { previewFile } from './smart-preview.ts';
import { errorFile, TEMPLATE_VERSION, templateFile } from './template.ts';

const IMPORT = '/api/kelvo/v1/student-import';
const MOST_BYTES = 16 * 1024 * 1024;

const ofTask = { ...account, params: z.object({ taskId: z.uuid() }) };

const upload = z.pipe(
  z.pipe(
    z.instanceof(FormData),
    z.transform((form) => Object.fromEntries(form)),
  ),
  z.object({ file: z.instanceof(File), profile: z._default(z.enum(['student', 'dormitory']), 'student') }),
);

export function studentImportEndpoints(api: Api) {
  api.get(`${IMPORT}/rules`, account, () => ({ templateVersion: TEMPLATE_VERSION }) satisfies ImportRules);
  api.get(`${IMPORT}/template`, { ...account, raw: true, heavy: true }, async ({ reply }) =>
    sendXlsx(reply, await templateFile()),
  );

  const long = { ...account, bodyLimit: MOST_BYTES, transaction: false, heavy: true } as const;
  api.post(`${IMPORT}/smart-preview`, { ...long, body: upload }, async ({ body: { file, profile } }) =>
    previewFile({ name: file.name, bytes: new Uint8Array(await file.arrayBuffer()) }, profile),
  );

  api.post(`${IMPORT}/precheck`, { ...long, body: importPrecheck }, ({ db, ctx, body }) =>
    precheckImport(db, ctx, body),
  );
  const task = `${IMPORT}/tasks/:taskId`;
  api.get(`${task}/rows`, ofTask, async ({ db, ctx, params }) => {
    const rows = (await listTaskRows(db, ctx, params.taskId)).map(toTaskRow);
    // What needs a person comes first: among a thousand rows it would not be seen.
    const urgency = ({ action, fileArchivedAt }: ImportTaskRow) => (action === 'FAILED' ? 2 : fileArchivedAt ? 1 : 0);
    return { rows: rows.sort((a, b) => urgency(b) - urgency(a)) };
  });
  api.get(`${task}/error-file`, { ...ofTask, raw: true, heavy: true }, async ({ db, ctx, params, reply }) =>
    sendXlsx(reply, await errorFile(await listTaskRows(db, ctx, params.taskId))),
  );
  api.post(`${task}/commit`, { ...ofTask, body: importCommit, heavy: true }, ({ db, ctx, params, body }) =>
    commitImport(db, ctx, params.taskId, body.transferPolicy),
  );
}

function sendXlsx(reply: FastifyReply, bytes: Uint8Array) {
  reply.type(XLSX);
  return Buffer.from(bytes);
}
