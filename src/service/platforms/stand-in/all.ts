import { dingtalkStandIn } from './dingtalk.ts';
import { feishuStandIn } from './feishu.ts';
import { type Platform, servePlatforms } from './serve.ts';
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
};

export const serveAllPlatforms = (port: number) => servePlatforms(platforms, port);
