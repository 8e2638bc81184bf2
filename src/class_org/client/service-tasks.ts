import { DAILY_WORK } from '#attendance/client/daily-work.ts';
import { createDataClient } from '#core/transport.ts';

// The pages say in their own place what went wrong.
const request = createDataClient('我为人人服务暂时不可用', () => {});

/** How far the chores of a class are. */
export interface ServiceTaskStats {
  publishedTasks: number;
  claimedTasks: number;
  submittedSubtasks: number;
  approvedSubtasks: number;
}

export const fetchServiceTaskStats = (classId: string, signal?: AbortSignal) =>
  request(`${DAILY_WORK}/classes/${encodeURIComponent(classId)}/service-task-stats`, {
    signal,
  }) as Promise<ServiceTaskStats>;
