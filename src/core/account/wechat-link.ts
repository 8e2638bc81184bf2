import { loadAuthConfig } from '../login/login-requests.ts';
import { getAccountSecurity } from './account-security.ts';

/** Whether the account is linked to WeChat; null where the service offers no WeChat, so that nobody could link it. */
export async function readWechatLink(signal: AbortSignal): Promise<boolean | null> {
  const [{ wechatLoginConfigured }, { wechatLinked }] = await Promise.all([
    loadAuthConfig(signal),
    getAccountSecurity(signal),
  ]);
  return wechatLoginConfigured === true ? wechatLinked : null;
}
