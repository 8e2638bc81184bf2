/*
 * Binds the follow-up routes to their service functions, with the checks on parameters, query and
 * body that come before them. Routes that name a class settle the right to it in their options;
 * those that name only a follow-up cannot, because its class is known only once the row is read.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, inClassOf, ofClass } from '#service/endpoint-options.ts';
import { followupNote, followupStudentsChange, followupTransition, newFollowup } from '../../contract/followups.ts';
import { addNote, changeStudents, createFollowup, listEvents, listFollowups, moveFollowup } from './followups.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ofFollowup = { ...account, params: z.object({ followupId: z.uuid() }) };

export function followupEndpoints(api: Api) {
  const list = `${DAILY_WORK}/classes/:classId/followups`;
  // Without a status the list holds both open and finished follow-ups.
  const query = z.object({ status: z.optional(z.enum(['IN_PROGRESS', 'DONE'])) });
  api.get(list, { ...ofClass, query }, ({ db, ctx, params, query: { status } }) =>
    listFollowups(db, ctx, params.classId, status),
  );
  // `createFollowup` checks only that the students are in the class, so the right has to be named
  // here, for the class given in the body.
  api.post(
    `${DAILY_WORK}/followups`,
    { ...inClassOf('body', 'FOLLOWUP_MANAGE'), body: newFollowup },
    ({ db, ctx, body }) => createFollowup(db, ctx, body),
  );

  // Each of these finds out itself who may see and change the follow-up.
  const one = `${DAILY_WORK}/followups/:followupId`;
  api.get(`${one}/events`, ofFollowup, ({ db, ctx, params }) => listEvents(db, ctx, params.followupId));
  api.post(`${one}/transition`, { ...ofFollowup, body: followupTransition }, ({ db, ctx, params, body }) =>
    moveFollowup(db, ctx, params.followupId, body),
  );
  api.post(`${one}/notes`, { ...ofFollowup, body: followupNote }, ({ db, ctx, params, body }) =>
    addNote(db, ctx, params.followupId, body),
  );
  // The body carries the complete new list: a linked student it leaves out is unlinked.
  api.patch(`${one}/students`, { ...ofFollowup, body: followupStudentsChange }, ({ db, ctx, params, body }) =>
    changeStudents(db, ctx, params.followupId, body),
  );
}
