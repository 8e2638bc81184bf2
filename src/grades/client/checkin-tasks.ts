import { createDataClient } from '#core/transport.ts';

/** Something that a class hands in or confirms by a certain time. */
export interface CheckinTask {
  id: string;
  name: string;
  status: string;
  lifecycleStatus: string;
  dueAt: string;
  stats: { notSubmittedCount: number };
}

const request = createDataClient('任务服务暂时不可用');

export async function listClassCheckinTasks(classId: string, signal?: AbortSignal): Promise<CheckinTask[]> {
  const answer = await request(`/api/checkin/tasks?${new URLSearchParams({ classId })}`, { signal });
  return (answer as { items: CheckinTask[] }).items;
}
