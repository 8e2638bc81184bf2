/**
 * Describes alerting as the console handles it: rules name a channel by its id, and deliveries
 * record what was sent through a channel and how it went. The unions of providers, statuses and
 * reasons are taken from the keys of their label tables, so a new key widens its type at once.
 * `ROBOT_ADDRESSES` is a record over the providers: a provider added here without an address there
 * doesn't compile.
 */
export const ALERT_PROVIDERS = { feishu: '飞书', wecom: '企业微信' } as const;
export type AlertProvider = keyof typeof ALERT_PROVIDERS;

/** Where the robots of both platforms live, and nothing else does. */
export const ROBOT_ADDRESSES: Record<AlertProvider, string> = {
  feishu: 'https://open.feishu.cn/open-apis/bot/v2/hook/',
  wecom: 'https://qyapi.weixin.qq.com/cgi-bin/webhook/send?key=',
};

export const ALERT_KINDS = ['js', 'api'] as const;
export type AlertKind = (typeof ALERT_KINDS)[number];

export interface AlertChannel {
  id: string;
  name: string;
  provider: AlertProvider;
  enabled: boolean;
  /** Of its address and secret, which never come back. */
  revision: number;
  /**
   * The revision that was tested rather than a flag: a test at revision 3 no longer counts once
   * the channel stands at 4. null equals no revision, so such a channel is untested.
   */
  tested_revision: number | null;
}

export interface AlertRule {
  kind: AlertKind;
  enabled: boolean;
  /** Errors in 5 minutes. */
  threshold: number;
  /** Percent of answers that are 5xx; only `api` looks at it. */
  error_rate: number;
  /**
   * The `id` of an `AlertChannel`; null when the rule names none.
   */
  channel_id: string | null;
}

export interface AlertSettings {
  channels: AlertChannel[];
  rules: AlertRule[];
  runtime: { automationEnabled: boolean; credentialsConfigured: boolean };
}

export const DELIVERY_STATUSES = {
  pending: '等待发送',
  sending: '发送中',
  sent: '已发送',
  failed: '发送失败',
  cancelled: '已取消',
} as const;
export type AlertDeliveryStatus = keyof typeof DELIVERY_STATUSES;

export const DELIVERY_REASONS = {
  unsafe_address: '目标地址未通过安全检查。',
  http_rejected: '消息平台未接受此次 HTTP 请求。',
  invalid_response: '消息平台返回了无法识别的响应。',
  provider_rejected: '消息平台返回了业务失败结果。',
  network_or_configuration_error: '网络连接或渠道配置异常。',
  credential_unavailable: '渠道凭据暂不可用。',
  credential_or_payload_invalid: '渠道凭据或发送内容未通过检查。',
  lease_expired: '发送任务的处理租约已过期，未确认此次结果。',
  channel_disabled: '渠道已停用。',
  rule_changed: '告警规则已变更。',
} as const;
export type AlertDeliveryReason = keyof typeof DELIVERY_REASONS;

export interface AlertDelivery {
  id: number;
  /**
   * `test` stands beside the kinds of rules and not in `ALERT_KINDS`, so no rule can be of this
   * kind.
   */
  kind: AlertKind | 'test';
  event: 'test' | 'anomaly' | 'recovered';
  channel_id: string;
  status: AlertDeliveryStatus;
  attempts: number;
  created_at: string;
  sent_at: string | null;
  reason: AlertDeliveryReason | null;
}

export interface AlertDeliveryList {
  items: AlertDelivery[];
  total: number;
}

export const DELIVERY_PAGE = 50;
export const LAST_DELIVERY_OFFSET = 100_000;

export const isTested = ({ revision, tested_revision }: Pick<AlertChannel, 'revision' | 'tested_revision'>) =>
  tested_revision === revision;

/** What an operator sets of a rule. */
export interface AlertRuleFields {
  channelId: string | null;
  enabled: boolean;
  threshold: number;
  errorRate: number;
}
