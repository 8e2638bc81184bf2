import { dingtalkStandIn } from './dingtalk.ts';
import { feishuStandIn } from './feishu.ts';
import { mailStandIn } from './mail.ts';
import { startPage } from './pages.ts';
import { type Platform, servePlatforms } from './serve.ts';
import { smsStandIn } from './sms.ts';
import { wechatStandIn } from './wechat.ts';
import { wecomStandIn } from './wecom.ts';

const wechat = wechatStandIn().platforms;
const wecom = wecomStandIn().platforms;
const SHARED = 'open.weixin.qq.com';

/** Some have several hosts: on these they say what to enter, and show what arrived. */
const PAGES = {
  短信: 'dysmsapi.aliyuncs.com',
  邮件: 'smtp.school.cn',
  微信: SHARED,
  企业微信: 'login.work.weixin.qq.com',
  钉钉: 'login.dingtalk.com',
  飞书: 'accounts.feishu.cn',
};

/** Each host that the service asks, or sends people to. */
const platforms: Record<string, Platform> = {
  ...dingtalkStandIn().platforms,
  ...feishuStandIn().platforms,
  ...wecom,
  ...wechat,
  [SHARED]: (question) => (question.path === '/connect/oauth2/authorize' ? wecom : wechat)[SHARED](question),
  ...smsStandIn().platforms,
  '': () => startPage(PAGES),
};

export async function serveAllPlatforms(port: number) {
  const mail = await mailStandIn(port + 1);
  return servePlatforms({ ...platforms, ...mail.platforms }, port);
}
