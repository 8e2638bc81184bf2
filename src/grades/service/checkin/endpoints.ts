/*
 * Registers the HTTP routes for tasks, students' submissions, pictures and collaborators, and
 * hooks in the local homework page. Handlers that work on an existing task open it through
 * `openTask` with the right they need and pass the result on; those that work on a class call
 * `demandTasks` first. Writes to existing records also carry the version that the client saw,
 * taken from the request's If-Match, so that a stale screen can be told from a fresh one.
 */
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Api, Asked } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { ifMatchRecord, ifMatchVersion } from '#service/if-match.ts';
import { FileBody } from '#service/receive-file.ts';
import { sendFile } from '#service/send-file.ts';
import {
  assignmentStateChange,
  collaboratorAccess,
  newCheckinTask,
  PICTURE_MAX_BYTES,
  PICTURE_TYPES,
  submissionRecording,
  submissionReview,
  submissionVoiding,
  TASK_TRANSITIONS,
  taskListQuery,
} from '../../contract/checkin.ts';
import { CHECKIN } from '../../contract/task-lists.ts';
import { changeGrant, listCollaborators } from './collaborators.ts';
import { localHomeworkPage } from './local-homework.ts';
import { receivePicture, taskOfPicture } from './pictures.ts';
import { judgeSubmission, listSubmissions, noteState, recordSubmission, voidSubmission } from './submissions.ts';
import { demandTasks, listTaskClasses, openTask } from './task-access.ts';
import { listTasksAsked } from './task-lists.ts';
import { createTasks, deleteTask, getTask, moveTask } from './tasks.ts';

const TASK = `${CHECKIN}/tasks/:checkinId`;

/**
 * The keys of these schemas have to match the placeholders in the paths, `:checkinId` here and
 * `:studentId` below.
 */
const ofTask = { ...account, params: z.object({ checkinId: z.uuid() }) };
const ofStudent = { ...account, params: z.object({ checkinId: z.uuid(), studentId: z.uuid() }) };

/** What the request means to write: one student's row of a task, as it was when the teacher saw it. */
const rowOf = ({ params, request }: { params: { checkinId: string; studentId: string }; request: FastifyRequest }) => ({
  taskId: params.checkinId,
  studentId: params.studentId,
  expectedVersion: ifMatchVersion(request),
});

export function checkinEndpoints(api: Api) {
  taskEndpoints(api);
  studentEndpoints(api);
  pictureEndpoints(api);
  collaboratorEndpoints(api);
  localHomeworkPage(api);
}

function taskEndpoints(api: Api) {
  api.get(`${CHECKIN}/context`, account, async ({ db, ctx }) => ({ classes: await listTaskClasses(db, ctx) }));
  api.get(
    `${CHECKIN}/tasks`,
    { ...account, query: taskListQuery },
    async ({ db, ctx, query: { classId, ...asked } }) => {
      // `listTasksAsked` gets no context and so cannot check rights itself; this has to come
      // first. That is also why `classId` is split from the other filters.
      await demandTasks(db, ctx, 'READ', classId);
      return listTasksAsked(db, classId, asked);
    },
  );
  api.post(`${CHECKIN}/tasks`, { ...account, body: newCheckinTask }, ({ db, ctx, body }) => createTasks(db, ctx, body));
  for (const transition of TASK_TRANSITIONS) {
    api.post(`${TASK}/${transition}`, ofTask, async ({ db, ctx, params, request }) => {
      // Changes to the task itself ask for 'update', while the writes to one student's row further
      // down ask for 'share'. The version sent along is the task's here, but the student row's
      // there.
      const task = await openTask(db, ctx, 'MANAGE', params.checkinId, 'update');
      return moveTask(db, ctx, task, transition, ifMatchVersion(request));
    });
  }
  api.post(`${TASK}/delete`, ofTask, async ({ db, ctx, params, request }) => {
    const task = await openTask(db, ctx, 'MANAGE', params.checkinId, 'update');
    await deleteTask(db, ctx, task, ifMatchVersion(request));
  });
}

function studentEndpoints(api: Api) {
  api.get(`${TASK}/submissions`, ofTask, async ({ db, ctx, params }) => {
    // Neither `getTask` nor `listSubmissions` is given the user, so the right to read is settled
    // here for both.
    const task = await openTask(db, ctx, 'READ', params.checkinId);
    return { task: await getTask(db, task), submissions: await listSubmissions(db, task.id) };
  });

  const oneSubmission = `${TASK}/submissions/:studentId`;
  // The call is kept whole instead of being destructured, because `rowOf` needs both its params
  // and its request.
  api.post(oneSubmission, { ...ofStudent, body: submissionRecording }, async (call) => {
    const task = await openTask(call.db, call.ctx, 'MANAGE', call.params.checkinId, 'share');
    return recordSubmission(call.db, task, rowOf(call), call.body.payload);
  });
  api.post(`${oneSubmission}/void`, { ...ofStudent, body: submissionVoiding }, async (call) => {
    const task = await openTask(call.db, call.ctx, 'MANAGE', call.params.checkinId, 'share');
    return voidSubmission(call.db, call.ctx, task, rowOf(call), call.body.reason);
  });
  api.post(`${oneSubmission}/review`, { ...ofStudent, body: submissionReview }, async (call) => {
    const task = await openTask(call.db, call.ctx, 'MANAGE', call.params.checkinId, 'share');
    return judgeSubmission(call.db, task, rowOf(call), call.body);
  });
  // A noted state is kept apart from the submission but is addressed by the same pair of task and
  // student, so `rowOf` serves both.
  api.post(`${TASK}/assignment-states/:studentId`, { ...ofStudent, body: assignmentStateChange }, async (call) => {
    const task = await openTask(call.db, call.ctx, 'MANAGE', call.params.checkinId, 'share');
    return noteState(call.db, task, rowOf(call), call.body);
  });
}

function pictureEndpoints(api: Api) {
  const picture = new FileBody(PICTURE_MAX_BYTES, PICTURE_TYPES);
  const receiving = {
    ...ofTask,
    // The task matters only for this check. The handler stores the file without any reference to
    // the task; the tie arises when a submission takes the picture up, and until then the file is
    // set to expire after a day.
    right: ({ db, ctx, params }: Asked<'account', undefined, typeof ofTask.params>) =>
      openTask(db, ctx, 'MANAGE', params.checkinId),
    body: picture,
  };
  api.post(`${TASK}/pictures`, receiving, ({ db, ctx, body }) => receivePicture(db, ctx, body));
  const params = z.object({ pictureId: z.uuid() });
  api.get(`${CHECKIN}/pictures/:pictureId`, { ...account, params, raw: true }, async (call) => {
    const { db, ctx, reply } = call;
    const { pictureId } = call.params;
    // The address names no task, so it is looked up through the submission that shows the picture.
    // One that was uploaded but not handed in has no such row and ends in a 404. `sendFile` gets
    // no context, hence the check before it.
    await openTask(db, ctx, 'READ', await taskOfPicture(db, pictureId));
    return sendFile(db, reply, pictureId);
  });
}

function collaboratorEndpoints(api: Api) {
  const collaborators = `${CHECKIN}/classes/:classId/collaborators`;
  api.get(collaborators, ofClass, async ({ db, ctx, params: { classId } }) => {
    await demandTasks(db, ctx, 'DELEGATE', classId);
    return { items: await listCollaborators(db, classId) };
  });
  // A path parameter arrives as text. It is coerced to a number because `changeGrant` compares it
  // with `===` to the ids from the database; "12" would match nobody.
  const params = z.object({ classId: z.uuid(), userId: z.coerce.number().int() });
  api.put(`${collaborators}/:userId`, { ...account, params, body: collaboratorAccess }, async (call) => {
    const { db, ctx, body, request } = call;
    await demandTasks(db, ctx, 'DELEGATE', call.params.classId);
    // The expected record holds an id and a version. A null id says that the teacher had no grant
    // when the page was loaded: `changeGrant` then inserts one, and reports a conflict if another
    // has appeared meanwhile.
    await changeGrant(db, ctx, { ...call.params, ...body, expected: ifMatchRecord(request) });
  });
}
