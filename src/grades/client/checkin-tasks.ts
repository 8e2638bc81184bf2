import * as z from 'zod/mini';
import { KelvoApiError } from '#core/errors.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { readAnswer } from '#core/read-answer.ts';
import { createDataClient } from '#core/transport.ts';
import type { AssignmentState } from '#roster/model/homework-status.ts';

/** Something that a class hands in or confirms by a certain time. */
export interface CheckinTask {
  id: string;
  name: string;
  /** ASSIGNMENT is homework. */
  taskType: 'ASSIGNMENT' | 'TASK';
  status: string;
  /** DRAFT, PUBLISHED or a later one. */
  lifecycleStatus: string;
  createdAt: string;
  dueAt: string;
  stats: { notSubmittedCount: number };
}

/** How one student stands with a task. */
export interface TaskSubmission {
  studentId: string;
  /** What the teacher has on record, with its own version and remark. */
  assignmentStatus?: AssignmentState;
  assignmentVersion: number;
  remark: string | null;
}

const TASKS = '/api/checkin/tasks';
const request = createDataClient('任务服务暂时不可用');
const pathOf = (taskId: string) => `${TASKS}/${encodeURIComponent(taskId)}`;

export async function listClassCheckinTasks(classId: string, signal?: AbortSignal): Promise<CheckinTask[]> {
  const answer = await request(`${TASKS}?${new URLSearchParams({ classId })}`, { signal });
  return (answer as { items: CheckinTask[] }).items;
}

const version = (least: number) => z.int().check(z.minimum(least));
/** Whoever writes sends a version back: an answer without one is of no use. */
const taskSubmissions = z.looseObject({
  task: z.looseObject({ version: version(1) }),
  submissions: z.array(z.looseObject({ version: version(0), assignmentVersion: version(0) })),
});

export async function listTaskSubmissions(taskId: string, signal?: AbortSignal) {
  const answer = await request(`${pathOf(taskId)}/submissions`, { signal });
  const submissions: unknown = readAnswer(taskSubmissions, answer, '任务提交数据无效，请刷新后重试');
  return submissions as { task: CheckinTask; submissions: TaskSubmission[] };
}

const savedState = z.looseObject({ version: version(1) });

/** An empty remark takes the one on record away. */
export async function setAssignmentState(
  taskId: string,
  studentId: string,
  expectedVersion: number,
  targetStatus: AssignmentState,
  remark?: string | null,
) {
  const saved: unknown = readAnswer(
    savedState,
    await request(`${pathOf(taskId)}/assignment-states/${encodeURIComponent(studentId)}`, {
      method: 'POST',
      headers: { 'Idempotency-Key': randomUuidV4(), 'If-Match': `"${expectedVersion}"` },
      body: JSON.stringify({ targetStatus, remark: remark?.trim() || null }),
    }),
    '作业状态保存结果无效，请刷新后重试',
  );
  return saved as { version: number; status: AssignmentState };
}

/** Somebody else has changed the record meanwhile. */
export const isVersionConflictError = (error: unknown): boolean =>
  error instanceof KelvoApiError && error.status === 409 && error.code === 'VERSION_CONFLICT';
