import type { DirectorySyncRun, SsoProtocol, SsoProviderKind, SsoProviderStatus } from '../contract/sign-on.ts';

export const ssoProviderKindLabels: Record<SsoProviderKind, string> = {
  WECOM: '企业微信',
  DINGTALK: '钉钉',
  LARK: '飞书',
  OIDC: 'OAuth 2.0 / OIDC',
};

export const ssoProviderStatusLabels: Record<SsoProviderStatus, string> = {
  DRAFT: '待启用',
  ACTIVE: '已启用',
  DISABLED: '已停用',
};

/** What a kind of provider implies for the form. */
export interface SsoProtocolPreset {
  protocol: SsoProtocol;
  issuerUrl: string;
  scopes: string[];
  /** Asks for the school's identifier on the platform: the issuer follows from it. */
  needsTenant: boolean;
  needsAgent: boolean;
}

/** The platforms name no issuer of their own: here it is their sign-in host with the school as its path. */
const PLATFORMS: Record<string, { host: string; scopes: string[]; needsAgent: boolean }> = {
  WECOM: { host: 'https://login.work.weixin.qq.com', scopes: [], needsAgent: true },
  DINGTALK: { host: 'https://login.dingtalk.com', scopes: ['openid', 'corpid'], needsAgent: false },
  LARK: { host: 'https://open.feishu.cn', scopes: ['contact:user.base:readonly'], needsAgent: false },
};

export function ssoProtocolPreset(kind: SsoProviderKind, tenant = ''): SsoProtocolPreset {
  const platform = PLATFORMS[kind];
  if (!platform) {
    const scopes = ['openid', 'profile', 'email'];
    return { protocol: 'OIDC', issuerUrl: '', scopes, needsTenant: false, needsAgent: false };
  }
  const { host, ...preset } = platform;
  const path = encodeURIComponent(tenant.trim());
  return { protocol: 'OAUTH2', issuerUrl: path && `${host}/${path}`, needsTenant: true, ...preset };
}

export const directorySyncRunNeedsReview = ({ status, confirmationRequired, summary }: DirectorySyncRun): boolean =>
  status === 'FAILED' || confirmationRequired || summary.conflicts > 0;

export const directorySyncRunSummary = ({ summary }: DirectorySyncRun): string =>
  `新增 ${summary.created} · 更新 ${summary.updated} · 停用 ${summary.inactivated} · 冲突 ${summary.conflicts}`;
