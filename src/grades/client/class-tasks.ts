import * as z from 'zod/mini';
import { createDataClient } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import type { CheckinTask } from '../contract/checkin.ts';
import { type TasksAsked, taskListPath } from '../contract/task-lists.ts';

// Apart from the other calls about tasks: the first screen needs no more than this.

export const UNAVAILABLE = '任务服务暂时不可用';
export const checkinRequest = createDataClient(UNAVAILABLE);

export async function readList<Entry>(path: string, name: string, signal?: AbortSignal): Promise<Entry[]> {
  const list = z.looseObject({ [name]: z.array(z.unknown()) });
  const answer = readAnswer(list, await checkinRequest(path, { signal }), UNAVAILABLE);
  return answer[name] as Entry[];
}

/** All tasks of a class, or those asked for. */
export const listClassCheckinTasks = (classId: string, signal?: AbortSignal, asked?: TasksAsked) =>
  readList<CheckinTask>(taskListPath(encodeURIComponent(classId), asked), 'items', signal);
