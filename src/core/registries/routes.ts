/*
 * Holds the workbench's pages in one frozen table and answers from it which page a path belongs
 * to, which pages a domain's menu shows and whether a page may write. The table goes through
 * createRegistry when the module loads, and two lookups are then built from the result, one for
 * exact paths and one for paths with a parameter. findRouteByPath asks them in that order, and
 * dataModeForPath judges the status of the row it gets back. The top-level statements depend on
 * each other in the order they stand: table, registry, lookups.
 */
import type { DataMode } from '#core/request/transport.ts';
import type { DomainId, NavIconName } from './domains.ts';
import { createRegistry } from './registry.ts';

/** How far a page is built. Only LIVE and BETA pages may write. */
export type RouteStatus = 'LIVE' | 'BETA' | 'PREVIEW' | 'PLACEHOLDER' | 'RETIRED';

/** The frame around a page; without one it is the teacher's. */
export type RouteShell = 'teacher' | 'public' | 'school-admin' | 'platform-admin';

/**
 * One row of the table. Its fields hold only plain values, so the shallow freeze in createRegistry
 * fixes a row completely: an assignment to a row handed out by findRouteByPath compiles, because
 * the return type is not readonly, but throws at run time. Copy a row before adapting it.
 */
export type RouteDescriptor = {
  /** Also the page's id in telemetry. */
  id: string;
  /**
   * Decides which menu may list the page, independently of the path: `/class/dormitory` belongs to
   * tools and `/tools/timetable` to class. Moving a page to another menu therefore needs no new
   * address.
   */
  domainId: DomainId;
  /** Below `/workbench`; `:name` stands for one segment. */
  path: string;
  /**
   * Text for display, not a key: `school.sso-entry` and `school.sso-login` carry the same one.
   */
  label: string;
  icon: NavIconName;
  /**
   * Read in two places: listNavigationRoutes drops pages that are not open, and dataModeForPath
   * turns the status into permission to write. Changing it from PREVIEW to LIVE therefore opens
   * writing at once, even for a page that no menu lists.
   */
  status: RouteStatus;
  /** The key of the page's module in `src/start/pages.ts`. */
  component: string;
  /**
   * Compared only with rows of the same domain, lowest first, and need not be unique. In growth,
   * observation log and behaviour statistics both have 25, and the observation log comes first
   * because its line stands higher in the table.
   */
  order: number;
  /** True lists the page in its domain; some other lists leave out only what says false. */
  navigation?: boolean;
  /** The entry is current on this very path only, not below it. */
  end?: true;
  /**
   * A plain text shared by rows that belong together. listNavigationRoutes neither sorts nor
   * groups by it: in tools, courseware (50, no subgroup) falls between duty (40) and cadres (55),
   * which share one. A caller that wants groups has to gather them by this text.
   */
  subgroup?: string;
  /**
   * Does not affect lookup or listing: `school.overview` has the `school-admin` frame and still
   * appears in the affairs menu, because it sets `navigation`.
   */
  shell?: RouteShell;
  /** Where a retired path leads. */
  redirectTo?: string;
  /** Listed only for who may invite teachers. */
  requiresInvitationAccess?: true;
  /** Clicks and scrolling are observed here. */
  visualBehavior?: true;
  /**
   * The id of a row in CapabilityRegistry. It is typed as a plain string, so the compiler accepts
   * an unknown one; the route test is what compares it with that catalogue. listNavigationRoutes
   * does not look at it, so its result still includes pages that need a capability.
   */
  requiredCapability?: string;
  /**
   * Goes with `requiredCapability` and must be one of that capability's actions, as `MEMBER_VIEW`
   * is for `MEMBERS`. Set both or neither.
   */
  requiredAction?: string;
};

// biome-ignore format: a table, one page a line; equal orders are shown in the order of these lines
const routes: readonly RouteDescriptor[] = [
  { id: 'workbench.home', domainId: 'workbench', path: '/', label: '工作台', icon: 'layout-dashboard', status: 'LIVE', component: 'dashboard', order: 10, navigation: true, end: true, visualBehavior: true },
  { id: 'class.roster', domainId: 'class', path: '/class/roster', label: '学生名册', icon: 'users', status: 'LIVE', component: 'class-overview', order: 10, navigation: true, requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'class.dormitory', domainId: 'tools', path: '/class/dormitory', label: '宿舍管理', icon: 'building', status: 'LIVE', component: 'dormitory-management', order: 60, navigation: true, subgroup: '班务管理', requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'class.run-exercise', domainId: 'tools', path: '/class/run-exercise', label: '跑操管理', icon: 'footprints', status: 'LIVE', component: 'run-exercise-management', order: 61, navigation: true, subgroup: '班务管理', requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'class.observation-log', domainId: 'growth', path: '/class/observations', label: '观察日志', icon: 'notebook-pen', status: 'LIVE', component: 'class-observation-log', order: 25, navigation: true },
  { id: 'class.student', domainId: 'class', path: '/class/roster/:id', label: '学生档案', icon: 'users', status: 'LIVE', component: 'student-detail', order: 11, requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'class.profile-access-confirm', domainId: 'class', path: '/profile-access/confirm', label: '档案访问确认', icon: 'scan-line', status: 'LIVE', component: 'profile-access-confirm', order: 12, end: true },
  { id: 'data.grade-access-confirm', domainId: 'growth', path: '/grade-access/confirm', label: '成绩访问确认', icon: 'scan-line', status: 'LIVE', component: 'grade-access-confirm', order: 41, end: true },
  { id: 'class.recycle-bin', domainId: 'class', path: '/class/recycle-bin', label: '班级回收站', icon: 'clipboard', status: 'LIVE', component: 'class-recycle-bin', order: 12 },
  { id: 'class.attendance', domainId: 'class', path: '/class/attendance', label: '考勤点名', icon: 'clipboard', status: 'LIVE', component: 'attendance', order: 20, navigation: true, requiredCapability: 'ATTENDANCE', requiredAction: 'ATTENDANCE_VIEW' },
  { id: 'tasks.assignments', domainId: 'class', path: '/tasks/assignments', label: '作业收集', icon: 'file-stack', status: 'LIVE', component: 'tasks-assignments-hub', order: 30, navigation: true },
  { id: 'class.collaboration', domainId: 'class', path: '/class/collaboration', label: '教师协作', icon: 'messages-square', status: 'LIVE', component: 'teaching', order: 40, navigation: true },
  { id: 'tools.timetable', domainId: 'class', path: '/tools/timetable', label: '班级课表', icon: 'table-2', status: 'LIVE', component: 'timetable-settings', order: 50, navigation: true },
  { id: 'class.cadres', domainId: 'tools', path: '/class/cadres', label: '班干部管理', icon: 'contact-round', status: 'LIVE', component: 'class-cadre-management', order: 55, navigation: true, subgroup: '班务管理', requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'class.everyone', domainId: 'tools', path: '/class/everyone', label: '我为人人', icon: 'hand-heart', status: 'LIVE', component: 'class-everyone', order: 56, navigation: true, subgroup: '班务管理', requiredCapability: 'MEMBERS', requiredAction: 'MEMBER_VIEW' },
  { id: 'growth.evaluate', domainId: 'growth', path: '/growth/evaluate', label: '学生评价', icon: 'sprout', status: 'LIVE', component: 'rewards', order: 10, navigation: true },
  { id: 'growth.behavior', domainId: 'growth', path: '/growth/behavior', label: '行为记录', icon: 'clipboard', status: 'LIVE', component: 'behavior', order: 20 },
  { id: 'growth.behavior-stats', domainId: 'growth', path: '/growth/behavior-stats', label: '行为统计', icon: 'chart', status: 'LIVE', component: 'behavior-stats', order: 25, navigation: true },
  { id: 'growth.reports', domainId: 'growth', path: '/growth/reports', label: '报告中心', icon: 'file-chart-column', status: 'LIVE', component: 'report-center', order: 35, navigation: true },
  { id: 'growth.rewards', domainId: 'growth', path: '/growth/rewards', label: '成长激励', icon: 'gift', status: 'LIVE', component: 'rewards', order: 20, navigation: false },
  { id: 'growth.term-comments', domainId: 'growth', path: '/growth/term-comments', label: '期末评语', icon: 'file-pen-line', status: 'LIVE', component: 'term-comments', order: 30, navigation: true },
  { id: 'data.grades', domainId: 'growth', path: '/data/grades', label: '成绩中心', icon: 'chart-no-axes-combined', status: 'LIVE', component: 'grades', order: 40, navigation: true },
  { id: 'data.hub', domainId: 'growth', path: '/data', label: '看板与报告', icon: 'chart', status: 'LIVE', component: 'data-hub', order: 50, navigation: false },
  { id: 'tools.classroom', domainId: 'tools', path: '/tools', label: '课堂工具旧入口', icon: 'wrench', status: 'RETIRED', component: 'legacy-school-route', order: 10, navigation: false, redirectTo: '/tools/random-picker' },
  { id: 'tools.resources', domainId: 'tools', path: '/resources', label: '资源专区', icon: 'archive', status: 'LIVE', component: 'resource-hub', order: 5, navigation: true },
  { id: 'tools.poster-editor', domainId: 'tools', path: '/resources/poster', label: '花边字', icon: 'archive', status: 'LIVE', component: 'poster-editor', order: 6, navigation: false },
  { id: 'tools.random-picker', domainId: 'tools', path: '/tools/random-picker', label: '随机点名', icon: 'dices', status: 'LIVE', component: 'classroom-random-picker', order: 11, navigation: true },
  { id: 'tools.timer', domainId: 'tools', path: '/tools/timer', label: '课堂计时', icon: 'timer', status: 'LIVE', component: 'classroom-timer', order: 12, navigation: true, visualBehavior: true },
  { id: 'tools.seating', domainId: 'tools', path: '/tools/seating', label: '座位表', icon: 'armchair', status: 'LIVE', component: 'seating-hub', order: 20, navigation: true, subgroup: '班务管理' },
  { id: 'tools.calendar', domainId: 'tools', path: '/tools/calendar', label: '日历', icon: 'calendar', status: 'LIVE', component: 'school-calendar-settings', order: 30, navigation: true, subgroup: '班务管理', visualBehavior: true },
  { id: 'tools.duty', domainId: 'tools', path: '/tools/duty', label: '值日表', icon: 'brush-cleaning', status: 'LIVE', component: 'duty-roster', order: 40, navigation: true, subgroup: '班务管理' },
  { id: 'tools.courseware', domainId: 'tools', path: '/tools/courseware', label: '课件传递', icon: 'courseware', status: 'LIVE', component: 'courseware-transfer', order: 50, navigation: true, visualBehavior: true },
  { id: 'tools.display', domainId: 'tools', path: '/tools/display', label: '班级大屏', icon: 'presentation', status: 'LIVE', component: 'display-console', order: 60, navigation: true, visualBehavior: true },
  { id: 'tools.display-authorize', domainId: 'tools', path: '/tools/display/authorize', label: '大屏授权', icon: 'presentation', status: 'LIVE', component: 'display-authorization', order: 61 },
  { id: 'tools.countdown', domainId: 'tools', path: '/tools/countdown', label: '倒数日', icon: 'calendar-clock', status: 'LIVE', component: 'countdown-hub', order: 25, navigation: true, subgroup: '班务管理', visualBehavior: true },
  { id: 'tools.behavior-ledger-reference', domainId: 'tools', path: '/labs/behavior-ledger', label: '学生评价参考版', icon: 'clipboard', status: 'PREVIEW', component: 'behavior-ledger-reference', order: 60 },
  { id: 'affairs.todo-calendar', domainId: 'affairs', path: '/affairs/todo-calendar', label: '待办日历', icon: 'list-todo', status: 'LIVE', component: 'todo-calendar', order: 10, navigation: true, visualBehavior: true },
  { id: 'affairs.parent-contact', domainId: 'affairs', path: '/affairs/parent-contact', label: '家校联系', icon: 'message-square', status: 'LIVE', component: 'parent-contact', order: 20, navigation: true },
  { id: 'class.followups', domainId: 'affairs', path: '/class/followups', label: '事项跟进', icon: 'list-checks', status: 'LIVE', component: 'student-followups', order: 30, navigation: true },
  { id: 'tools.personal-timetable', domainId: 'affairs', path: '/tools/personal-timetable', label: '教师课程表', icon: 'calendar-range', status: 'LIVE', component: 'personal-timetable-settings', order: 40, navigation: true, visualBehavior: true },
  { id: 'projects.hub', domainId: 'affairs', path: '/projects', label: '项目与社团', icon: 'folder-kanban', status: 'LIVE', component: 'projects-hub', order: 50, navigation: true },
  { id: 'affairs.scan', domainId: 'affairs', path: '/affairs/scan', label: '扫描收集', icon: 'scan-line', status: 'LIVE', component: 'feature-placeholder', order: 60, navigation: false },
  { id: 'legacy.affairs.list-management', domainId: 'affairs', path: '/affairs/list-management', label: '事务列表管理旧入口', icon: 'list-todo', status: 'RETIRED', component: 'legacy-school-route', order: 965, navigation: false, redirectTo: '/settings' },
  { id: 'projects.clubs', domainId: 'affairs', path: '/projects/clubs', label: '社团', icon: 'folder-kanban', status: 'LIVE', component: 'projects-hub', order: 21 },
  { id: 'projects.all', domainId: 'affairs', path: '/projects/all', label: '项目', icon: 'folder-kanban', status: 'LIVE', component: 'projects-hub', order: 22 },
  { id: 'projects.logs', domainId: 'affairs', path: '/projects/logs', label: '过程日志', icon: 'clipboard', status: 'LIVE', component: 'projects-hub', order: 23 },
  { id: 'projects.works', domainId: 'affairs', path: '/projects/works', label: '作品', icon: 'folder-kanban', status: 'LIVE', component: 'projects-hub', order: 24 },
  { id: 'projects.competitions', domainId: 'affairs', path: '/projects/competitions', label: '竞赛', icon: 'gift', status: 'LIVE', component: 'projects-hub', order: 25 },
  { id: 'projects.outcomes', domainId: 'affairs', path: '/projects/outcomes', label: '成果', icon: 'chart', status: 'LIVE', component: 'projects-hub', order: 26 },
  { id: 'school.overview', domainId: 'affairs', path: '/school/overview', label: '学校管理', icon: 'building', status: 'LIVE', component: 'school-organization', order: 70, navigation: true, subgroup: '组织', shell: 'school-admin' },
  { id: 'school.directory.members', domainId: 'affairs', path: '/school/directory/members', label: '成员', icon: 'users', status: 'LIVE', component: 'school-organization', order: 71, shell: 'school-admin' },
  { id: 'school.directory.departments', domainId: 'affairs', path: '/school/directory/departments', label: '部门', icon: 'building', status: 'LIVE', component: 'school-organization', order: 72, shell: 'school-admin' },
  { id: 'school.directory.invitations', domainId: 'affairs', path: '/school/directory/invitations', label: '邀请成员', icon: 'user-plus', status: 'LIVE', component: 'teacher-invitations', order: 73, shell: 'school-admin', requiresInvitationAccess: true },
  { id: 'school.directory.sso', domainId: 'affairs', path: '/school/directory/sso', label: 'SSO 登录', icon: 'shield', status: 'LIVE', component: 'school-sso', order: 74, shell: 'school-admin' },
  { id: 'school.directory.sync', domainId: 'affairs', path: '/school/directory/sync', label: '同步记录', icon: 'clipboard', status: 'LIVE', component: 'school-directory-sync', order: 75, shell: 'school-admin' },
  { id: 'school.academic.classes', domainId: 'affairs', path: '/school/academic/classes', label: '班级', icon: 'graduation-cap', status: 'LIVE', component: 'school-organization', order: 76, shell: 'school-admin' },
  { id: 'school.academic.catalog', domainId: 'affairs', path: '/school/academic/catalog', label: '年级与学科', icon: 'clipboard', status: 'PLACEHOLDER', component: 'school-admin-placeholder', order: 77, shell: 'school-admin' },
  { id: 'school.access.admins', domainId: 'affairs', path: '/school/access/admins', label: '管理员', icon: 'user-plus', status: 'LIVE', component: 'access-control', order: 78, shell: 'school-admin' },
  { id: 'school.access.roles', domainId: 'affairs', path: '/school/access/roles', label: '角色与授权范围', icon: 'shield', status: 'LIVE', component: 'school-organization', order: 79, shell: 'school-admin' },
  { id: 'school.approvals', domainId: 'affairs', path: '/school/approvals', label: '审批管理', icon: 'clipboard', status: 'PLACEHOLDER', component: 'school-admin-placeholder', order: 80, shell: 'school-admin' },
  { id: 'school.security.audit', domainId: 'affairs', path: '/school/security/audit', label: '安全与审计', icon: 'shield', status: 'PLACEHOLDER', component: 'school-admin-placeholder', order: 81, shell: 'school-admin' },
  { id: 'school.reports', domainId: 'affairs', path: '/school/reports', label: '数据报表', icon: 'chart', status: 'PLACEHOLDER', component: 'school-admin-placeholder', order: 82, shell: 'school-admin' },
  { id: 'school.organization', domainId: 'affairs', path: '/school/organization', label: '组织管理', icon: 'building', status: 'LIVE', component: 'organization', order: 83, shell: 'school-admin' },
  { id: 'school.settings', domainId: 'affairs', path: '/school/settings', label: '学校设置', icon: 'settings', status: 'PLACEHOLDER', component: 'school-admin-placeholder', order: 84, shell: 'school-admin' },
  { id: 'legacy.admin.organization', domainId: 'affairs', path: '/admin/organization', label: '组织管理旧入口', icon: 'building', status: 'RETIRED', component: 'legacy-school-route', order: 970, redirectTo: '/school/overview' },
  { id: 'legacy.admin.access', domainId: 'affairs', path: '/admin/access', label: '权限旧入口', icon: 'shield', status: 'RETIRED', component: 'legacy-school-route', order: 971, redirectTo: '/school/access/roles' },
  { id: 'legacy.admin.invitations', domainId: 'affairs', path: '/admin/invitations', label: '邀请旧入口', icon: 'user-plus', status: 'RETIRED', component: 'legacy-school-route', order: 972, redirectTo: '/school/directory/invitations' },
  { id: 'global.notifications', domainId: 'workbench', path: '/notifications', label: '通知', icon: 'clipboard', status: 'LIVE', component: 'notifications', order: 900, visualBehavior: true },
  { id: 'global.onboarding', domainId: 'workbench', path: '/onboarding', label: '首次引导', icon: 'graduation-cap', status: 'LIVE', component: 'onboarding', order: 910 },
  { id: 'global.settings', domainId: 'workbench', path: '/settings', label: '设置', icon: 'settings', status: 'LIVE', component: 'settings', order: 920 },
  { id: 'platform.home', domainId: 'workbench', path: '/admin/home', label: '运营首页旧入口', icon: 'layout-dashboard', status: 'LIVE', component: 'platform-home', order: 938, navigation: false, shell: 'platform-admin' },
  { id: 'platform.entry', domainId: 'workbench', path: '/admin', label: '管理员登录', icon: 'shield', status: 'LIVE', component: 'platform-admin-entry', order: 939, navigation: false, shell: 'platform-admin' },
  { id: 'platform.users', domainId: 'workbench', path: '/admin/users', label: '用户列表', icon: 'users', status: 'LIVE', component: 'platform-users', order: 940, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.growth', domainId: 'workbench', path: '/admin/growth', label: '后台数据管理旧入口', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 941, navigation: false, shell: 'platform-admin' },
  { id: 'platform.coupons', domainId: 'workbench', path: '/admin/coupons', label: '活动运营', icon: 'gift', status: 'LIVE', component: 'platform-coupons', order: 942, shell: 'platform-admin' },
  { id: 'platform.content', domainId: 'workbench', path: '/admin/content', label: '内容管理', icon: 'archive', status: 'LIVE', component: 'platform-content', order: 943, subgroup: '运营管理', shell: 'platform-admin' },
  { id: 'platform.usage', domainId: 'workbench', path: '/admin/usage', label: '功能使用', icon: 'chart', status: 'LIVE', component: 'platform-feature-usage', order: 943, shell: 'platform-admin' },
  { id: 'platform.errors', domainId: 'workbench', path: '/admin/errors', label: '错误看板', icon: 'chart', status: 'LIVE', component: 'platform-errors', order: 944, shell: 'platform-admin' },
  { id: 'platform.revenue', domainId: 'workbench', path: '/admin/revenue', label: '订单概览', icon: 'chart', status: 'LIVE', component: 'platform-revenue', order: 945, shell: 'platform-admin' },
  { id: 'platform.data.dashboard', domainId: 'workbench', path: '/admin/data-dashboard', label: '数据看板', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 937, subgroup: '运营管理', shell: 'platform-admin' },
  { id: 'platform.data.platform', domainId: 'workbench', path: '/admin/platform-data', label: '平台数据', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 947, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.audience', domainId: 'workbench', path: '/admin/audience', label: '画像洞察', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 948, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.behavior', domainId: 'workbench', path: '/admin/behavior', label: '行为分析', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 949, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.experience', domainId: 'workbench', path: '/admin/experience', label: '体验分析', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 950, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.business', domainId: 'workbench', path: '/admin/business', label: '经营分析', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 951, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.topics', domainId: 'workbench', path: '/admin/topics', label: '专题分析', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 952, subgroup: '数据分析', shell: 'platform-admin' },
  { id: 'platform.data.performance', domainId: 'workbench', path: '/admin/performance', label: '性能数据', icon: 'chart', status: 'BETA', component: 'platform-growth', order: 953, subgroup: '性能质量', shell: 'platform-admin' },
  { id: 'platform.data.interfaces', domainId: 'workbench', path: '/admin/interfaces', label: '接口监控', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 954, subgroup: '性能质量', shell: 'platform-admin' },
  { id: 'platform.data.logs', domainId: 'workbench', path: '/admin/logs', label: '受控错误日志', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 955, subgroup: '性能质量', shell: 'platform-admin' },
  { id: 'platform.data.javascript', domainId: 'workbench', path: '/admin/javascript', label: 'JS 分析', icon: 'chart', status: 'LIVE', component: 'platform-growth', order: 956, subgroup: '性能质量', shell: 'platform-admin' },
  { id: 'platform.management.members', domainId: 'workbench', path: '/admin/members', label: '成员管理', icon: 'users', status: 'LIVE', component: 'platform-management', order: 960, subgroup: '平台管理', shell: 'platform-admin' },
  { id: 'platform.management.messages', domainId: 'workbench', path: '/admin/messages', label: '消息管理', icon: 'message-square', status: 'LIVE', component: 'platform-management', order: 961, subgroup: '平台管理', shell: 'platform-admin' },
  { id: 'platform.management.security', domainId: 'workbench', path: '/admin/security', label: '安全策略', icon: 'shield', status: 'LIVE', component: 'platform-management', order: 962, subgroup: '平台管理', shell: 'platform-admin' },
  { id: 'legacy.platform.growth', domainId: 'workbench', path: '/platform/growth', label: '增长大盘旧入口', icon: 'chart', status: 'RETIRED', component: 'legacy-school-route', order: 980, navigation: false, redirectTo: '/admin/growth' },
  { id: 'legacy.platform.usage', domainId: 'workbench', path: '/platform/usage', label: '功能使用旧入口', icon: 'chart', status: 'RETIRED', component: 'legacy-school-route', order: 981, navigation: false, redirectTo: '/admin/usage' },
  { id: 'legacy.platform.errors', domainId: 'workbench', path: '/platform/errors', label: '错误看板旧入口', icon: 'chart', status: 'RETIRED', component: 'legacy-school-route', order: 982, navigation: false, redirectTo: '/admin/errors' },
  { id: 'legacy.platform.revenue', domainId: 'workbench', path: '/platform/revenue', label: '订单概览旧入口', icon: 'chart', status: 'RETIRED', component: 'legacy-school-route', order: 983, navigation: false, redirectTo: '/admin/revenue' },
  { id: 'school.root', domainId: 'workbench', path: '/school', label: '学校管理入口', icon: 'building', status: 'RETIRED', component: 'legacy-school-route', order: 1, redirectTo: '/school/overview' },
  { id: 'community.start', domainId: 'workbench', path: '/community/start', label: '开启学校圈', icon: 'graduation-cap', status: 'LIVE', component: 'school-start', order: 2 },
  { id: 'community.create', domainId: 'workbench', path: '/community/create', label: '创建团队', icon: 'graduation-cap', status: 'LIVE', component: 'school-create', order: 3 },
  { id: 'community.friends', domainId: 'workbench', path: '/community/friends', label: '学校广场', icon: 'graduation-cap', status: 'LIVE', component: 'school-friends', order: 4 },
  { id: 'community.circle', domainId: 'workbench', path: '/community/circle/:id', label: '圈子详情', icon: 'graduation-cap', status: 'LIVE', component: 'school-circle', order: 5 },
  { id: 'legacy.school.start', domainId: 'workbench', path: '/school/start', label: '学校圈旧入口', icon: 'graduation-cap', status: 'RETIRED', component: 'legacy-school-route', order: 975, redirectTo: '/community/start' },
  { id: 'legacy.school.create', domainId: 'workbench', path: '/school/create', label: '创建学校圈旧入口', icon: 'graduation-cap', status: 'RETIRED', component: 'legacy-school-route', order: 976, redirectTo: '/community/create' },
  { id: 'legacy.school.friends', domainId: 'workbench', path: '/school/friends', label: '学校广场旧入口', icon: 'graduation-cap', status: 'RETIRED', component: 'legacy-school-route', order: 977, redirectTo: '/community/friends' },
  { id: 'legacy.school.circle', domainId: 'workbench', path: '/school/circle/:id', label: '圈子详情旧入口', icon: 'graduation-cap', status: 'RETIRED', component: 'legacy-school-route', order: 978, redirectTo: '/community/friends' },
  { id: 'global.docs', domainId: 'workbench', path: '/docs', label: '使用手册', icon: 'book-open', status: 'LIVE', component: 'docs', order: 940, visualBehavior: true },
  { id: 'school.sso-entry', domainId: 'affairs', path: '/sso', label: '学校 SSO 登录', icon: 'shield', status: 'LIVE', component: 'school-sso-login', order: 949, shell: 'public' },
  { id: 'school.sso-login', domainId: 'affairs', path: '/sso/:organizationSlug', label: '学校 SSO 登录', icon: 'shield', status: 'LIVE', component: 'school-sso-login', order: 950, shell: 'public' },
];

/**
 * Runs while the module loads, so a repeated id throws here and everything that imports this
 * module fails with it. The registry holds frozen copies of the rows, and the lookups below refer
 * to those copies, not to the objects in `routes`. Repeated paths are not noticed here.
 */
export const RouteRegistry = createRegistry<RouteDescriptor>('RouteRegistry', routes);

/**
 * The two types do different work. `satisfies` makes the compiler demand a label for each
 * RouteStatus and refuse a misspelt key, while the wider declared type lets routeStatusLabel index
 * the table with any string. A new status does not compile until it has a label here.
 */
const statusLabels: Record<string, string> = {
  LIVE: '已开放',
  BETA: '测试开放',
  PREVIEW: '流程预览',
  PLACEHOLDER: '即将开放',
  RETIRED: '已迁移',
} satisfies Record<RouteStatus, string>;

/**
 * Takes any string, so a caller can pass a value it has not checked; one that is not a status
 * gives undefined, not an error.
 */
export function routeStatusLabel(status: string): string | undefined {
  // The own-property check is needed because a plain object inherits names: without it, `toString`
  // would return a function where the signature promises a string or undefined.
  return Object.hasOwn(statusLabels, status) ? statusLabels[status] : undefined;
}

/**
 * Brings a path into the form the table uses, where only the home page ends in a slash. Case,
 * doubled slashes inside the path and a missing leading slash stay as they are, so `/Class/roster`
 * still finds no page.
 */
function withoutTrailingSlash(path: string): string {
  // Removes the whole run of slashes at the end: `/class/roster//` becomes `/class/roster`. For
  // `/` nothing is left, and the fallback restores the slash; an empty path becomes the home page
  // the same way.
  return path.replace(/\/+$/, '') || '/';
}

/**
 * Exact path to row, so that most lookups need no scan. Paths with a parameter are entered too,
 * under their literal text such as `/class/roster/:id`; real addresses of that kind are found
 * through parameterRoutes instead.
 */
const routeByFixedPath = new Map<string, RouteDescriptor>();
for (const route of RouteRegistry.all) {
  // Should two rows share a path, the one higher in the table keeps it; a plain `set` would let
  // the last one win.
  if (!routeByFixedPath.has(route.path)) routeByFixedPath.set(route.path, route);
}

/**
 * Each parameter path is cut at its first `/:` and gets its slash back: `/class/roster/:id` is cut
 * to `/class/roster` and stored as `/class/roster/`. That final slash keeps `/class/rosters` from
 * matching. Anything a path has behind its first parameter is lost, so two routes that differ only
 * there could not be told apart. Table order is kept and the first match wins, so if one prefix
 * ever begins with another, the longer one must stand higher in the table.
 */
const parameterRoutes = RouteRegistry.all
  .filter((route) => route.path.includes('/:'))
  .map((route) => ({ route, prefix: `${route.path.slice(0, route.path.indexOf('/:'))}/` }));

/**
 * The route of a path below `/workbench`. A parameter stands for everything behind it here,
 * so `/class/roster/7/notes` belongs to the student's page.
 */
export function findRouteByPath(path: string): RouteDescriptor | undefined {
  // Done once, before both lookups. It also means a parameter is never empty: `/community/circle/`
  // becomes `/community/circle`, which no longer starts with the prefix `/community/circle/` and
  // finds nothing.
  const wanted = withoutTrailingSlash(path);
  // The exact path goes first, so a fixed page placed below a prefix, say `/sso/help`, would win
  // over `/sso/:organizationSlug`. Fixed paths match only as a whole: `/data/other` does not fall
  // back to `/data`, nor does an unknown path fall back to home. A query string is not cut off, so
  // `/class/roster?tab=1` finds nothing; pass the bare path.
  return routeByFixedPath.get(wanted) ?? parameterRoutes.find(({ prefix }) => wanted.startsWith(prefix))?.route;
}

/** What the sidebar lists for a domain, in its order. */
export function listNavigationRoutes(domainId: string): RouteDescriptor[] {
  // `filter` makes a new array, which is why sorting in place is possible here:
  // `RouteRegistry.all` is frozen, and sorting it directly would throw. The sort is stable, so
  // rows with equal `order` keep their table order: in tools, dormitory and display both have 60
  // and dormitory comes first. Rows without `navigation` are left out like those that say false,
  // and a domain id that no row names gives an empty list.
  return RouteRegistry.all
    .filter((route) => route.domainId === domainId && route.navigation && isOpen(route.status))
    .sort((a, b) => a.order - b.order);
}

/**
 * Shared by the menu and the write decision, so the two cannot disagree about which statuses are
 * open. A new RouteStatus counts as closed until it is named here, and the compiler does not point
 * that out.
 */
function isOpen(status: RouteStatus): boolean {
  return status === 'LIVE' || status === 'BETA';
}

/** Whether the page at this path may write; the transport's write guard asks it. */
export function dataModeForPath(path: string): DataMode {
  // Only the status counts, not whether a menu lists the page: `/class/recycle-bin` is in no menu
  // and still gives LIVE. Paths below a parameter take the status of its page, so
  // `/class/roster/7/notes` is judged by the student's page.
  const status = findRouteByPath(path)?.status;
  // A path that belongs to no page is treated like one that is not built yet, so a mistyped
  // address, or a page whose row was forgotten, cannot write.
  if (!status) return 'PLACEHOLDER';
  // BETA is folded into LIVE: `/admin/performance` is a BETA page and gives LIVE. The difference
  // survives only in the row's own status and its label.
  if (isOpen(status)) return 'LIVE';
  // PREVIEW keeps its own answer; PLACEHOLDER and RETIRED share the other. `/platform/usage` is
  // retired and gives PLACEHOLDER, although `/admin/usage`, where it leads, is LIVE: the redirect
  // is not followed here.
  return status === 'PREVIEW' ? 'PREVIEW' : 'PLACEHOLDER';
}
