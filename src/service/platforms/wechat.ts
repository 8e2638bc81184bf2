import { readSettings } from '../settings.ts';
import { askPlatform, platformAddress } from './ask-platform.ts';
import { logNoAnswer, logRefusal } from './log-refusal.ts';

/** Where people see the code that they scan. */
export const wechatPage = () => platformAddress('https://open.weixin.qq.com');

/** WeChat's page is larger than the frame of the sign-in dialog, 200 pixels each way: there it shows code and state. */
const FRAME_STYLE = `
.impowerBox .title { display: none !important }
.impowerBox .qrcode, .impowerBox .info { position: fixed !important; margin: 0 !important; border: 0 !important }
.impowerBox .qrcode { top: 8px; left: calc(50% - 75px); width: 150px !important; height: 150px !important }
.impowerBox .info { top: 160px; left: 8px; right: 8px; width: auto !important; height: 36px; overflow: hidden }
.impowerBox .info * { margin: 0 !important; padding: 0 !important; background: none !important; color: #373737 !important; font-size: 12px !important; line-height: 18px !important; text-wrap: balance }
`;

interface Scan {
  /** Where WeChat sends the browser with the code of who confirmed. */
  returnAddress: string;
  state: string;
  /** Only the frame comes back, not the page around it. */
  isInFrame: boolean;
}

export function scanAddress({ returnAddress, state, isInFrame }: Scan): string {
  const query = new URLSearchParams({
    appid: readSettings().wechatApp?.id ?? '',
    redirect_uri: returnAddress,
    response_type: 'code',
    scope: 'snsapi_login',
    state,
    lang: 'cn',
    ...(isInFrame && {
      login_type: 'jssdk',
      self_redirect: 'true',
      style: 'black',
      href: `data:text/css;base64,${Buffer.from(FRAME_STYLE).toString('base64')}`,
    }),
  });
  return `${wechatPage()}/connect/qrconnect?${query}#wechat_redirect`;
}

/** Null when WeChat refuses or doesn't answer; the log then says why. */
async function ask(path: string, query: Record<string, string>): Promise<Record<string, unknown> | null> {
  const sent = Object.values(query);
  try {
    const { content } = await askPlatform(`https://api.weixin.qq.com/sns/${path}?${new URLSearchParams(query)}`);
    if (!content.errcode) return content;
    logRefusal('微信登录', content.errcode, content.errmsg, sent);
  } catch (error) {
    logNoAnswer('微信登录', error, sent);
  }
  return null;
}

const textIn = (value: unknown) => (typeof value === 'string' ? value : '');

export interface WechatPerson {
  subject: string;
  /** May be empty. */
  nickname: string;
}

/** Who confirmed the scan behind this code, which works once; null when WeChat doesn't say. */
export async function personOfCode(code: string): Promise<WechatPerson | null> {
  const { id = '', secret = '' } = readSettings().wechatApp ?? {};
  const token = await ask('oauth2/access_token', { appid: id, secret, code, grant_type: 'authorization_code' });
  if (!token) return null;
  const openid = textIn(token.openid);
  const person = await ask('userinfo', { access_token: textIn(token.access_token), openid, lang: 'zh_CN' });
  // The openid is another in each app. It stands for who has no unionid, not for who could not be asked for it: she would
  // be somebody else the next time.
  const subject = textIn(token.unionid) || (person && (textIn(person.unionid) || openid));
  return subject ? { subject, nickname: textIn(person?.nickname).trim() } : null;
}
