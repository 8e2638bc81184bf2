import type { AccessCases } from '#service/access-cases.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export const attendanceAccess: AccessCases = {
  [`GET ${DAILY_WORK}/context`]: { for: 'ANYONE' },
};
