/*
 * States for each check-in route who may call it and what a complete request looks like, and
 * builds the records that such requests point to. Apart from the context route, each case is for
 * leaders. The ids returned by checkinIds bear the names of the route parameters, such as
 * checkinId and pictureId, so the two must be renamed together.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { PIXEL } from '#service/testing.ts';
import { checkinSubmissions } from './tables.ts';
import { buildPicture, buildTask } from './testing.ts';

const TASK = '/api/checkin/tasks/:checkinId';
const COLLABORATORS = '/api/checkin/classes/:classId/collaborators';
/**
 * An entity tag includes its double quotes, hence the quotes within the string. The assignment
 * state route sends "0" instead, since checkinIds records no state for the student.
 */
const asSeen = { 'if-match': '"1"' };
/**
 * Evaluated when the module loads, so the task body keeps one fixed start and an end 3,600,000 ms
 * after it, give or take the time between the two calls.
 */
const hours = (count: number) => new Date(Date.now() + count * 3_600_000).toISOString();

/** Who teaches a class beside its leaders needs their grant. */
export const checkinAccess: AccessCases = {
  'GET /api/checkin/context': { for: 'ANYONE' },
  'GET /api/checkin/tasks': { for: 'LEADERS', query: '?classId=:classId' },
  'POST /api/checkin/tasks': {
    for: 'LEADERS',
    body: {
      classId: ':classId',
      name: '不应出现的作业',
      taskType: 'ASSIGNMENT',
      mode: 'ONE_CLICK',
      startsAt: hours(0),
      dueAt: hours(1),
    },
  },
  [`POST ${TASK}/publish`]: { for: 'LEADERS', headers: asSeen },
  [`POST ${TASK}/withdraw`]: { for: 'LEADERS', headers: asSeen },
  [`POST ${TASK}/end`]: { for: 'LEADERS', headers: asSeen },
  [`POST ${TASK}/archive`]: { for: 'LEADERS', headers: asSeen },
  [`POST ${TASK}/delete`]: { for: 'LEADERS', headers: asSeen },
  [`GET ${TASK}/submissions`]: { for: 'LEADERS' },
  [`POST ${TASK}/submissions/:studentId`]: { for: 'LEADERS', headers: asSeen, body: { payload: {} } },
  [`POST ${TASK}/submissions/:studentId/void`]: { for: 'LEADERS', headers: asSeen, body: { reason: '更正' } },
  [`POST ${TASK}/submissions/:studentId/review`]: {
    for: 'LEADERS',
    headers: asSeen,
    body: { targetStatus: 'APPROVED', feedback: null },
  },
  [`POST ${TASK}/assignment-states/:studentId`]: {
    for: 'LEADERS',
    headers: { 'if-match': '"0"' },
    body: { targetStatus: 'MISSING', remark: null },
  },
  [`POST ${TASK}/pictures`]: { for: 'LEADERS', file: PIXEL },
  'GET /api/checkin/pictures/:pictureId': { for: 'LEADERS' },
  [`GET ${COLLABORATORS}`]: { for: 'LEADERS' },
  [`PUT ${COLLABORATORS}/:userId`]: {
    for: 'LEADERS',
    headers: { 'if-match': '"none:0"' },
    body: { access: 'MANAGE' },
  },
};

/** Homework to which a student has handed in a picture. */
export async function checkinIds(db: Db, { classId, studentId, homeroom }: MadeClass) {
  // IMAGE mode, because the submission below carries a picture and an empty payload.
  const checkinId = await buildTask(db, { classId, userId: homeroom.userId }, { mode: 'IMAGE' });
  const pictureId = await buildPicture(db);
  // Gives the void and review routes a submission to act on, and ties the picture to a task. The
  // picture has to exist before this row can name it.
  await db
    .insert(checkinSubmissions)
    .values({ taskId: checkinId, studentId, status: 'SUBMITTED', payload: {}, pictureId });
  return { checkinId, pictureId, userId: String(homeroom.userId) };
}
