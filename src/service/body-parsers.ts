import type { FastifyInstance, FastifyRequest } from 'fastify';

/** How bodies reach an endpoint: JSON as its value, a form as FormData, anything else as a stream of its bytes. */
export function addBodyParsers(server: FastifyInstance) {
  const readJson = server.getDefaultJsonParser('error', 'ignore');
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) => {
    // A write without content may still name its type.
    if (body === '') done(null, undefined);
    else readJson(request, body as string, done);
  });
  server.addContentTypeParser('multipart/form-data', { parseAs: 'buffer' }, readForm);
  server.addContentTypeParser('*', (_request, bytes, done) => done(null, bytes));
}

async function readForm(request: FastifyRequest, body: Buffer) {
  const headers = { 'content-type': String(request.headers['content-type']) };
  return new Response(new Uint8Array(body), { headers }).formData().catch((error) => {
    throw Object.assign(error, { statusCode: 400 }); // what was sent is no form
  });
}
