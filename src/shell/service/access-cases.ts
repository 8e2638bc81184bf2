/*
 * A table of the shell's endpoints, each with the group it is open to and, where needed, a sample
 * query, body or file. Preferences, tasks, notifications and courseware are each person's own; the
 * calendar is read by anyone but changed by admins; personal reminders belong to teachers. It
 * holds data only, and entries for the same group spread a shared object.
 */
import type { AccessCases } from '#service/access-cases.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
/** A notice leads to its reminder from whichever class the teacher works in. */
const teachers = { for: 'TEACHERS', inEveryRole: true } as const;
/**
 * The student is written as a placeholder, in the same form as the parameters in the paths, not as
 * a real id.
 */
const reminder = { studentIds: [':studentId'], content: '保密提醒', expiresHours: 12, scheduledAt: null };

const COURSEWARE = '/api/kelvo/v1/courseware';
const TASKS = '/api/kelvo/v1/personal/tasks';
const CALENDAR = '/api/kelvo/v1/calendar';
const PREFERENCES = '/api/kelvo/v1/preferences';
/**
 * `as const` keeps the literal 'ONESELF' through every spread; otherwise it would widen to string.
 */
const oneself = { for: 'ONESELF' } as const;
/**
 * Serves as both start and end of the sample event. Its offset agrees with Asia/Shanghai, and it
 * falls within the September range queried below.
 */
const atNine = '2026-09-10T09:00:00+08:00';

/**
 * Keys are the method, a space and the path with its parameters left as names. Many are computed
 * from the prefixes above, and if two came out equal the later entry would silently replace the
 * earlier.
 */
export const shellAccess: AccessCases = {
  'GET /api/kelvo/v1/page-agent/config': oneself,
  'POST /api/kelvo/v1/page-agent/v1/chat/completions': {
    ...oneself,
    body: { messages: [{ role: 'user', content: '打开学生名册' }] },
  },
  [`GET ${PREFERENCES}`]: oneself,
  [`PUT ${PREFERENCES}`]: { ...oneself, body: { key: 'personal.weekStartDay', value: 'MONDAY' } },

  [`GET ${CALENDAR}/events`]: { for: 'ANYONE', query: '?from=2026-09-01&to=2026-09-30' },
  [`POST ${CALENDAR}/events`]: {
    for: 'ADMINS',
    body: {
      ...{ scopeType: 'SCHOOL', title: '教师节', isAllDay: false },
      ...{ startsAt: atNine, endsAt: atNine, timeZone: 'Asia/Shanghai' },
    },
  },
  [`GET ${CALENDAR}/subscription`]: { for: 'ANYONE' },
  [`PUT ${CALENDAR}/subscription`]: {
    for: 'ADMINS',
    body: { providerKey: 'china-workday', feedUrl: '', authorityUrl: '', enabled: true },
  },
  [`POST ${CALENDAR}/subscription/sync`]: { for: 'ADMINS' },

  [`GET ${TASKS}`]: oneself,
  [`POST ${TASKS}`]: { ...oneself, body: { items: [] } },
  [`PATCH ${TASKS}/:taskId`]: { ...oneself, body: { expectedVersion: 1, title: '订正' } },

  'GET /api/notifications': oneself,
  'PATCH /api/notifications/:id/read': oneself,
  'POST /api/notifications/read-all': { ...oneself, body: {} },

  [`GET ${COURSEWARE}`]: oneself,
  [`POST ${COURSEWARE}/uploads/preflight`]: { ...oneself, body: { size: 1 } },
  [`POST ${COURSEWARE}/uploads`]: { ...oneself, file: new Uint8Array(1) },
  [`GET ${COURSEWARE}/files/:id/content`]: oneself,
  [`POST ${COURSEWARE}/files/:id/renew`]: oneself,
  [`POST ${COURSEWARE}/files/:id/release`]: oneself,
  [`DELETE ${COURSEWARE}/files/:id`]: oneself,
  [`POST ${COURSEWARE}/messages`]: { ...oneself, body: { content: '第三课的链接' } },
  [`DELETE ${COURSEWARE}/messages/:id`]: oneself,

  [`GET ${DAILY_WORK}/classes/:classId/personal-reminders`]: teachers,
  [`POST ${DAILY_WORK}/classes/:classId/personal-reminders`]: { ...teachers, body: reminder },
  [`POST ${DAILY_WORK}/personal-reminders/:reminderId/retire`]: teachers,
  [`GET ${DAILY_WORK}/personal-reminders/:reminderId/voice`]: teachers,
};
