/*
 * Supplies the hints that the dialog for a new source sets beside its fields, looked up first by
 * kind and then by field.
 */
import type { SsoProviderKind } from '../../contract/sign-on.ts';
import type { SsoProviderDraft } from './sso-provider-draft.ts';

/**
 * The keys are those of the draft, so a field renamed there no longer compiles here. Both levels
 * are partial: a kind or field without an entry, such as DINGTALK's `agentId`, simply has no hint.
 */
type Hints = Partial<Record<keyof SsoProviderDraft, string>>;

/** What each platform's own console calls a field, and where it stands there. */
export const namesThere: Partial<Record<SsoProviderKind, Hints>> = {
  WECOM: {
    tenantId: '管理后台“我的企业”中的企业ID，以 ww 开头',
    agentId: '自建应用详情页中的 AgentId',
    clientId: '企业微信没有这一项，再填一次企业ID',
    clientSecret: '自建应用详情页中的 Secret',
    scopes: '企业微信不需要，留空',
  },
  DINGTALK: {
    tenantId: '开发者后台首页的 CorpId，以 ding 开头',
    clientId: '应用“凭证与基础信息”中的 Client ID（原 AppKey）',
    clientSecret: '应用“凭证与基础信息”中的 Client Secret（原 AppSecret）',
    scopes: '保留 openid corpid',
  },
  LARK: {
    tenantId:
      'tenant_key，飞书后台不显示。不知道时先填学校简称并启用，用飞书登录一次，页面会写出它；再用它重新添加，停用原来的',
    clientId: '应用“凭证与基础信息”中的 App ID，以 cli_ 开头',
    clientSecret: '应用“凭证与基础信息”中的 App Secret',
    scopes: '不会发送给飞书，不用修改',
  },
};
