/*
 * Ties the teachers' chore routes to their handlers and adds the students' local page. Reading
 * asks for MEMBER_VIEW and publishing for CLASS_WORK_MANAGE, both in the class that the path
 * names.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { inClass } from '#service/endpoint-options.ts';
import { newServiceTask, subtaskVerdict } from '../../contract/service-tasks.ts';
import { countServiceTasks, listServiceTasks, publishServiceTask } from './chores.ts';
import { localChoresPage } from './local-chores.ts';
import { verifyPart } from './parts.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId`;

export function choreEndpoints(api: Api) {
  api.get(`${OF_CLASS}/service-tasks`, inClass('MEMBER_VIEW'), ({ db, params }) =>
    listServiceTasks(db, params.classId),
  );
  api.get(`${OF_CLASS}/service-task-stats`, inClass('MEMBER_VIEW'), ({ db, params }) =>
    countServiceTasks(db, params.classId),
  );
  api.post(
    `${OF_CLASS}/service-tasks`,
    { ...inClass('CLASS_WORK_MANAGE'), body: newServiceTask },
    ({ db, ctx, params, body }) => publishServiceTask(db, ctx, params.classId, body),
  );
  const params = z.object({ subtaskId: z.uuid() });
  const verify = `${DAILY_WORK}/service-subtasks/:subtaskId/verify`;
  // The path names a part and no class, so only an account is asked for here; verifyPart looks up
  // the class and then demands the right in it.
  api.post(verify, { access: 'account', params, body: subtaskVerdict }, ({ db, ctx, params, body }) =>
    verifyPart(db, ctx, params.subtaskId, body),
  );
  localChoresPage(api);
}
