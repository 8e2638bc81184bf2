/** Where the events of the calendar come from, in the order in which they are listed. */
export const calendarSourceKinds = [
  'PERSONAL_TASKS',
  'MANUAL',
  'HOLIDAY_SUBSCRIPTION',
  'SCHOOL_DAYS',
  'TIMETABLE',
  'HOMEWORK',
  'EXAMS',
  'LEAVE',
] as const;
export type CalendarSourceKind = (typeof calendarSourceKinds)[number];
/** What the calendar service delivers: everything but the teacher's own tasks. */
export type SchoolCalendarSource = Exclude<CalendarSourceKind, 'PERSONAL_TASKS'>;

export const defaultCalendarSources: readonly CalendarSourceKind[] = calendarSourceKinds;

export function isSchoolCalendarSource(kind: CalendarSourceKind): kind is SchoolCalendarSource {
  return kind !== 'PERSONAL_TASKS';
}
export const schoolCalendarSourceKinds = calendarSourceKinds.filter(isSchoolCalendarSource);

interface CalendarSourceStyle {
  label: string;
  description: string;
  /** Of the source's dot and the edge of its events, in both themes. */
  color: string;
}

// biome-ignore format: a table, one row a line
export const calendarSourceStyles: Record<CalendarSourceKind, CalendarSourceStyle> = {
  PERSONAL_TASKS: { label: '我的待办', description: '个人创建的跨设备待办', color: '#10b981' },
  MANUAL: { label: '学校日程', description: '学校创建的统一日程', color: '#3b82f6' },
  HOLIDAY_SUBSCRIPTION: { label: '法定节假日', description: '订阅的节假日与调休', color: '#f43f5e' },
  SCHOOL_DAYS: { label: '校历工作日', description: '学期校历中的工作安排', color: '#f59e0b' },
  TIMETABLE: { label: '课程表', description: '当前可见班级的课程', color: '#06b6d4' },
  HOMEWORK: { label: '作业截止', description: '作业与任务截止时间', color: '#f97316' },
  EXAMS: { label: '考试', description: '考试与成绩任务日期', color: '#8b5cf6' },
  LEAVE: { label: '请假安排', description: '当前权限范围内的请假', color: '#14b8a6' },
};

/** `stale`: events of an earlier synchronisation. Any other text counts as not loaded yet. */
export type CalendarSourceStatus = 'ready' | 'empty' | 'forbidden' | 'error' | 'stale';

const statusLabels: Record<string, string> = {
  empty: '暂无',
  forbidden: '未授权',
  error: '失败',
  stale: '上次数据',
};

export function calendarSourceStatusLabel(status: string | undefined, count = 0): string {
  return status === 'ready' ? `${count} 项` : (statusLabels[status ?? ''] ?? '待加载');
}
