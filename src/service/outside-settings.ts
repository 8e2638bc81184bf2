import { parseUrl } from '#core/parse-url.ts';

/** A setting that can't be read, or that lacks another: the message names it, and never shows its value. */
export class WrongSetting extends Error {}

/** A provider of text messages. `notice` is the template that tells a former phone. */
export type SmsSettings =
  | (CloudAccess & { provider: 'ALIYUN' })
  | (CloudAccess & { provider: 'TENCENT'; app: string })
  | { provider: 'GATEWAY'; address: string; form: [name: string, value: string][]; accepted: string | undefined };

interface CloudAccess {
  host: string;
  keyId: string;
  secret: string;
  sign: string;
  code: string;
  notice: string | undefined;
}

/** As administrators know the provider. */
export const nameOfSms = (sms: SmsSettings) =>
  sms.provider === 'GATEWAY' ? new URL(sms.address).host : { ALIYUN: '阿里云', TENCENT: '腾讯云' }[sms.provider];

export interface MailSettings {
  host: string;
  port: number;
  /** Speaks TLS from the first byte; else by STARTTLS. */
  secure: boolean;
  from: { name: string; address: string };
  user: string;
  /** Without one nobody signs in at the mail server. */
  password: string | undefined;
}

/** What connects the service to people outside. What is undefined isn't connected. */
export interface OutsideSettings {
  sms: SmsSettings | undefined;
  mail: MailSettings | undefined;
  /** The 网站应用 by which people sign in with WeChat. */
  wechatApp: { id: string; secret: string } | undefined;
  /** For trials: where a program of this machine stands in for the platforms outside, as `http://127.0.0.1:4199`. */
  platformsUrl: string | undefined;
}

const refuse = (name: string, what: string): never => {
  throw new WrongSetting(`环境变量 ${name} ${what}`);
};

/** Keys and passwords stand as they are: `+`, `#` and a lone `%` mean themselves, and `%26` is an `&`. */
const fieldsOf = (query: string) => new URLSearchParams(query.replaceAll('+', '%2B'));

const CLOUDS = {
  aliyun: {
    shape: 'aliyun://KEYID:SECRET@dysmsapi.aliyuncs.com?sign=签名&code=模板&notice=模板',
    needs: ['sign', 'code'],
  },
  tencent: {
    shape: 'tencent://ID:KEY@sms.tencentcloudapi.com?app=应用ID&sign=签名&code=模板&notice=模板',
    needs: ['app', 'sign', 'code'],
  },
};

function smsOf({ SMS_URL, SMS_ACCEPTED }: NodeJS.ProcessEnv): SmsSettings | undefined {
  if (!SMS_URL) return SMS_ACCEPTED ? refuse('SMS_ACCEPTED', '只与 SMS_URL 一起使用：请同时设置 SMS_URL。') : undefined;
  const [, scheme = '', rest = ''] = /^(aliyun|tencent|https?):\/\/(.*)$/s.exec(SMS_URL.trim()) ?? [];
  if (!rest) refuse('SMS_URL', '无法识别：应以 aliyun://、tencent://、https:// 或 http:// 开头。');
  if (scheme === 'aliyun' || scheme === 'tencent') return cloudOf(scheme, rest);

  const [, place = '', query = ''] = /^([^?]*)\??(.*)$/s.exec(rest) ?? [];
  const address = `${scheme}://${place}`;
  if (!URL.canParse(address) || place.includes('@') || place.includes('#'))
    refuse(
      'SMS_URL',
      '中的网关地址无法识别：应写成 https://sms.school.cn/send?key=…&mobile={phone}&content=【课岚网】{text}。',
    );
  const form = [...fieldsOf(query)];
  for (const part of ['{phone}', '{text}'])
    if (!form.some(([, value]) => value.includes(part)))
      refuse('SMS_URL', `缺少 ${part}：网关要从 ? 后面的参数得知${part === '{phone}' ? '手机号' : '短信内容'}。`);
  return { provider: 'GATEWAY', address, form, accepted: SMS_ACCEPTED || undefined };
}

function cloudOf(scheme: keyof typeof CLOUDS, rest: string): SmsSettings {
  const { shape, needs } = CLOUDS[scheme];
  const [, keyId = '', secret = '', host = '', query = ''] = /^([^:@]+):(.+)@([\w.-]+)\/?\?(.*)$/s.exec(rest) ?? [];
  if (!host) refuse('SMS_URL', `无法识别：应写成 ${shape}。`);
  const fields = fieldsOf(query);
  const missing = needs.filter((name) => !fields.get(name));
  if (missing.length > 0) refuse('SMS_URL', `缺少 ${missing.join('、')}：应写成 ${shape}。`);
  const field = (name: string) => fields.get(name) ?? '';
  const access = {
    host,
    keyId,
    secret,
    sign: field('sign'),
    code: field('code'),
    notice: field('notice') || undefined,
  };
  return scheme === 'aliyun'
    ? { provider: 'ALIYUN', ...access }
    : { provider: 'TENCENT', app: field('app'), ...access };
}

function mailOf({ MAIL_URL, MAIL_FROM, MAIL_PASSWORD }: NodeJS.ProcessEnv): MailSettings | undefined {
  if (!MAIL_URL) {
    for (const [name, value] of Object.entries({ MAIL_FROM, MAIL_PASSWORD }))
      if (value) refuse(name, '只与 MAIL_URL 一起使用：请同时设置 MAIL_URL。');
    return;
  }
  const [, scheme, user, place = ''] = /^(smtps?):\/\/(?:(.+)@)?([^@/]+)\/?$/.exec(MAIL_URL.trim()) ?? [];
  const server = URL.canParse(`http://${place}`) ? new URL(`http://${place}`) : undefined;
  if (!server || /[?#]/.test(place))
    return refuse('MAIL_URL', '无法识别：应写成 smtps://smtp.school.cn:465 或 smtp://smtp.school.cn:587。');
  if (user?.includes(':')) refuse('MAIL_URL', '中不写密码：请把它写入 MAIL_PASSWORD。');

  if (!MAIL_FROM) return refuse('MAIL_URL', '还需要发件人：请设置 MAIL_FROM，例如 课岚网 <kelan@school.cn>。');
  const [, name = '', named, plain] =
    /^(?:"?([^"<>]*?)"?\s*<([^\s<>@]+@[^\s<>@]+)>|([^\s<>@]+@[^\s<>@]+))$/.exec(MAIL_FROM.trim()) ?? [];
  const address = named ?? plain;
  if (!address) return refuse('MAIL_FROM', '无法识别：应写成 kelan@school.cn 或 课岚网 <kelan@school.cn>。');
  const secure = scheme === 'smtps';
  return {
    host: server.hostname.replace(/^\[|\]$/g, ''),
    port: Number(/:(\d+)$/.exec(place)?.[1] ?? (secure ? 465 : 587)),
    secure,
    from: { name: name.trim(), address },
    user: user?.replaceAll('%40', '@') ?? address,
    password: MAIL_PASSWORD || undefined,
  };
}

function wechatAppOf({ WECHAT_APP }: NodeJS.ProcessEnv) {
  if (!WECHAT_APP) return;
  const [, id = '', secret = ''] = /^([^:\s]+):(\S+)$/.exec(WECHAT_APP.trim()) ?? [];
  return id ? { id, secret } : refuse('WECHAT_APP', '无法识别：应写成 APPID:APPSECRET。');
}

function platformsUrlOf({ PLATFORMS_URL }: NodeJS.ProcessEnv) {
  if (!PLATFORMS_URL) return;
  const [address] = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\]):\d+(?=\/*$)/.exec(PLATFORMS_URL.trim()) ?? [];
  return address ?? refuse('PLATFORMS_URL', '只用于试用，应是本机地址：http://127.0.0.1:端口。');
}

/** Where people open the workbench, whichever of its pages the address was copied from. */
export function siteAddressOf({ SITE_URL }: NodeJS.ProcessEnv): string | undefined {
  if (!SITE_URL) return;
  const address = parseUrl(SITE_URL.trim());
  if (!address || !/^https?:$/.test(address.protocol))
    return refuse('SITE_URL', '无法识别：应是大家打开课岚网的地址，例如 https://kelan.example.cn。');
  return address.origin;
}

export function readOutsideSettings(environment: NodeJS.ProcessEnv): OutsideSettings {
  const platformsUrl = platformsUrlOf(environment);
  const [sms, mail, wechatApp] = [smsOf(environment), mailOf(environment), wechatAppOf(environment)];
  const site = siteAddressOf(environment);
  for (const [name, isSet] of Object.entries({ MAIL_URL: mail, WECHAT_APP: wechatApp }))
    if (isSet && !site)
      refuse(name, '还需要 SITE_URL：请把它设为大家打开课岚网的地址，例如 https://kelan.example.cn。');
  if (wechatApp && !platformsUrl && !site?.startsWith('https:'))
    refuse('WECHAT_APP', '要求 SITE_URL 以 https:// 开头：微信只返回这样的地址。');
  return { sms, mail, wechatApp, platformsUrl };
}

/** For the start: what people outside are reached by. */
export const connectionsOf = ({ sms, mail, wechatApp }: OutsideSettings) =>
  [
    `短信：${sms ? nameOfSms(sms) : '未接通'}`,
    `邮件：${mail ? mail.host : '未接通'}`,
    `微信：${wechatApp ? '已接通' : '未接通'}`,
  ].join(' · ');
