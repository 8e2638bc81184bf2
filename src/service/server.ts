import { randomUUID } from 'node:crypto';
import cookie from '@fastify/cookie';
import Fastify from 'fastify';
import { areas } from './areas.ts';
import type { Db } from './database/db.ts';
import { endpoints } from './endpoint.ts';
import { Refusal } from './fail.ts';

export function createServer(db: Db) {
  const server = Fastify({ genReqId: (request) => String(request.headers['x-request-id'] ?? randomUUID()) });
  server.register(cookie);
  server.addHook('onRequest', async (request, reply) => {
    reply.header('x-request-id', request.id);
  });
  server.setErrorHandler((error, request, reply) => {
    const refusal = error instanceof Refusal ? error : new Refusal(500, 'UNEXPECTED', '服务暂时出现问题，请稍后重试');
    if (refusal !== error) console.error(request.id, error);
    reply.status(refusal.status).send({
      ok: false,
      error: { code: refusal.code, message: refusal.message, requestId: request.id, details: refusal.details },
    });
  });
  server.register(async (scope) => {
    for (const area of areas) area(endpoints(scope, db));
  });
  return server;
}
