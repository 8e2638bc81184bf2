import type { FastifyRequest } from 'fastify';
import { fail } from '#service/fail.ts';
import { personOfCode, scanAddress, type WechatPerson, wechatPage } from '#service/platforms/wechat.ts';
import { readSettings } from '#service/settings.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';
import { localWechat } from './local-wechat.ts';

export const WECHAT_RETURN = '/api/kelvo/v1/auth/wechat/return';

/** WeChat's sign-in page: it sends the browser back with the state and a code that tells who confirmed. */
export interface Wechat {
  /** `isInFrame`: the page is shown in the sign-in dialog, and its frame alone comes back. */
  authorizeUrl(request: FastifyRequest, state: string, isInFrame: boolean): string;
  /** Null when only a new scan helps. */
  userOfCode(request: FastifyRequest, code: string): Promise<WechatPerson | null>;
  /** Where its page lies, unless the service itself has it. */
  origin?: string;
}

const connected = (siteAddress: string): Wechat => ({
  authorizeUrl: (_request, state, isInFrame) =>
    scanAddress({ returnAddress: siteAddress + WECHAT_RETURN, state, isInFrame }),
  userOfCode: (_request, code) => personOfCode(code),
  origin: new URL(wechatPage()).origin,
});

/**
 * By whom people sign in at the address that they have opened; null where nobody can. WeChat sends them back to one
 * address alone, and its stand-in opens on this machine alone.
 */
export function wechatFor(request: FastifyRequest): Wechat | null {
  const { wechatApp, siteAddress } = readSettings();
  if (!wechatApp) return seemsOnThisMachine(request) ? localWechat : null;
  return `${request.protocol}://${request.host}` === siteAddress ? connected(siteAddress) : null;
}

export function demandWechat(request: FastifyRequest): Wechat {
  const wechat = wechatFor(request);
  if (wechat) return wechat;
  const { wechatApp, siteAddress } = readSettings();
  const why = wechatApp ? `微信只能在 ${siteAddress} 使用，请从那里打开课岚网` : '课岚网还没有接通微信';
  return fail(409, 'WECHAT_UNAVAILABLE', why);
}
