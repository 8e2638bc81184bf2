import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { FileBody, sendFile } from '#service/files.ts';
import { ifMatchRecord, ifMatchVersion } from '#service/if-match.ts';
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
} from '../../contract/checkin.ts';
import { changeGrant, listCollaborators } from './collaborators.ts';
import { localHomeworkPage } from './local-homework.ts';
import { receivePicture, taskOfPicture } from './pictures.ts';
import { judgeSubmission, listSubmissions, noteState, recordSubmission, voidSubmission } from './submissions.ts';
import { demandTasks, listTaskClasses, openTask } from './task-access.ts';
import { createTasks, deleteTask, getTask, listTasks, moveTask } from './tasks.ts';

const CHECKIN = '/api/checkin';
const TASK = `${CHECKIN}/tasks/:taskId`;

const account = { access: 'account' } as const;
const ofClass = { ...account, params: z.object({ classId: z.uuid() }) };
const ofTask = { ...account, params: z.object({ taskId: z.uuid() }) };
const ofStudent = { ...account, params: z.object({ taskId: z.uuid(), studentId: z.uuid() }) };

export function checkinEndpoints(api: Api) {
  taskEndpoints(api);
  studentEndpoints(api);
  pictureEndpoints(api);
  collaboratorEndpoints(api);
  localHomeworkPage(api);
}

function taskEndpoints(api: Api) {
  api.get(`${CHECKIN}/context`, account, async ({ db, ctx }) => ({ classes: await listTaskClasses(db, ctx) }));
  const { params: query } = ofClass;
  api.get(`${CHECKIN}/tasks`, { ...account, query }, async ({ db, ctx, query: { classId } }) => {
    await demandTasks(db, ctx, 'READ', classId);
    return { items: await listTasks(db, classId) };
  });
  api.post(`${CHECKIN}/tasks`, { ...account, body: newCheckinTask }, ({ db, ctx, body }) => createTasks(db, ctx, body));
  for (const transition of TASK_TRANSITIONS) {
    api.post(`${TASK}/${transition}`, ofTask, async ({ db, ctx, params, request }) => {
      const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'update');
      return moveTask(db, ctx, task, transition, ifMatchVersion(request));
    });
  }
  api.post(`${TASK}/delete`, ofTask, async ({ db, ctx, params, request }) => {
    const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'update');
    await deleteTask(db, ctx, task, ifMatchVersion(request));
  });
}

function studentEndpoints(api: Api) {
  api.get(`${TASK}/submissions`, ofTask, async ({ db, ctx, params: { taskId } }) => {
    const task = await openTask(db, ctx, 'READ', taskId);
    return { task: await getTask(db, task), submissions: await listSubmissions(db, taskId) };
  });

  const oneSubmission = `${TASK}/submissions/:studentId`;
  api.post(oneSubmission, { ...ofStudent, body: submissionRecording }, async ({ db, ctx, params, body, request }) => {
    const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'share');
    const row = { ...params, expectedVersion: ifMatchVersion(request) };
    return recordSubmission(db, task, row, body.payload);
  });
  api.post(`${oneSubmission}/void`, { ...ofStudent, body: submissionVoiding }, async (call) => {
    const { db, ctx, params, body, request } = call;
    const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'share');
    return voidSubmission(db, ctx, task, { ...params, expectedVersion: ifMatchVersion(request) }, body.reason);
  });
  api.post(`${oneSubmission}/review`, { ...ofStudent, body: submissionReview }, async (call) => {
    const { db, ctx, params, body, request } = call;
    const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'share');
    return judgeSubmission(db, task, { ...params, expectedVersion: ifMatchVersion(request) }, body);
  });
  api.post(`${TASK}/assignment-states/:studentId`, { ...ofStudent, body: assignmentStateChange }, async (call) => {
    const { db, ctx, params, body, request } = call;
    const task = await openTask(db, ctx, 'MANAGE', params.taskId, 'share');
    return noteState(db, task, { ...params, expectedVersion: ifMatchVersion(request) }, body);
  });
}

function pictureEndpoints(api: Api) {
  const picture = new FileBody(PICTURE_MAX_BYTES, PICTURE_TYPES);
  api.post(`${TASK}/pictures`, { ...ofTask, body: picture }, async ({ db, ctx, params, body }) => {
    await openTask(db, ctx, 'MANAGE', params.taskId);
    return receivePicture(db, ctx, body);
  });
  const params = z.object({ pictureId: z.uuid() });
  api.get(`${CHECKIN}/pictures/:pictureId`, { ...account, params, raw: true }, async (call) => {
    const { db, ctx, reply } = call;
    const { pictureId } = call.params;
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
  const params = z.object({ classId: z.uuid(), userId: z.coerce.number().int() });
  api.put(`${collaborators}/:userId`, { ...account, params, body: collaboratorAccess }, async (call) => {
    const { db, ctx, body, request } = call;
    await demandTasks(db, ctx, 'DELEGATE', call.params.classId);
    await changeGrant(db, ctx, { ...call.params, ...body, expected: ifMatchRecord(request) });
  });
}
