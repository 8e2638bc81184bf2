import * as z from 'zod/mini';

/** Settings for which a teacher may follow the organisation instead of keeping values of their own. */
export const orgManagedSettingLabels = {
  subjectList: '学科列表',
  periods: '节次时间',
  weekStart: '每周起始日',
  timetableDisplay: '课程表显示',
  calendarSubscriptions: '日历订阅',
  dateOverrides: '调课调休',
};
type OrgManagedSettingKey = keyof typeof orgManagedSettingLabels;
export const orgManagedSettingKeys = Object.keys(orgManagedSettingLabels) as OrgManagedSettingKey[];

const owner = z._default(z.enum(['PERSONAL', 'ORG']), 'PERSONAL');

export const orgManagedSubscriptions = z.object({
  subjectList: owner,
  periods: owner,
  weekStart: owner,
  timetableDisplay: owner,
  calendarSubscriptions: owner,
  dateOverrides: owner,
});
export type OrgManagedSubscriptions = z.output<typeof orgManagedSubscriptions>;

export const defaultOrgManagedSubscriptions: OrgManagedSubscriptions = orgManagedSubscriptions.parse({});
