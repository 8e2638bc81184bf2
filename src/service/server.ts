import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import cookie from '@fastify/cookie';
import rateLimit from '@fastify/rate-limit';
import Fastify, { type FastifyError } from 'fastify';
import { areas } from './areas.ts';
import type { Db } from './database/db.ts';
import { databaseErrorCode, isDatabaseLost } from './database/transaction.ts';
import { endpoints } from './endpoint.ts';
import { fail, Refusal } from './fail.ts';
import { logError } from './log.ts';
import { serveOutbox } from './outbox-page.ts';
import { servePages } from './page-files.ts';
import type { Settings } from './settings.ts';

export async function createServer(db: Db, { dataDir }: Pick<Settings, 'dataDir'>, served = areas) {
  const server = Fastify({
    requestIdHeader: 'x-request-id',
    genReqId: () => `req_${randomUUID()}`,
    // A proxy on the same machine may name the true address and protocol; nobody else.
    trustProxy: 'loopback',
    forceCloseConnections: 'idle',
  });

  server.addHook('onRequest', async (request, reply) => {
    reply.headers({
      'x-request-id': request.id,
      'x-content-type-options': 'nosniff',
      'x-frame-options': 'SAMEORIGIN',
    });
    if (/^\/(api|dev)\//.test(request.url)) reply.header('cache-control', 'no-store');
  });
  server.setErrorHandler((error: FastifyError, request, reply) => {
    const refusal = refusalFor(error);
    if (refusal.status >= 500) logError(error, request);
    const { status, code, message, details } = refusal;
    return reply.status(status).send({ ok: false, error: { code, message, requestId: request.id, details } });
  });
  server.setNotFoundHandler(() => fail(404, 'NOT_FOUND', '没有找到请求的内容'));

  // A write without content may still name its type as JSON.
  const readJson = server.getDefaultJsonParser('error', 'ignore');
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body === '' ? done(null, undefined) : readJson(request, body as string, done),
  );

  // Files arrive as plain bytes, which the endpoint reads as they come.
  server.addContentTypeParser('*', (_request, bytes, done) => done(null, bytes));
  server.decorate('filesFolder', join(dataDir, 'files'));

  await server.register(cookie);
  await server.register(rateLimit, { global: false });
  const api = endpoints(server, db);
  for (const area of served) area(api);
  serveOutbox(server, db);
  await servePages(server);
  return server;
}

const MALFORMED_VALUE = /^22/;

function refusalFor(error: FastifyError): Refusal {
  if (error instanceof Refusal) return error;
  if (isDatabaseLost(error)) return new Refusal(503, 'DATABASE_UNAVAILABLE', '数据服务正在恢复，请稍后重试');
  if (MALFORMED_VALUE.test(databaseErrorCode(error) ?? ''))
    return new Refusal(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试');
  if (error.statusCode === 413) return new Refusal(413, 'TOO_LARGE', '内容太大，无法提交');
  if (error.statusCode === 429) return new Refusal(429, 'TOO_MANY_REQUESTS', '操作太频繁，请稍后再试');
  if (error.statusCode && error.statusCode < 500) {
    return new Refusal(error.statusCode, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试');
  }
  return new Refusal(500, 'UNEXPECTED', '服务出现意外问题，请稍后重试');
}
