/*
 * Lists and creates a class's chores, sends verdicts on their parts and reads the totals. Class
 * calls build on classPath, while a verdict is addressed by subtask id alone; both writes go
 * through post. What the server answers is cast to the contract types as it arrives.
 */
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  NewServiceTask,
  ServiceTaskList,
  ServiceTaskStats,
  SubtaskSettlement,
  SubtaskVerdict,
} from '../contract/service-tasks.ts';

// The pages say in their own place what went wrong.
const request = createDataClient('我为人人服务暂时不可用', () => {});

const classPath = (classId: string) => `${DAILY_WORK}/classes/${encodeURIComponent(classId)}`;

const post = (path: string, body: unknown) =>
  request(path, { method: 'POST', headers: writeHeaders(), body: JSON.stringify(body) });

export const listServiceTasks = (classId: string, signal?: AbortSignal) =>
  request(`${classPath(classId)}/service-tasks`, { signal }) as Promise<ServiceTaskList>;

export async function createServiceTask(
  classId: string,
  title: string,
  description?: string | null,
  dueAt?: string | null,
): Promise<void> {
  // Turns undefined and empty text into null, as the newServiceTask schema accepts null but no
  // missing field, and '' would not be a datetime.
  const task: NewServiceTask = { title, description: description || null, dueAt: dueAt || null };
  await post(`${classPath(classId)}/service-tasks`, task);
}

/** An approved part books its point at once, if its student is still in the class. */
export const verifyServiceSubtask = (subtaskId: string, status: SubtaskVerdict['status'], expectedVersion: number) =>
  post(`${DAILY_WORK}/service-subtasks/${encodeURIComponent(subtaskId)}/verify`, {
    status,
    expectedVersion,
  }) as Promise<SubtaskSettlement>;

export const fetchServiceTaskStats = (classId: string, signal?: AbortSignal) =>
  request(`${classPath(classId)}/service-task-stats`, { signal }) as Promise<ServiceTaskStats>;
