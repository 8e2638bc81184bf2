import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fail, NOT_HERE } from './fail.ts';

const THIS_MACHINE = /^(localhost|127\.[\d.]+|::1|\[::1\])$/;

/** Whether a browser on this machine seems to ask. Where a tunnel or a silent proxy ends here, everybody can seem so. */
export function seemsOnThisMachine({ ip, hostname, socket }: FastifyRequest) {
  const places = [ip, hostname, socket.localAddress ?? ''];
  // An IPv4 address where the service also listens for IPv6.
  return places.every((place) => THIS_MACHINE.test(place.replace('::ffff:', '')));
}

const NAME = 'kelan_this_machine';
const proof = randomBytes(32).toString('base64url');
/** What a browser holds that has shown to be on this machine. */
export const proofCookie = `${NAME}=${proof}`;

const isOnThisMachine = (request: FastifyRequest) => seemsOnThisMachine(request) && request.cookies[NAME] === proof;

export function demandThisMachine(request: FastifyRequest) {
  if (!isOnThisMachine(request)) fail(...NOT_HERE);
}

/**
 * The pages under /dev/ show sign-in codes: they are for this machine alone. To prove that it is on it, a browser is
 * sent to a second port, which no tunnel or proxy leads to, and comes back with the proof.
 */
export async function keepStandInsHere(server: FastifyInstance) {
  const door = createServer(({ url = '' }, response) => {
    const [, host = '', path = ''] = /^\/([^/]+)(\/dev\/.*)$/.exec(url) ?? [];
    if (!THIS_MACHINE.test(host.replace(/:\d+$/, ''))) return response.writeHead(404).end();
    const location = `http://${host}${path}${path.includes('?') ? '&' : '?'}${proofCookie}`;
    response.writeHead(302, { location, 'cache-control': 'no-store' }).end();
  });
  await once(door.listen(0, '127.0.0.1'), 'listening');
  const { port } = door.address() as AddressInfo;
  server.addHook('onClose', () => void door.close());

  server.addHook('onRequest', async (request, reply) => {
    if (!request.routeOptions.url?.startsWith('/dev/') || isOnThisMachine(request)) return;
    const { [NAME]: brought } = request.query as Record<string, string | string[]>;
    const isFirstVisit = request.method === 'GET' && seemsOnThisMachine(request);
    if (!isFirstVisit) return demandThisMachine(request);
    if (![brought].flat().includes(proof))
      return reply.redirect(`http://127.0.0.1:${port}/${request.host}${request.url}`);
    reply.setCookie(NAME, proof, { path: '/', httpOnly: true, sameSite: 'lax' });
  });
}
