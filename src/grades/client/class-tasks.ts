import * as z from 'zod/mini';
import { readAnswer } from '#core/request/read-answer.ts';
import { createDataClient } from '#core/request/transport.ts';
import type { CheckinTask } from '../contract/checkin.ts';
import { OF_TERM, type TasksAsked, taskListPath } from '../contract/task-lists.ts';

// Apart from the other calls about tasks: the first screen needs no more than this.

const UNAVAILABLE = '任务服务暂时不可用';
export const checkinRequest = createDataClient(UNAVAILABLE);

export async function readList<Entry>(path: string, name: string, signal?: AbortSignal): Promise<Entry[]> {
  const list = z.looseObject({ [name]: z.array(z.unknown()) });
  const answer = readAnswer(list, await checkinRequest(path, { signal }), UNAVAILABLE);
  return answer[name] as Entry[];
}

/** All tasks of a class, or those asked for. */
export const listClassCheckinTasks = (classId: string, signal?: AbortSignal, asked?: TasksAsked) =>
  readList<CheckinTask>(taskListPath(encodeURIComponent(classId), asked), 'items', signal);

export interface ClassTaskList {
  items: CheckinTask[];
  /** There are others, from former terms. */
  hasEarlier: boolean;
}

const taskList = z.looseObject({ items: z.array(z.unknown()), hasEarlier: z.catch(z.boolean(), false) });

export async function listTermTasks(classId: string, signal?: AbortSignal): Promise<ClassTaskList> {
  const answer = await checkinRequest(taskListPath(encodeURIComponent(classId), OF_TERM), { signal });
  return readAnswer(taskList, answer, UNAVAILABLE) as ClassTaskList;
}
