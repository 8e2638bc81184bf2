import { dingtalkStandIn } from './dingtalk.ts';
import { feishuStandIn } from './feishu.ts';
import { type Platform, servePlatforms } from './serve.ts';
import { wecomStandIn } from './wecom.ts';

/** Each host that the service asks, or sends people to. */
const platforms: Record<string, Platform> = {
  ...dingtalkStandIn().platforms,
  ...feishuStandIn().platforms,
  ...wecomStandIn().platforms,
};

export const serveAllPlatforms = (port: number) => servePlatforms(platforms, port);
