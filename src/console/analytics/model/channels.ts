/** Where somebody came from when she first met the platform. */
export const channelLabels: Record<string, string> = {
  DIRECT: '直接访问',
  WECHAT: '微信',
  BAIDU: '百度',
  DOUYIN: '抖音',
  XIAOHONGSHU: '小红书',
  WEIBO: '微博',
  BILIBILI: '哔哩哔哩',
  QQ: 'QQ',
  GOOGLE: 'Google',
  BING: 'Bing',
  EMAIL: '邮件',
  PARTNER: '合作渠道',
  REFERRAL: '用户推荐',
  OTHER: '其他',
  UNKNOWN: '未知来源',
};

export const registrationMethodLabels: Record<string, string> = {
  EMAIL: '邮箱',
  PHONE: '手机号',
  WECHAT: '微信',
  SSO: '学校 SSO',
  OTHER: '其他 / 历史',
};
