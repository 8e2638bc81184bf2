/*
 * Holds the catalogue of usage events and the helpers that search it, find an event's figures,
 * work out rates and name the page of a record. Event names, their type and their order are all
 * derived from the catalogue object, so an entry added there reaches the search by itself. Rates
 * and figures keep null for what is not known, and it becomes a dash only when formatted.
 */
import type { RouteDescriptor } from '#core/registries/routes.ts';

export const usageEventGroups = ['考勤评价', '班级名册', '教学内容'] as const;

export type UsageEventGroup = (typeof usageEventGroups)[number];

export interface UsageEventDefinition {
  label: string;
  group: UsageEventGroup;
  /** What one event counts. */
  description: string;
  /** Whether the workbench sends it by now. */
  hasCollector: boolean;
}

/**
 * Events count as collected unless the last argument says otherwise.
 */
const define = (group: UsageEventGroup, label: string, description: string, hasCollector = true) => ({
  label,
  group,
  description,
  hasCollector,
});

/**
 * `satisfies` checks each entry yet keeps the literal keys, from which the union of event names is
 * made. A plain Record annotation would widen them to string.
 */
export const UsageEventCatalogue = {
  attendance_submitted: define('考勤评价', '提交考勤', '提交考勤记录。'),
  behavior_point_recorded: define('考勤评价', '记录评价积分', '成功上传一条学生评价，不是批量点评点击次数。'),
  roster_imported: define('班级名册', '导入学生名册', '完成名册导入。'),
  student_added: define('班级名册', '新增学生', '添加学生到名册。'),
  student_import_opened: define('班级名册', '打开学生导入', '打开添加或导入学生入口。'),
  student_import_started: define('班级名册', '开始学生导入', '选择文件、粘贴文本或提交手动添加。'),
  student_import_mapping_reached: define('班级名册', '到达字段确认', '解析完成并进入学生字段映射。'),
  student_import_succeeded: define('班级名册', '学生导入成功', '成功提交一次学生导入。'),
  student_import_failed: define('班级名册', '学生导入失败', '导入流程在解析、预检或提交阶段失败。'),
  class_created: define('班级名册', '创建班级', '完成新班级创建。'),
  seating_saved: define('班级名册', '保存座位表', '保存座位安排。'),
  guardian_invited: define('班级名册', '邀请家长', '发起家长邀请，不代表已绑定。'),
  grade_imported: define('教学内容', '导入成绩', '成功应用一批成绩导入，不按行数计数。'),
  grade_entered: define('教学内容', '录入成绩', '成功手动录入成绩，包含缺考状态，不含修订。'),
  homework_published: define('教学内容', '发布作业', '成功发布作业，不按班级或学生数计数。'),
  term_comment_generated: define('教学内容', '生成期末评语', '生成评语，不代表已发布。', false),
  term_comment_published: define('教学内容', '发布期末评语', '发布期末评语。'),
} satisfies Record<string, UsageEventDefinition>;

export type UsageEventName = keyof typeof UsageEventCatalogue;

/**
 * Object.keys returns string keys like these in the order they are written, so the order of the
 * catalogue is the order of the search results.
 */
export const usageEventNames = Object.keys(UsageEventCatalogue) as UsageEventName[];

/**
 * Query and text are both lowercased, so STUDENT_IMPORT finds student_import_opened. A blank query
 * trims to the empty string, which every text includes, and leaves the group as the only filter.
 */
export function searchUsageEvents(query: string, group: UsageEventGroup | 'all'): UsageEventName[] {
  const wanted = query.trim().toLocaleLowerCase();
  return usageEventNames.filter((name) => {
    const event = UsageEventCatalogue[name];
    const text = `${name} ${event.label} ${event.description}`.toLocaleLowerCase();
    return (group === 'all' || event.group === group) && text.includes(wanted);
  });
}

export function findUsageEventAggregate<Entry extends { name: string }>(
  { events }: { events: readonly Entry[] },
  eventName: string,
): Entry | null {
  // The first entry of that name wins; null means that none was reported, which is not the same as
  // a count of 0.
  return events.find(({ name }) => name === eventName) ?? null;
}

/**
 * In percent and unrounded. A base of 0 or less gives null instead of Infinity or NaN.
 */
export const reachRate = (count: number | null, base: number) =>
  count === null || base <= 0 ? null : (count * 100) / base;

const figure = new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 1 });

export const formatUsageCount = (value: number | null) => (value === null ? '—' : figure.format(value));

const OTHER_PAGES = '其他已记录页面';

/** The name of the page on which something happened. Older records hold its whole path, some none. */
export function usageRouteLabel(
  route: string,
  lookup: (path: string) => Pick<RouteDescriptor, 'label'> | undefined,
): string {
  // Cuts off query and hash, so /class/attendance?classId=1#top is looked up as /class/attendance.
  const [path = ''] = route.split(/[?#]/, 1);
  if (!path) return OTHER_PAGES;
  // The slash or end after the prefix keeps /workbenches out. /workbench/class/attendance becomes
  // /class/attendance, and /workbench itself becomes / because the slice is empty.
  const below = /^\/workbench(?:\/|$)/.test(path) ? `/${path.slice('/workbench/'.length)}` : null;
  // The path as recorded goes first; the one without the prefix is tried only when that finds
  // nothing.
  const found = lookup(path) ?? (below === null ? undefined : lookup(below));
  return found?.label ?? OTHER_PAGES;
}
