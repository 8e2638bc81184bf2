/*
 * Binds the attendance addresses to the functions that read, save, void and evaluate rolls. The
 * options of a route carry its access rule and schemas, and its handler passes the parsed values
 * on. Saving is the one route with two steps.
 */
import * as z from 'zod/mini';
import { versionAndReason } from '#roster/contract.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inClass, inClassOf } from '#service/endpoint-options.ts';
import { attendanceBatch, dayQuery, healthQuery, rollQuery } from '../contract.ts';
import { attendanceAttention, attendanceHealth, listExceptions, listSessions, studentExceptions } from './insights.ts';
import { announceRoll } from './roll-announcement.ts';
import { readRoll, saveRoll, voidRecord } from './rolls.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export function rollEndpoints(api: Api) {
  const oneClass = `${DAILY_WORK}/classes/:classId`;
  const forViewers = inClass('ATTENDANCE_VIEW');
  api.get(`${oneClass}/attendance`, { ...forViewers, query: rollQuery }, ({ db, ctx, params, query }) =>
    readRoll(db, ctx, { ...params, ...query }),
  );
  // Written with one colon the rest of the path would be a parameter.
  api.post(
    `${DAILY_WORK}/attendance::batch`,
    { ...inClassOf('body', 'ATTENDANCE_MANAGE'), body: attendanceBatch },
    async ({ db, ctx, body }) => {
      const saved = await saveRoll(db, ctx, body);
      // A refused save throws in saveRoll, so it never gets as far as an announcement.
      await announceRoll(db, ctx, body);
      return saved;
    },
  );
  // The path names a record and no class, so the class can't be checked here. voidRecord looks it
  // up from the record and demands ATTENDANCE_MANAGE for it.
  api.post(
    `${DAILY_WORK}/attendance/:recordId/void`,
    { ...account, params: z.object({ recordId: z.uuid() }), body: versionAndReason },
    ({ db, ctx, params, body }) => voidRecord(db, ctx, params.recordId, body),
  );

  api.get(`${oneClass}/attendance-sessions`, { ...forViewers, query: dayQuery }, ({ db, params, query }) =>
    listSessions(db, params.classId, query.date),
  );
  api.get(`${oneClass}/attendance-exceptions`, { ...forViewers, query: dayQuery }, ({ db, params, query }) =>
    listExceptions(db, params.classId, query.date),
  );
  api.get(`${oneClass}/attendance-health`, { ...forViewers, query: healthQuery }, ({ db, params, query }) =>
    attendanceHealth(db, params.classId, query),
  );
  api.get(`${oneClass}/attendance-attention`, forViewers, ({ db, ctx, params }) =>
    attendanceAttention(db, ctx, params.classId),
  );
  // These params stand after the spread and replace whatever params it brings, so the schema has
  // to name classId again beside studentId.
  api.get(
    `${oneClass}/attendance-attention/:studentId`,
    { ...forViewers, params: z.object({ classId: z.uuid(), studentId: z.uuid() }) },
    ({ db, ctx, params: { classId, studentId } }) => studentExceptions(db, ctx, classId, studentId),
  );
}
