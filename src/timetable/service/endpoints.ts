import type { FastifyReply } from 'fastify';
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, inAccount, inClass, perhapsOfClass } from '#service/endpoint-options.ts';
import { etagOf, ifMatchVersion, ifMatchVersionIfAny } from '#service/if-match.ts';
import { demand } from '#service/rights.ts';
import {
  newTimetableClass,
  timetableClassLink,
  timetableClassPatch,
  timetableClassVersion,
} from '../contract/timetable-classes.ts';
import { classTimetableChange, overridesChange, periodsChange, schoolCalendarConfigChange } from '../contract.ts';
import { getClassTimetable, saveClassTimetable } from './class-timetables.ts';
import { readCourseSchools, readReachedClasses } from './course-schools.ts';
import { listOverrides, saveOverrides } from './overrides.ts';
import { getPeriods, savePeriods } from './periods.ts';
import { getPersonalTimetable, savePersonalTimetable } from './personal-timetables.ts';
import { listSchoolDays } from './school-days.ts';
import { readTerm, saveTerm } from './term.ts';
import { changeTimetableClass, createTimetableClass, listTimetableClasses } from './timetable-classes.ts';

const CALENDAR = '/api/kelvo/v1/school-calendar';
const PERSONAL = '/api/kelvo/v1/personal';
const MOST_BYTES = 4 * 1024 * 1024;

/** The version stands in a header, and in the body as well: a repeated answer has no headers. */
function versioned<Answer extends { version: number }>(reply: FastifyReply, answer: Answer): Answer {
  reply.header('ETag', etagOf(answer.version));
  return answer;
}

export function timetableEndpoints(api: Api) {
  schoolCalendarEndpoints(api);
  classTimetableEndpoints(api);
  personalTimetableEndpoints(api);
  timetableClassEndpoints(api);
}

function schoolCalendarEndpoints(api: Api) {
  const config = `${CALENDAR}/config`;
  api.get(
    config,
    perhapsOfClass,
    async ({ db, ctx, reply }) => versioned(reply, await readTerm(db, ctx.account.id)).term,
  );
  api.put(
    config,
    { ...inAccount('SCHOOL_MANAGE'), body: schoolCalendarConfigChange },
    async ({ db, ctx, body, request, reply }) =>
      versioned(reply, await saveTerm(db, ctx, body, ifMatchVersionIfAny(request))).term,
  );

  const periods = `${CALENDAR}/periods`;
  api.get(
    periods,
    perhapsOfClass,
    async ({ db, ctx, reply }) => versioned(reply, await getPeriods(db, ctx.account.id)).periods,
  );
  api.put(
    periods,
    { ...inAccount('SCHOOL_MANAGE'), body: periodsChange },
    async ({ db, ctx, body, request, reply }) =>
      versioned(reply, await savePeriods(db, ctx, body, ifMatchVersionIfAny(request))).periods,
  );

  api.get(`${CALENDAR}/holidays`, perhapsOfClass, ({ db, ctx }) => listSchoolDays(db, ctx.account.id));

  const overrides = `${CALENDAR}/timetable-overrides`;
  api.get(overrides, perhapsOfClass, ({ db, ctx, query }) =>
    listOverrides(db, ctx.account.id, query.classId ? [query.classId] : []),
  );
  api.put(overrides, { ...inAccount('SCHOOL_MANAGE'), body: overridesChange }, ({ db, ctx, body }) =>
    saveOverrides(db, ctx, null, body.overrides),
  );
}

function classTimetableEndpoints(api: Api) {
  const overrides = `${CALENDAR}/classes/:classId/timetable-overrides`;
  api.put(overrides, { ...inClass('TIMETABLE_MANAGE'), body: overridesChange }, ({ db, ctx, params, body }) =>
    saveOverrides(db, ctx, params.classId, body.overrides),
  );

  const timetable = `${CALENDAR}/classes/:classId/timetable`;
  api.get(
    timetable,
    inClass('SPACE_VIEW'),
    async ({ db, ctx, params, reply }) => versioned(reply, await getClassTimetable(db, ctx, params.classId)).lessons,
  );
  const change = { ...inClass('TIMETABLE_MANAGE'), body: classTimetableChange, bodyLimit: MOST_BYTES };
  api.put(timetable, change, async ({ db, ctx, params, body, request, reply }) => {
    const version = await saveClassTimetable(db, ctx, params.classId, body.lessons, ifMatchVersion(request));
    return versioned(reply, { version });
  });
}

function personalTimetableEndpoints(api: Api) {
  const timetable = `${PERSONAL}/timetable`;
  api.get(timetable, account, async ({ db, ctx, reply }) => {
    const reached = await readReachedClasses(db, ctx);
    const stored = versioned(reply, await getPersonalTimetable(db, ctx, reached));
    const schools = await readCourseSchools(db, ctx, reached, ctx.account.id);
    return { ...stored, schools };
  });
  // What an entry may be is said by the one function that also reads it in the browser.
  const entries = z.object({ entries: z.array(z.unknown()) });
  const change = { ...account, body: entries, bodyLimit: MOST_BYTES };
  api.put(timetable, change, async ({ db, ctx, body, request, reply }) =>
    versioned(reply, await savePersonalTimetable(db, ctx, body.entries, ifMatchVersion(request))),
  );
}

function timetableClassEndpoints(api: Api) {
  const classes = `${PERSONAL}/timetable-classes`;
  const one = `${classes}/:timetableClassId`;
  const own = { ...account, params: z.object({ timetableClassId: z.uuid() }) };
  const onlyVersion = { ...own, body: timetableClassVersion };

  api.get(classes, account, ({ db, ctx }) => listTimetableClasses(db, ctx));
  api.post(classes, { ...account, body: newTimetableClass }, ({ db, ctx, body }) =>
    createTimetableClass(db, ctx, body),
  );
  api.patch(one, { ...own, body: timetableClassPatch }, ({ db, ctx, params, body: { expectedVersion, ...change } }) =>
    changeTimetableClass(db, ctx, params.timetableClassId, expectedVersion, change),
  );
  api.post(`${one}/archive`, onlyVersion, ({ db, ctx, params, body }) =>
    changeTimetableClass(db, ctx, params.timetableClassId, body.expectedVersion, { archivedAt: new Date() }),
  );
  api.post(`${one}/link`, { ...own, body: timetableClassLink }, async ({ db, ctx, params, body }) => {
    const { expectedVersion, linkedClassId } = body;
    await demand(db, ctx, 'SPACE_VIEW', { classId: linkedClassId });
    return changeTimetableClass(db, ctx, params.timetableClassId, expectedVersion, { linkedClassId });
  });
  api.delete(`${one}/link`, onlyVersion, ({ db, ctx, params, body }) =>
    changeTimetableClass(db, ctx, params.timetableClassId, body.expectedVersion, { linkedClassId: null }),
  );
}
