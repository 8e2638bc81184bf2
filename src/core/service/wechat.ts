import type { FastifyRequest } from 'fastify';

/** What WeChat says about the person who scanned. */
export interface WechatUser {
  subject: string;
  nickname: string;
}

/** WeChat's sign-in page: it sends the browser back with the state and a code that tells who confirmed. */
export interface WechatPlatform {
  authorizeUrl(request: FastifyRequest, state: string): string;
  userOfCode(code: string): Promise<WechatUser>;
}

/** A page of this service stands in for WeChat's; its codes are the subjects themselves. */
export const localWechat: WechatPlatform = {
  authorizeUrl: (request, state) => `${request.protocol}://${request.host}/dev/wechat?state=${state}`,
  userOfCode: async (code) => ({ subject: code, nickname: '微信用户' }),
};
