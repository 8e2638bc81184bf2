/*
 * A table of the timetable and calendar requests, keyed by method and path, with who each one is
 * for and the body, query or headers it is sent with. `timetableIds` creates the class whose id
 * belongs in the `:timetableClassId` of the paths.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { defaultPeriods, normalizePeriodList } from '../model/periods.ts';
import { createTimetableClass } from './timetable-classes.ts';

const CALENDAR = '/api/kelvo/v1/school-calendar';
const TIMETABLE = '/api/kelvo/v1/personal/timetable';
/**
 * The suffix is joined on without a slash, so these paths stand beside the personal timetable and
 * not beneath it.
 */
const OWN_CLASS = `${TIMETABLE}-classes/:timetableClassId`;

const anyone = { for: 'ANYONE' } as const;
/**
 * These paths name no class, so it is given in the query.
 */
const ofClass = { for: 'TEACHERS', query: '?classId=:classId' } as const;
/**
 * The inner double quotes belong to the header's value, as HTTP writes entity tags in quotes.
 */
const firstSave = { headers: { 'if-match': '"0"' } };
/**
 * The date is a Saturday, held here with Monday's lessons.
 */
const overrides = { overrides: [{ date: '2026-10-10', sourceDayOfWeek: 1, reason: '国庆调休' }] };
const displayName = '保密同学晚辅导';
/** It belongs to its teacher whichever role they work in: nobody else finds it. */
const owner = { for: 'TEACHERS', inEveryRole: true, body: { expectedVersion: 1 } } as const;

/**
 * Later keys win in a spread: the PATCH row takes `owner` and then puts a whole new `body` in
 * place of its own, which is why `expectedVersion` is repeated there.
 */
export const timetableAccess: AccessCases = {
  [`GET ${CALENDAR}/config`]: ofClass,
  [`PUT ${CALENDAR}/config`]: {
    for: 'ADMINS',
    body: { semesterStartsOn: '2026-09-01', semesterEndsOn: '2027-01-15' },
  },
  [`GET ${CALENDAR}/periods`]: ofClass,
  [`PUT ${CALENDAR}/periods`]: { for: 'ADMINS', body: { periods: normalizePeriodList(defaultPeriods) } },
  [`GET ${CALENDAR}/holidays`]: ofClass,
  [`GET ${CALENDAR}/timetable-overrides`]: ofClass,
  [`PUT ${CALENDAR}/timetable-overrides`]: { for: 'ADMINS', body: overrides },
  [`PUT ${CALENDAR}/classes/:classId/timetable-overrides`]: { for: 'LEADERS', body: overrides },
  [`GET ${CALENDAR}/classes/:classId/timetable`]: { for: 'TEACHERS' },
  [`PUT ${CALENDAR}/classes/:classId/timetable`]: { for: 'LEADERS', body: { lessons: [] }, ...firstSave },

  [`GET ${TIMETABLE}`]: anyone,
  [`PUT ${TIMETABLE}`]: { for: 'ANYONE', body: { entries: [] }, ...firstSave },

  [`GET ${TIMETABLE}-classes`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${TIMETABLE}-classes`]: { for: 'ANYONE', body: { displayName: '晚辅导', subject: null } },
  [`PATCH ${OWN_CLASS}`]: { ...owner, body: { expectedVersion: 1, displayName, subject: null } },
  [`POST ${OWN_CLASS}/archive`]: owner,
  [`POST ${OWN_CLASS}/link`]: { for: 'TEACHERS', body: { expectedVersion: 1, linkedClassId: ':classId' } },
  [`DELETE ${OWN_CLASS}/link`]: owner,
};

export async function timetableIds(db: Db, { accountId, homeroom }: MadeClass) {
  // Here `owner` is the context of the homeroom teacher and hides the access case of the same
  // name, so the class is created as that teacher's own.
  const owner = { user: { id: homeroom.userId }, account: { id: accountId }, confinedTo: null };
  const { id } = await createTimetableClass(db, owner, { displayName, subject: null });
  return { timetableClassId: id };
}
