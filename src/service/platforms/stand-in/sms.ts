import { signForAliyun } from '../../messages/aliyun.ts';
import { signForTencent } from '../../messages/tencent.ts';
import { trialPage } from './pages.ts';
import type { Platform, Question, Reply } from './serve.ts';

const SIGN = '课岚网';
const KEY = { id: 'LTAI1', secret: 'sms-secret/+=' };
const ALIYUN = { code: 'SMS_1', notice: 'SMS_2' };
const TENCENT = { app: '1400000000', code: '1110', notice: '1111' };
const GATEWAY_KEY = 'gate+key/1=';

const TEXTS = {
  code: (code: string) => `【${SIGN}】验证码 ${code}，5 分钟内有效，不要告诉他人。`,
  notice: `【${SIGN}】你的账号不再使用这个手机号登录。`,
};

/** What a provider refuses, by the words of 阿里云, 腾讯云 and a gateway. */
const REFUSALS = {
  这个手机号今天收到的已够多: ['isv.BUSINESS_LIMIT_CONTROL', 'LimitExceeded.PhoneNumberDailyLimit', 105],
  余额不足: ['isv.AMOUNT_NOT_ENOUGH', 'FailedOperation.InsufficientBalanceInSmsPackage', 106],
} as const;
const TROUBLES = [...(Object.keys(REFUSALS) as (keyof typeof REFUSALS)[]), '不答复', '答到一半断开'] as const;

/** 阿里云, 腾讯云 and a small provider's gateway, with the phones behind them. A page at each address shows these. */
export function smsStandIn() {
  const troubles = new Set<(typeof TROUBLES)[number]>();
  const phones: { to: string; text: string; at: Date }[] = [];
  const nonces = new Set<unknown>();
  const refusal = (provider: 0 | 1 | 2) => {
    const [name, codes] = Object.entries(REFUSALS).find(([name]) => (troubles as Set<string>).has(name)) ?? [];
    return codes && { code: codes[provider], words: `${name}` };
  };

  /** The phone may get the message although nobody hears of it. */
  function take(to: string, text: string, answer: unknown): Reply {
    phones.unshift({ to, text, at: new Date() });
    if (troubles.has('不答复')) return { silent: true };
    return troubles.has('答到一半断开') ? { brokenOff: answer } : { json: answer };
  }

  function aliyun({ query, headers, body }: Question): Reply {
    const refuse = (Code: string, Message: string, status = 400): Reply => ({
      status,
      json: { Code, Message, RequestId: 'A-1' },
    });
    const asked = Object.fromEntries(query);
    const [, id, names = '', signature] =
      /^ACS3-HMAC-SHA256 Credential=(.+),SignedHeaders=(.+),Signature=(\w+)$/.exec(headers.authorization ?? '') ?? [];
    if (id !== KEY.id) return refuse('InvalidAccessKeyId.NotFound', 'Specified access key is not found.', 404);
    const own = names.split(';').filter((name) => name !== 'x-acs-content-sha256');
    const signed = Object.fromEntries(own.map((name) => [name, String(headers[name])]));
    const right = signForAliyun(KEY.secret, asked, signed);
    if (body || right.names !== names || right.signature !== signature)
      return refuse(
        'SignatureDoesNotMatch',
        `Specified signature is not matched with our calculation. server string to sign is: ${right.queryText}`,
      );
    const { 'x-acs-date': date = '', 'x-acs-signature-nonce': nonce, host } = signed;
    if (!host || !(Math.abs(Date.parse(date) - Date.now()) < 15 * 60_000) || !/T\d\d:\d\d:\d\dZ$/.test(date))
      return refuse('InvalidTimeStamp.Expired', 'Specified time stamp or date value is expired.');
    if (!nonce || nonces.has(nonce)) return refuse('SignatureNonceUsed', 'Specified signature nonce was used already.');
    nonces.add(nonce);
    if (signed['x-acs-action'] !== 'SendSms' || signed['x-acs-version'] !== '2017-05-25')
      return refuse('InvalidAction.NotFound', 'Specified api is not found', 404);

    const { PhoneNumbers: to = '', SignName, TemplateCode, TemplateParam = '{}' } = asked;
    const refused = refusal(0);
    if (refused) return refuse(refused.code as string, refused.words, 200);
    if (SignName !== SIGN) return refuse('isv.SMS_SIGNATURE_ILLEGAL', '该账号下找不到对应签名', 200);
    if (!/^1\d{10}$/.test(to)) return refuse('isv.MOBILE_NUMBER_ILLEGAL', `${to}无效号码`, 200);
    const { code } = JSON.parse(TemplateParam);
    const answer = { Code: 'OK', Message: 'OK', BizId: '9^0', RequestId: 'A-1' };
    if (TemplateCode === ALIYUN.notice) return take(to, TEXTS.notice, answer);
    if (TemplateCode !== ALIYUN.code) return refuse('isv.SMS_TEMPLATE_ILLEGAL', '该账号下找不到对应模板', 200);
    if (!/^\d{4,6}$/.test(code)) return refuse('isv.TEMPLATE_MISSING_PARAMETERS', '模板变量缺少对应参数值', 200);
    return take(to, TEXTS.code(code), answer);
  }

  /** Refuses with status 200, whatever it is. */
  function tencent({ headers, body }: Question): Reply {
    const fail = (Code: string, Message: string): Reply => ({
      json: { Response: { Error: { Code, Message }, RequestId: 'T-1' } },
    });
    const seconds = Number(headers['x-tc-timestamp']);
    if (!(Math.abs(Date.now() / 1000 - seconds) < 300)) return fail('AuthFailure.SignatureExpire', '签名过期');
    const { scope, signature } = signForTencent({ host: String(headers.host), secret: KEY.secret }, seconds, body);
    const right = `TC3-HMAC-SHA256 Credential=${KEY.id}/${scope}, SignedHeaders=content-type;host, Signature=${signature}`;
    if (headers.authorization !== right || headers['content-type'] !== 'application/json')
      return fail('AuthFailure.SignatureFailure', `The provided credentials could not be validated: ${body}`);
    if (headers['x-tc-action'] !== 'SendSms' || headers['x-tc-version'] !== '2021-01-11')
      return fail('InvalidAction', '接口不存在');

    const { PhoneNumberSet, SmsSdkAppId, SignName, TemplateId, TemplateParamSet } = JSON.parse(body);
    const [to] = PhoneNumberSet;
    const status = (Code: string, Message: string) => ({
      Response: { SendStatusSet: [{ PhoneNumber: to, Code, Message, SerialNo: '1', Fee: 1 }], RequestId: 'T-1' },
    });
    const refuse = (code: string, words: string): Reply => ({ json: status(code, words) });
    if (SmsSdkAppId !== TENCENT.app) return fail('UnauthorizedOperation.SmsSdkAppIdVerifyFail', 'SmsSdkAppId 校验失败');
    const refused = refusal(1);
    if (refused) return refuse(refused.code as string, refused.words);
    if (SignName !== SIGN) return refuse('FailedOperation.SignatureIncorrectOrUnapproved', '签名未审批或格式错误');
    if (!/^\+861\d{10}$/.test(to)) return refuse('InvalidParameterValue.IncorrectPhoneNumber', `手机号格式错误：${to}`);
    const text = { [TENCENT.code]: TEXTS.code(TemplateParamSet[0]), [TENCENT.notice]: TEXTS.notice }[TemplateId];
    if (!text) return refuse('FailedOperation.TemplateIncorrectOrUnapproved', '模板未审批或不存在');
    if (TemplateParamSet.length !== (TemplateId === TENCENT.code ? 2 : 0))
      return refuse('FailedOperation.TemplateParamSetNotMatchApprovedTemplate', '请求内容与审核通过的模板内容不匹配');
    return take(to.slice(3), text, status('Ok', 'send success'));
  }

  function gateway({ path, headers, body, query }: Question): Reply {
    const form = Object.fromEntries(new URLSearchParams(body));
    const refuse = (code: number, msg: string): Reply => ({ json: { code, msg } });
    if (path !== '/send') return { status: 404, json: {} };
    if (!headers['content-type']?.startsWith('application/x-www-form-urlencoded') || query.size > 0)
      return refuse(100, '只接受表单');
    if (form.key !== GATEWAY_KEY) return refuse(101, `key 错误：${form.key}`);
    const refused = refusal(2);
    if (refused) return refuse(refused.code as number, `${refused.words}：${form.mobile}，${form.content}`);
    if (!/^1\d{10}$/.test(form.mobile ?? '')) return refuse(102, '手机号错误');
    if (!form.content?.startsWith(`【${SIGN}】`)) return refuse(103, '内容没有签名');
    return take(form.mobile ?? '', form.content, { code: 0, msg: 'ok' });
  }

  const settings = {
    aliyun: `aliyun://${KEY.id}:${KEY.secret}@dysmsapi.aliyuncs.com?sign=${SIGN}&code=${ALIYUN.code}&notice=${ALIYUN.notice}`,
    tencent: `tencent://${KEY.id}:${KEY.secret}@sms.tencentcloudapi.com?app=${TENCENT.app}&sign=${SIGN}&code=${TENCENT.code}&notice=${TENCENT.notice}`,
    gateway: `https://sms.school.cn/send?key=${GATEWAY_KEY}&mobile={phone}&content=【${SIGN}】{text}`,
  };
  const shown = trialPage(
    '手机短信',
    { 阿里云: settings.aliyun, 腾讯云: settings.tencent, '短信网关（SMS_ACCEPTED="code":0）': settings.gateway },
    TROUBLES,
    troubles,
    () => phones.map(({ to, text, at }) => `${at.toLocaleTimeString('zh-CN')} ${to}\n${text}`),
  );
  const withPage =
    (platform: Platform): Platform =>
    (question) =>
      (question.method === 'GET' ? shown : platform)(question);
  return {
    platforms: {
      'dysmsapi.aliyuncs.com': withPage(aliyun),
      'sms.tencentcloudapi.com': withPage(tencent),
      'sms.school.cn': withPage(gateway),
    },
    /** What to start the service with, as `SMS_URL`. */
    settings,
    /** The newest first. */
    phones,
    troubles,
  };
}
