/** What a deployment says about itself when the workbench is built. */
const settings: Partial<Record<string, string>> = import.meta.env ?? {};

export const supportEmail = settings.VITE_SUPPORT_EMAIL;
/** The WeChat ID of the teachers' community. */
export const communityWechatId = settings.VITE_COMMUNITY_WECHAT_ID;
