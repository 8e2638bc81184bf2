import * as z from 'zod/mini';
import { versionAndReason } from '#roster/contract.ts';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { attendanceBatch, dayQuery, healthQuery, rollQuery } from '../contract.ts';
import { attendanceAttention, attendanceHealth, listExceptions, listSessions, studentExceptions } from './insights.ts';
import { announceRoll } from './roll-announcement.ts';
import { readRoll, saveRoll, voidRecord } from './rolls.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export function rollEndpoints(api: Api) {
  const oneClass = `${DAILY_WORK}/classes/:classId`;
  api.get(`${oneClass}/attendance`, { ...ofClass, query: rollQuery }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'ATTENDANCE_VIEW', params);
    return readRoll(db, ctx, { ...params, ...query });
  });
  // Written with one colon the rest of the path would be a parameter.
  api.post(`${DAILY_WORK}/attendance::batch`, { ...account, body: attendanceBatch }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'ATTENDANCE_MANAGE', body);
    const saved = await saveRoll(db, ctx, body);
    await announceRoll(db, ctx, body);
    return saved;
  });
  api.post(
    `${DAILY_WORK}/attendance/:recordId/void`,
    { ...account, params: z.object({ recordId: z.uuid() }), body: versionAndReason },
    ({ db, ctx, params, body }) => voidRecord(db, ctx, params.recordId, body),
  );

  api.get(`${oneClass}/attendance-sessions`, { ...ofClass, query: dayQuery }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'ATTENDANCE_VIEW', params);
    return listSessions(db, params.classId, query.date);
  });
  api.get(`${oneClass}/attendance-exceptions`, { ...ofClass, query: dayQuery }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'ATTENDANCE_VIEW', params);
    return listExceptions(db, params.classId, query.date);
  });
  api.get(`${oneClass}/attendance-health`, { ...ofClass, query: healthQuery }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'ATTENDANCE_VIEW', params);
    return attendanceHealth(db, params.classId, query);
  });
  api.get(`${oneClass}/attendance-attention`, ofClass, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'ATTENDANCE_VIEW', params);
    return attendanceAttention(db, ctx, params.classId);
  });
  api.get(
    `${oneClass}/attendance-attention/:studentId`,
    { ...account, params: z.object({ classId: z.uuid(), studentId: z.uuid() }) },
    async ({ db, ctx, params: { classId, studentId } }) => {
      await demand(db, ctx, 'ATTENDANCE_VIEW', { classId });
      return studentExceptions(db, ctx, classId, studentId);
    },
  );
}
