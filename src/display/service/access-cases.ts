import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { hashOf } from '#service/grants.ts';
import { DEFAULT_POWER_POLICY } from '../contract/power-policy.ts';
import { DEFAULT_AUTO_PHOTO_SCHEDULE, DEFAULT_QUIET_SCHEDULE } from '../contract/schedules.ts';
import { announcements, displays } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId`;
const DISPLAY = `${DAILY_WORK}/display-devices/:deviceId`;
const PAIRING = `${DAILY_WORK}/display-authorization-requests/:requestToken`;

export const displayAccess: AccessCases = {
  [`GET ${OF_CLASS}/announcements`]: { for: 'TEACHERS' },
  [`POST ${OF_CLASS}/announcements`]: {
    for: 'TEACHERS',
    body: { content: '明天带圆规', marquee: true, priority: 'NORMAL' },
  },
  [`POST ${DAILY_WORK}/announcements/:announcementId/retire`]: { for: 'TEACHERS' },
  [`GET ${OF_CLASS}/viewer-tokens`]: { for: 'LEADERS' },
  [`POST ${OF_CLASS}/viewer-tokens`]: { for: 'LEADERS', body: { label: '不应生效的大屏' } },
  [`POST ${DAILY_WORK}/viewer-tokens/:deviceId/revoke`]: { for: 'LEADERS' },
  [`GET ${OF_CLASS}/display-devices`]: { for: 'LEADERS' },
  [`PUT ${DISPLAY}/remark`]: { for: 'LEADERS', body: { remark: '前屏', expectedVersion: 1 } },
  [`GET ${PAIRING}`]: { for: 'HOLDER' },
  [`POST ${PAIRING}/approve`]: { for: 'HOLDER', body: { classId: ':classId', deviceName: '' } },
  [`GET ${DISPLAY}/watch-snapshot`]: { for: 'LEADERS' },
  [`POST ${DISPLAY}/watch-actions`]: { for: 'LEADERS', body: { action: 'LIVE_FRAME', payload: {} } },
  [`GET ${DISPLAY}/power-policy`]: { for: 'LEADERS' },
  [`PUT ${DISPLAY}/power-policy`]: { for: 'LEADERS', body: DEFAULT_POWER_POLICY },
  [`GET ${DISPLAY}/watch-media`]: { for: 'LEADERS' },
  [`GET ${DISPLAY}/watch-media/:mediaId/content`]: { for: 'LEADERS', inEveryRole: true },
  [`POST ${DISPLAY}/live-sessions`]: { for: 'LEADERS' },
  [`POST ${DISPLAY}/live-sessions/:sessionId/stop`]: { for: 'LEADERS' },
  [`POST ${DAILY_WORK}/live-sessions/:sessionId`]: { for: 'HOLDER', body: { token: '', offer: '' } },
  [`GET ${OF_CLASS}/quiet-schedule`]: { for: 'LEADERS' },
  [`PUT ${OF_CLASS}/quiet-schedule`]: { for: 'LEADERS', body: DEFAULT_QUIET_SCHEDULE },
  [`GET ${OF_CLASS}/auto-photo-schedule`]: { for: 'LEADERS' },
  [`PUT ${OF_CLASS}/auto-photo-schedule`]: { for: 'LEADERS', body: DEFAULT_AUTO_PHOTO_SCHEDULE },
};

/** What the cases name besides the class. */
export async function displayIds(db: Db, { classId, homeroom }: MadeClass) {
  const made = { classId, createdBy: homeroom.userId, expiresAt: new Date(Date.now() + 3_600_000) };
  const announcementId = await insertRow(db, announcements, {
    ...made,
    content: '明天带圆规',
    marquee: false,
    priority: 'NORMAL',
    category: 'CLASS_NOTICE',
    pinDurationMinutes: 0,
  });
  const deviceId = await insertRow(db, displays, {
    ...made,
    sessionKind: 'DISPLAY_DEVICE',
    secretHash: hashOf(classId),
    label: '班级大屏',
  });
  return {
    announcementId,
    deviceId,
    mediaId: '00000000-0000-4000-8000-000000000000',
  };
}
