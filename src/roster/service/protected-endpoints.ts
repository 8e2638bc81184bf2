/*
 * Ties the addresses for private profiles, confirmed access and seating to the functions that do
 * the work. The options of a route name the right to be asked and the shape of the input, and the
 * handler passes on parameters and token. Rights are asked for the student's file or for the
 * class, except on the two token routes, which need only a session. The functions behind the
 * routes check the grant or token themselves.
 */
import type { FastifyRequest } from 'fastify';
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { inClass, ofClass, ofStudent } from '#service/endpoint-options.ts';
import { fail } from '#service/fail.ts';
import { can } from '#service/rights.ts';
import { privateProfileChange, profileUnlocking, seatingProfileUnlocking } from '../contract/private-profile.ts';
import { seatingPlanChange } from '../contract/seating-plan.ts';
import {
  privateProfile,
  profileSummary,
  savePrivateProfile,
  seatingProfileSnapshot,
  unlockProfile,
  unlockSeatingProfile,
} from './private-profiles.ts';
import { accessLog, accessStatus, askForAccess, confirmAccess, privateDetail } from './profile-access.ts';
import { getSeatingPlan, saveSeatingPlan } from './seating-plans.ts';
import { demandForStudent, inStudentFile, mayInStudentFile } from './student-rights.ts';

const STUDENTS = '/api/kelvo/v1/roster/students';
const ONE_CLASS = '/api/kelvo/v1/roster/classes/:classId';

/**
 * Node gives header names in lower case, so they must be asked for that way. A missing header
 * gives undefined, which demandGrant refuses like an expired grant.
 */
const header = (request: FastifyRequest, name: string) => request.headers[name]?.toString();

/** A grant opens nothing by itself: each of these asks the right again. */
export function protectedEndpoints(api: Api) {
  privateProfileEndpoints(api);
  profileAccessEndpoints(api);
  seatingEndpoints(api);
}

function privateProfileEndpoints(api: Api) {
  const profile = `${STUDENTS}/:studentId/profile`;
  const grantOf = (request: FastifyRequest) => header(request, 'x-kelvo-profile-grant');

  // Seeing the member is enough for the summary. The right to the private profile is only looked
  // up, not demanded, and decides whether the page may offer to unlock and edit.
  api.get(`${profile}/summary`, ofStudent, async ({ db, ctx, params: { studentId } }) => {
    await demandForStudent(db, ctx, 'MEMBER_VIEW', studentId);
    const mayOpen = await mayInStudentFile(db, ctx, 'PRIVATE_PROFILE', studentId);
    return profileSummary(db, ctx, studentId, mayOpen);
  });
  // The answer carries a new token. The other two routes that issue one set showsSecret too.
  api.post(
    `${profile}/unlock`,
    { ...inStudentFile('PRIVATE_PROFILE'), body: profileUnlocking, showsSecret: true },
    ({ db, ctx, params: { studentId }, body }) => unlockProfile(db, ctx, studentId, body.purpose),
  );
  api.get(profile, inStudentFile('PRIVATE_PROFILE'), ({ db, ctx, params: { studentId }, request }) =>
    privateProfile(db, ctx, studentId, grantOf(request)),
  );
  // Saving needs the same grant as reading, from the same header. Only the dimensions in the body
  // change.
  api.patch(
    profile,
    { ...inStudentFile('PRIVATE_PROFILE'), body: privateProfileChange },
    ({ db, ctx, params: { studentId }, body, request }) =>
      savePrivateProfile(db, ctx, studentId, grantOf(request), body),
  );
}

function profileAccessEndpoints(api: Api) {
  // The second device knows neither account nor role: the token says whose confirmation it waits for.
  const ofToken = { access: 'session', params: z.object({ token: z.string() }) } as const;
  api.get(`${STUDENTS}/profile-access/:token/status`, ofToken, ({ db, ctx, params }) =>
    accessStatus(db, ctx, params.token),
  );
  // The request itself is passed on because the device check compares it with the one that asked.
  api.post(`${STUDENTS}/profile-access/:token/confirm`, ofToken, ({ db, ctx, params, request }) =>
    confirmAccess(db, ctx, params.token, request),
  );

  api.post(
    `${STUDENTS}/:studentId/profile-access/unlock`,
    { ...inStudentFile('PRIVATE_PROFILE'), showsSecret: true },
    ({ db, ctx, params: { studentId } }) => askForAccess(db, ctx, studentId),
  );
  // Here the token comes in the query, not in a header. The right alone isn't enough:
  // privateDetail also wants the token confirmed, and for this very student.
  api.get(
    `${STUDENTS}/:studentId/private-detail`,
    { ...inStudentFile('PRIVATE_PROFILE'), query: z.object({ token: z.string() }) },
    ({ db, ctx, params: { studentId }, query }) => privateDetail(db, ctx, studentId, query.token),
  );
  // accessLog gets no context and asks no right itself, so the right named here is what guards the
  // log.
  api.get(`${ONE_CLASS}/profile-access-log`, inClass('PRIVATE_PROFILE'), ({ db, params }) =>
    accessLog(db, params.classId),
  );
}

function seatingEndpoints(api: Api) {
  api.post(
    `${ONE_CLASS}/seating-profile/unlock`,
    { ...inClass('PRIVATE_PROFILE'), body: seatingProfileUnlocking, showsSecret: true },
    ({ db, ctx, params, body }) => unlockSeatingProfile(db, ctx, params.classId, body.purpose),
  );
  // The header differs from the one for a single profile, as the two grants are of different kinds
  // and one can't stand in for the other.
  api.get(`${ONE_CLASS}/seating-profile/snapshot`, inClass('PRIVATE_PROFILE'), ({ db, ctx, params, request }) => {
    const grant = header(request, 'x-kelvo-seating-profile-grant');
    return seatingProfileSnapshot(db, ctx, params.classId, grant);
  });
  api.get(`${ONE_CLASS}/seating-plan`, inClass('SEATING_VIEW'), ({ db, ctx, params }) =>
    getSeatingPlan(db, ctx, params.classId),
  );
  // The options here name no right, unlike those for reading the plan. The handler asks it, so
  // that the refusal can say who may change the seats. fail throws, so the save is not reached
  // without the right.
  api.put(`${ONE_CLASS}/seating-plan`, { ...ofClass, body: seatingPlanChange }, async ({ db, ctx, params, body }) => {
    if (!(await can(db, ctx, 'SEATING_MANAGE', params))) {
      fail(403, 'FORBIDDEN', '只有班主任或学校管理员可以更改班级的座位表');
    }
    return saveSeatingPlan(db, ctx, params.classId, body);
  });
}
