import type { AccessCases } from '#service/access-cases.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
/** A notice leads to its reminder from whichever class the teacher works in. */
const teachers = { for: 'TEACHERS', inEveryRole: true } as const;
const reminder = { studentIds: [':studentId'], content: '保密提醒', expiresHours: 12, scheduledAt: null };

export const reminderAccess: AccessCases = {
  [`GET ${DAILY_WORK}/classes/:classId/personal-reminders`]: teachers,
  [`POST ${DAILY_WORK}/classes/:classId/personal-reminders`]: { ...teachers, body: reminder },
  [`POST ${DAILY_WORK}/personal-reminders/:reminderId/retire`]: teachers,
  [`GET ${DAILY_WORK}/personal-reminders/:reminderId/voice`]: teachers,
};
