/** What an operator may do. The service judges it anew at each request; a flag that is missing counts as false. */
export interface PlatformRights {
  canRead: boolean;
  canAnnotateUsers: boolean;
  canManageMembers: boolean;
  canManageSecurity: boolean;
  canManageChannels: boolean;
  canExportUsers: boolean;
  canEditContent: boolean;
  canReviewContent: boolean;
}

export interface PlatformAccess extends PlatformRights {
  /** Whose they are: another operator may have signed in in another tab. */
  userId?: number;
  /** She has proved in this browser who she is, and the time for it runs. */
  adminSessionActive: boolean;
  adminSessionExpiresAt: string | null;
}

export const CONSOLE_ROLES = ['admin', 'operator', 'viewer'] as const;
export type ConsoleRole = (typeof CONSOLE_ROLES)[number];

export const CONSOLE_ROLE_LABELS: Record<ConsoleRole, string> = { admin: '管理员', operator: '运营', viewer: '只读' };

/** What an operator confirms in person each time, with its name in the audit; null: it stands there as it is. */
export const PLATFORM_ACTIONS = {
  'platform.security.grant': '验证后台访问',
  'platform.security.update': '修改安全策略',
  'platform.security.revoke': '撤销后台会话',
  'platform.members.add': '添加成员',
  'platform.members.update': '调整成员角色',
  'platform.members.remove': '移除后台访问',
  'platform.channels.create': '创建消息渠道',
  'platform.channels.update': '更新消息渠道',
  'platform.rules.update': '调整告警规则',
  'platform.content.review': null,
  'platform.content.offline': null,
} as const;
export type PlatformActionId = keyof typeof PLATFORM_ACTIONS;

export interface ActionProofBinding {
  challengeId: string;
  verificationToken: string;
  action: PlatformActionId;
  /** What the action is done to. */
  target: string;
}
