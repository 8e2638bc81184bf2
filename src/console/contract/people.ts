/** The way from registering to teaching with the workbench, in its order. */
export const ACTIVATION_STAGES = {
  registered: '注册成功',
  created_class: '创建班级',
  student_page: '进入学生页面',
  student_import_opened: '点击添加/导入学生',
  student_import_started: '开始 Excel / 手动导入',
  student_import_mapping_reached: '到达字段确认页',
  student_import_succeeded: '导入成功',
  ten_students: '导入 ≥ 10 名学生',
  first_teaching_action: '完成首次教学动作',
  second_active_day: '第二个活跃日',
} as const;
/**
 * Follows the keys of the table above; a stage that is renamed there breaks each typed use of the
 * old key.
 */
export type ActivationStageKey = keyof typeof ACTIVATION_STAGES;

export interface ActivationStage {
  key: ActivationStageKey;
  label: string;
  /** From 1. */
  order: number;
  /**
   * Sent along with `order`, so that progress can be shown without counting the table. Over the
   * ten stages above, `first_teaching_action` would be 9 of 10.
   */
  totalStages: number;
  /** The last stage is reached. */
  completed: boolean;
  dataState: 'COMPLETE' | 'PARTIAL' | 'COLLECTING';
  reachedAt: string | null;
}

/**
 * `PlanCode` is taken from these keys, so 'FREE' is the only plan that a row can carry until
 * another one is added here.
 */
export const PLANS = { FREE: '免费版' } as const;
type PlanCode = keyof typeof PLANS;

/**
 * `PLANS` must be declared before this table: the description of `HIGH_FREQUENCY_FREE` reads its
 * label while the module loads. The 10 uses, 14 days and 7 days are only words here; changing them
 * changes no selection.
 */
export const USER_SEGMENTS = {
  AWAITING_ACTIVATION: { label: '待激活', description: '尚未到达激活漏斗最后一步' },
  HIGH_FREQUENCY_FREE: { label: '高频免费', description: `近30天有效使用至少10次的${PLANS.FREE}用户` },
  EXPIRING_SOON: { label: '即将到期', description: '会员将在未来14天到期' },
  INACTIVE_7D: { label: '7天未使用', description: '近7天没有有效使用' },
} as const;
export type UserSegment = keyof typeof USER_SEGMENTS;

export const REGISTRATION_METHODS = {
  EMAIL: '邮箱',
  PHONE: '手机号',
  WECHAT: '微信',
  SSO: 'SSO',
  OTHER: '其他',
} as const;
export type RegistrationMethod = keyof typeof REGISTRATION_METHODS;

/**
 * Keys are the names of the columns, values their Chinese headings. Renaming a key changes
 * `UserExportColumn`, rewording a heading doesn't.
 */
export const USER_EXPORT_COLUMNS = {
  userId: '用户编号',
  publicCode: '公开编号',
  displayName: '显示名',
  registrationMethod: '注册方式',
  createdAt: '注册时间',
  plan: '会员方案',
  membershipStatus: '会员状态',
  membershipExpiresAt: '会员到期时间',
  classCount: '班级数',
  studentCount: '学生数',
  activationStage: '激活阶段',
  usageEvents30d: '近30天使用次数',
  lastActiveAt: '最近活跃时间',
  manualTags: '运营标签',
} as const;
export type UserExportColumn = keyof typeof USER_EXPORT_COLUMNS;

export const MOST_TAG_LETTERS = 40;
export const MOST_NOTE_LETTERS = 500;

export interface ManualTag {
  id: string;
  name: string;
}

export interface UserNote {
  id: string;
  note: string;
  authorName: string;
  createdAt: string;
}

/** What list and detail say of a teacher. */
export interface PlatformUserRow {
  userId: number;
  publicCode: string;
  displayName: string;
  /** The contact as far as the operator may see it; empty when there is none. */
  registrationLabel: string;
  registrationMethod: RegistrationMethod;
  email: string;
  plan: PlanCode;
  membershipStatus: string;
  classCount: number;
  studentCount: number;
  activationStage: ActivationStage;
  usageEvents30d: number;
  manualTags: ManualTag[];
  /**
   * null when no activity is known, which is not the same as activity long ago.
   */
  lastActiveAt: string | null;
}

/**
 * `totalUsers` is a number of its own beside `users`, which may hold just a part of them;
 * `hasMore` tells whether others follow.
 */
export interface PlatformUserList {
  users: PlatformUserRow[];
  totalUsers: number;
  generatedAt: string;
  hasMore: boolean;
}

/**
 * Extends the row, so a detail fits wherever a row is expected. Dates of membership and profile,
 * notes, events and orders come only with the detail.
 */
export interface PlatformUserDetail extends PlatformUserRow {
  usageEvents: number;
  importedRoster: boolean;
  membershipExpiresAt: string | null;
  createdAt: string;
  profileCompletedAt: string | null;
  /** null: there are no points yet. */
  pointsBalance: number | null;
  /**
   * Each segment comes with its own verdict, so an entry in this list doesn't yet mean that the
   * teacher belongs to it: look at `matched`.
   */
  ruleSegments: { key: UserSegment; matched: boolean }[];
  notes: UserNote[];
  recentEvents: { occurredAt: string; eventName: string; route: string | null }[];
  orders: {
    outTradeNo: string;
    packageName: string;
    provider: string;
    /**
     * In fen, a hundredth of a yuan: 123456 is 1,234.56 yuan. Whole numbers keep sums free of
     * rounding.
     */
    amountFen: number;
    paidAt: string | null;
    createdAt: string;
  }[];
}

/** Each is "ALL" for no restriction. */
export interface UserDirectoryFilters {
  query: string;
  /**
   * Plain strings, not `PlanCode` or `UserSegment`, because "ALL" is no key of those tables. The
   * compiler therefore doesn't catch a misspelt filter.
   */
  plan: string;
  activation: string;
  segment: string;
}

export interface TagCoverageOverview {
  generatedAt: string;
  totals: { users: number; taggedUsers: number; untaggedUsers: number; tags: number };
  /** How many tags the search finds. */
  matchedTags: number;
  items: { key: string; name: string; users: number }[];
  offset: number;
  limit: number;
  hasMore: boolean;
}

/** Who has this tag, any, or none. */
export const TAG_SCOPES = ['tag', 'tagged', 'untagged'] as const;
export type TagScope = (typeof TAG_SCOPES)[number];

/**
 * Carries just four fields of each user, so these entries can't stand in for a `PlatformUserRow`.
 */
export interface TagUserList {
  totalUsers: number;
  generatedAt: string;
  users: { userId: number; displayName: string; publicCode: string; createdAt: string }[];
  offset: number;
  limit: number;
  hasMore: boolean;
}
