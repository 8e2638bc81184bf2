import type { FastifyRequest } from 'fastify';

/** WeChat's sign-in page: it sends the browser back with the state and a code that tells who confirmed. */
export interface WechatPlatform {
  authorizeUrl(request: FastifyRequest, state: string): string;
  userOfCode(request: FastifyRequest, code: string): Promise<{ subject: string; nickname: string }>;
}
