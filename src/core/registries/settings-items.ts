/*
 * Holds the settings dialog as two tables, one of tabs and one of rows, and answers which tabs
 * there are and which rows stand in one. A row is tied to its tab by `group` alone, and the two
 * are joined by a filter on each call. Nothing here acts on a row's status, preference key or
 * link; they are handed on as they stand. The order of the tables is the order of the answers, so
 * moving a line moves it for callers too.
 */
import { createRegistry } from './registry.ts';
import type { RouteStatus } from './routes.ts';

type SettingsScope = 'personal' | 'workspace' | 'organization';

/** A tab of the settings dialog. */
export type SettingsGroup = { id: string; label: string; scope: SettingsScope };

/** A row of a settings tab. It edits a preference, leads to a page, or has a panel of its own. */
export type SettingsItem = {
  /**
   * Its first word needn't be the tab: `data.subjects` stands in `lists`. So never split an id to
   * find where a row belongs.
   */
  id: string;
  /**
   * The `id` of a tab. It is typed as any string, so a misspelt one compiles and the row then
   * stands in no tab; the test that counts the listed rows notices it.
   */
  group: string;
  label: string;
  /**
   * Written out for each row, though so far it equals the scope of the row's tab. Nothing here
   * compares the two, so change them together.
   */
  scope: SettingsScope;
  /**
   * Doesn't hide anything: `plugins.catalog` is a `PLACEHOLDER` and is still listed in its tab.
   */
  status: RouteStatus;
  /**
   * Needed for placeholders as well, where it says that the feature isn't open or connected yet.
   */
  note: string;
  /**
   * Not unique, so it can't identify a row: `personal.assignments` belongs to five rows in three
   * tabs, `lists`, `assignments` and `teaching`. Renaming it in one row parts that row from the
   * other four.
   */
  preferenceKey?: string;
  /**
   * Has to be the path of a route that is `LIVE`, which the test looks up. Rows may share one, as
   * `data.space` and `data.flow` do.
   */
  href?: string;
};

/**
 * The ids are what rows name in `group`, so renaming one means changing its rows too. A label may
 * differ from its id in meaning: `datetime` is shown as personal preferences.
 */
export const SettingsGroupRegistry = createRegistry<SettingsGroup>('SettingsGroupRegistry', [
  { id: 'account-security', label: '个人与账号', scope: 'personal' },
  { id: 'general', label: '常规', scope: 'personal' },
  { id: 'datetime', label: '个人偏好', scope: 'personal' },
  { id: 'notifications', label: '通知', scope: 'personal' },
  { id: 'plugins', label: '插件', scope: 'personal' },
  { id: 'data', label: '数据', scope: 'personal' },
  { id: 'lists', label: '列表管理', scope: 'personal' },
  { id: 'permissions', label: '权限', scope: 'workspace' },
  { id: 'organization', label: '创建学校组织', scope: 'organization' },
  { id: 'assignments', label: '作业', scope: 'personal' },
  { id: 'teaching', label: '教学设置', scope: 'personal' },
]);

// biome-ignore format: a table, one row a line
export const SettingsRegistry = createRegistry<SettingsItem>('SettingsRegistry', [
  { id: 'general.profile', group: 'general', label: '个人信息', scope: 'personal', status: 'LIVE', note: '管理姓名、头像与个人课表默认学科。' },
  { id: 'general.desktop-app', group: 'general', label: '桌面工作台', scope: 'personal', status: 'LIVE', note: '管理当前设备上的窗口、离线资料和原生操作。' },
  { id: 'general.desktop-updates', group: 'general', label: '应用更新', scope: 'personal', status: 'LIVE', note: '检查桌面版更新并从 Kelvo 官网下载安装包。' },
  { id: 'datetime.semester', group: 'datetime', label: '学期开学日', scope: 'personal', status: 'LIVE', note: '设置春季/秋季开学日，用于计算课表第 N 周。' },
  { id: 'datetime.week-start', group: 'datetime', label: '每周起始日', scope: 'personal', status: 'LIVE', note: '设置每周第一天（周日或周一），影响展示顺序和周数计算。' },
  { id: 'datetime.subscriptions', group: 'datetime', label: '日历订阅', scope: 'personal', status: 'LIVE', note: '选择要在日历中显示的事件数据源。' },
  { id: 'datetime.timetable-display', group: 'datetime', label: '课程表显示', scope: 'personal', status: 'LIVE', note: '设置课表周末、教师姓名和非本周课程显示偏好。' },
  { id: 'datetime.periods', group: 'datetime', label: '课表节次时间', scope: 'personal', status: 'LIVE', note: '自定义每日各节次的具体上课/下课时间。' },
  { id: 'notifications.webhook', group: 'notifications', label: 'Webhook 通知', scope: 'personal', status: 'LIVE', note: '管理飞书或企业微信通知地址。', preferenceKey: 'personal.notifications.webhook' },
  { id: 'notifications.teaching-memo', group: 'notifications', label: '教学备忘自动推送', scope: 'personal', status: 'LIVE', note: '课前自动推送教学备忘，并可开启每日课表摘要。', preferenceKey: 'personal.notifications.teachingMemo' },
  { id: 'plugins.catalog', group: 'plugins', label: '插件', scope: 'personal', status: 'PLACEHOLDER', note: '插件中心尚未开放。' },
  { id: 'data.subjects', group: 'lists', label: '学科', scope: 'personal', status: 'LIVE', note: '管理个人或组织学科列表，影响课程表学科选项。' },
  { id: 'data.class-positions', group: 'lists', label: '班级职务', scope: 'personal', status: 'LIVE', note: '维护名册中常用班级职务，导入名单时自动收录新职务。' },
  { id: 'data.classes', group: 'lists', label: '教学班级', scope: 'personal', status: 'LIVE', note: '查看当前可访问的教学班级及学年学期信息。' },
  { id: 'data.categories', group: 'lists', label: '作业分类', scope: 'personal', status: 'LIVE', note: '自定义作业分类标签，发布作业时可选用。', preferenceKey: 'personal.assignments' },
  { id: 'data.followup-tags', group: 'lists', label: '事项标签', scope: 'personal', status: 'LIVE', note: '管理事项跟进的类型标签，新建事项时可选用。', preferenceKey: 'personal.followups.tags' },
  { id: 'data.growth-tags', group: 'lists', label: '成长标签', scope: 'personal', status: 'PLACEHOLDER', note: '成长记录标签尚未接入后端。' },
  { id: 'data.evaluation', group: 'lists', label: '评价规则', scope: 'personal', status: 'LIVE', note: '管理评价页使用的班级评价规则。' },
  { id: 'data.common-comments', group: 'lists', label: '常用评语', scope: 'personal', status: 'LIVE', note: '编辑常用评语模板，评价时快速选择。', preferenceKey: 'personal.commonComments' },
  { id: 'data.space', group: 'data', label: '空间管理', scope: 'personal', status: 'LIVE', note: '课件传递账号空间容量与已用情况。', href: '/tools/courseware' },
  { id: 'data.flow', group: 'data', label: '流量管理', scope: 'personal', status: 'LIVE', note: '课件传递每月上传流量额度与当月已用量。', href: '/tools/courseware' },
  { id: 'account-security.login', group: 'account-security', label: '登录方式', scope: 'personal', status: 'LIVE', note: '密码、微信与后续手机号绑定将在这里统一管理。' },
  { id: 'account-security.deletion', group: 'account-security', label: '删除账号资料', scope: 'personal', status: 'LIVE', note: '立即退出并释放登录方式；旧资料隔离 60 天后清除。' },
  { id: 'account-security.devices', group: 'account-security', label: '登录设备', scope: 'personal', status: 'LIVE', note: '查看当前账号的登录设备并远程退出异常会话。' },
  { id: 'account-security.login-security', group: 'account-security', label: '登录安全', scope: 'personal', status: 'LIVE', note: '设置关闭浏览器退出与自动退出时长。' },
  { id: 'permissions.access', group: 'permissions', label: '权限设置', scope: 'workspace', status: 'LIVE', note: '组织、同事（科任老师）、家长与班干部权限统一管理。' },
  { id: 'organization.upgrade', group: 'organization', label: '创建学校组织', scope: 'organization', status: 'LIVE', note: '创建独立的组织账号；个人班级不会自动转入', href: '/school/directory/members' },
  { id: 'assignments.title', group: 'assignments', label: '作业标题', scope: 'personal', status: 'LIVE', note: '设置作业名称固定前缀模板（周/日期），发布作业时自动带入。', preferenceKey: 'personal.assignments' },
  { id: 'assignments.states', group: 'assignments', label: '作业状态', scope: 'personal', status: 'LIVE', note: '调整系统四态的颜色与分值，或追加自定义状态。', preferenceKey: 'personal.assignments' },
  { id: 'assignments.visibility', group: 'assignments', label: '作业可见性', scope: 'personal', status: 'LIVE', note: '设置家长是否默认可见、答案是否默认可见。', preferenceKey: 'personal.assignments' },
  { id: 'teaching.default-class', group: 'teaching', label: '默认班级', scope: 'personal', status: 'LIVE', note: '选择默认教学班级，发布作业等操作时自动带入。', preferenceKey: 'personal.teachingPreferences' },
  { id: 'teaching.assignment-defaults', group: 'teaching', label: '作业默认行为', scope: 'personal', status: 'LIVE', note: '设置发布作业时的默认可见性与分类偏好。', preferenceKey: 'personal.assignments' },
  { id: 'teaching.attendance', group: 'teaching', label: '考勤默认行为', scope: 'personal', status: 'LIVE', note: '设置固定场次默认方式与休学的出勤率分母口径。' },
]);

/**
 * Gives the registry's own list, not a copy made here; the readonly type keeps callers from
 * sorting it in place.
 */
export function listSettingsGroups(): readonly SettingsGroup[] {
  return SettingsGroupRegistry.all;
}

/**
 * An unknown id gives an empty list instead of an error, just as a tab without rows would. The
 * array is new on each call, but its rows are the registry's own objects, so callers mustn't
 * change them.
 */
export function listSettingsInGroup(groupId: string): SettingsItem[] {
  // Compares the whole `group`: of the ten rows whose id begins with `data.`, `data` gets two and
  // `lists` the other eight.
  return SettingsRegistry.all.filter((item) => item.group === groupId);
}
