import type { FastifyRequest } from 'fastify';
import { fail } from './fail.ts';

const THIS_MACHINE = /^(localhost|127\.[\d.]+|::1|\[::1\])$/;

/** Whether a browser on this machine asks at an address of this machine: only it may see what stand-ins show. */
export function isOnThisMachine({ ip, hostname, socket }: FastifyRequest) {
  const places = [ip, hostname, socket.localAddress?.replace('::ffff:', '') ?? ''];
  return places.every((place) => THIS_MACHINE.test(place));
}

export function demandThisMachine(request: FastifyRequest) {
  if (!isOnThisMachine(request)) fail(404, 'NOT_FOUND', '没有找到请求的内容');
}
