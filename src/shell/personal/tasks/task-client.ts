import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { diffPersonalTasks, type PersonalTaskPatch } from './merge-tasks.ts';
import { normalizePersonalTasks, type PersonalTask } from './personal-task.ts';

/** The service's answer to every call. One version stands for the whole list. */
export interface PersonalTaskList {
  version: number;
  items: PersonalTask[];
}

const PERSONAL_TASKS = '/api/kelvo/v1/personal/tasks';
const request = createDataClient('个人待办服务暂时不可用');

export function parsePersonalTaskList(data: unknown): PersonalTaskList {
  if (!isRecord(data)) throw new Error('个人待办返回为空，请稍后重试');
  const { version, items } = data;
  if (!Array.isArray(items) || typeof version !== 'number' || !Number.isSafeInteger(version) || version < 0)
    throw new Error('个人待办返回格式异常，请稍后重试');
  return { version, items: normalizePersonalTasks(items) };
}

export async function listPersonalTasks(signal?: AbortSignal): Promise<PersonalTaskList> {
  return parsePersonalTaskList(await request(PERSONAL_TASKS, { signal }));
}

/** `completed` is sent on its own, as a patch, and the times of creation are not sent at all. */
const toServerPersonalTask = ({ completed, createdAt, queuedAt, ...sent }: PersonalTask) => sent;

/** A task whose id the service knows already is not added twice. */
export async function appendPersonalTasks(
  tasks: readonly PersonalTask[],
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<PersonalTaskList> {
  const headers = { 'Idempotency-Key': idempotencyKey };
  const body = JSON.stringify({ items: tasks.map(toServerPersonalTask) });
  return parsePersonalTaskList(await request(PERSONAL_TASKS, { method: 'POST', headers, body, signal }));
}

export async function patchPersonalTask(
  id: string,
  patch: PersonalTaskPatch,
  expectedVersion: number,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<PersonalTaskList> {
  const headers = { 'Idempotency-Key': idempotencyKey };
  const body = JSON.stringify({ expectedVersion, ...patch });
  const path = `${PERSONAL_TASKS}/${encodeURIComponent(id)}`;
  return parsePersonalTaskList(await request(path, { method: 'PATCH', headers, body, signal }));
}

/**
 * Brings the service to where the drafts are, one write after the other, each with the version that the one before it
 * answered. The first failure ends it; a later attempt with a fresh `list` sends only what is still missing. `onSent`
 * hears what the service holds from then on: new tasks whole, of others the patch.
 */
export async function submitPersonalTaskDrafts(
  list: PersonalTaskList,
  drafts: readonly PersonalTask[],
  keyPrefix: string,
  signal?: AbortSignal,
  onSent?: (held: readonly PersonalTask[], patch?: PersonalTaskPatch) => void,
): Promise<PersonalTaskList> {
  const { created, updates } = diffPersonalTasks(list.items, drafts);
  let current = list;
  const heldOf = (ids: readonly string[]) => current.items.filter(({ id }) => ids.includes(id));
  const send = async (taskId: string, patch: PersonalTaskPatch, key: string) => {
    current = await patchPersonalTask(taskId, patch, current.version, `${keyPrefix}-${key}-${taskId}`, signal);
    onSent?.(heldOf([taskId]), patch);
  };
  if (created.length > 0) {
    // Already now: they may arrive although the answer gets lost.
    onSent?.(created.map((task) => ({ ...task, completed: false })));
    current = await appendPersonalTasks(created, `${keyPrefix}-append`, signal);
    onSent?.(heldOf(created.map(({ id }) => id)));
  }
  for (const { id } of created.filter((task) => task.completed)) await send(id, { completed: true }, 'complete');
  for (const { taskId, patch } of updates) await send(taskId, patch, 'update');
  return current;
}
