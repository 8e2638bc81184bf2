import type { AttendanceDayStatus, SectionState } from '../contract/roster-overview.ts';

const SECTION_STATE_LABELS: Partial<Record<SectionState, string>> = {
  FORBIDDEN: '无权限',
  UNAVAILABLE: '加载失败',
  CONFLICT: '数据更新中',
  EMPTY: '暂无数据',
};

/** What stands in place of a section's figures; undefined when they can be shown. */
export function sectionStateLabel(state: SectionState | undefined): string | undefined {
  return state && SECTION_STATE_LABELS[state];
}

const ATTENDANCE_BADGES = {
  PRESENT: { label: '正常', tone: 'success' },
  LATE: { label: '迟到', tone: 'warning' },
  LEAVE: { label: '请假', tone: 'info' },
  ABSENT: { label: '缺勤', tone: 'danger' },
  NO_RECORD: { label: '无记录', tone: 'muted' },
} as const satisfies Record<AttendanceDayStatus, object>;

export function attendanceDayBadge(status: AttendanceDayStatus | undefined) {
  return ATTENDANCE_BADGES[status ?? 'NO_RECORD'] ?? ATTENDANCE_BADGES.NO_RECORD;
}
