import { dingtalkStandIn } from './dingtalk.ts';
import { feishuStandIn } from './feishu.ts';
import { mailStandIn } from './mail.ts';
import { type Platform, servePlatforms } from './serve.ts';
import { smsStandIn } from './sms.ts';
import { wechatStandIn } from './wechat.ts';
import { wecomStandIn } from './wecom.ts';

const wechat = wechatStandIn().platforms;
const wecom = wecomStandIn().platforms;
const SHARED = 'open.weixin.qq.com';

/** Each host that the service asks, or sends people to. */
const platforms: Record<string, Platform> = {
  ...dingtalkStandIn().platforms,
  ...feishuStandIn().platforms,
  ...wecom,
  ...wechat,
  [SHARED]: (question) => (question.path === '/connect/oauth2/authorize' ? wecom : wechat)[SHARED](question),
  ...smsStandIn().platforms,
};

export async function serveAllPlatforms(port: number) {
  const mail = await mailStandIn(port + 1);
  return servePlatforms({ ...platforms, ...mail.platforms }, port);
}
