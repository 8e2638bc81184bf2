import type { AccessCases } from '#service/access-cases.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const reminder = { studentIds: [':studentId'], content: '保密提醒', expiresHours: 12, scheduledAt: null };

export const reminderAccess: AccessCases = {
  [`GET ${DAILY_WORK}/classes/:classId/personal-reminders`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/classes/:classId/personal-reminders`]: { for: 'TEACHERS', body: reminder },
  [`POST ${DAILY_WORK}/personal-reminders/:reminderId/retire`]: { for: 'TEACHERS' },
  [`GET ${DAILY_WORK}/personal-reminders/:reminderId/voice`]: { for: 'TEACHERS' },
};
