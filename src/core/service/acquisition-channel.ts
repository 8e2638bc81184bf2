/** How a visitor arrived, as the page's attribution script noted it. */
interface Arrival {
  source?: string | undefined;
  medium?: string | undefined;
  campaign?: string | undefined;
  /** The host of the page that linked here. */
  referrer?: string | undefined;
  referred?: boolean | undefined;
}

const CHANNELS: [string, RegExp][] = [
  ['WECHAT', /wechat|weixin|wxwork|mp\.weixin|servicewechat/],
  ['BAIDU', /baidu/],
  ['DOUYIN', /douyin/],
  ['XIAOHONGSHU', /xiaohongshu|xhs|rednote/],
  ['WEIBO', /weibo/],
  ['BILIBILI', /bilibili|b23\.tv/],
  ['QQ', /(^|\.)qq(\.com)?$/],
  ['GOOGLE', /google/],
  ['BING', /bing/],
  ['EMAIL', /e-?mail|newsletter|(^|\.)mail\./],
  ['PARTNER', /partner|hezuo/],
];

/** An invitation counts before the place where its link was found, a mark in the link before the linking page. */
export function acquisitionChannel({ source, medium, referrer, referred }: Arrival) {
  if (referred) return 'REFERRAL';
  const marks = [source, medium, referrer].filter(Boolean).map((mark) => (mark as string).toLowerCase());
  if (marks.length === 0) return 'DIRECT';
  for (const mark of marks) {
    const channel = CHANNELS.find(([, pattern]) => pattern.test(mark));
    if (channel) return channel[0];
  }
  return 'OTHER';
}
