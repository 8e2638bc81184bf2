import { normalizePersonalTasks, type PersonalTask, type TaskAttachment } from './personal-task.ts';

/** What can be changed of a task. Its class stays that in which it was made. */
export type PersonalTaskPatch = Partial<
  Pick<PersonalTask, 'completed' | 'title' | 'dueOn' | 'priority' | 'category' | 'remark' | 'attachments'>
>;

export interface PersonalTaskChanges {
  /** The service lacks these. */
  created: PersonalTask[];
  updates: { taskId: string; patch: PersonalTaskPatch }[];
}

const comparedFields = ['completed', 'title', 'dueOn', 'priority', 'category', 'remark', 'attachments'] as const;

export function sameTaskAttachments(a: readonly TaskAttachment[], b: readonly TaskAttachment[]): boolean {
  const contentOf = ({ id, name, mimeType, size }: TaskAttachment) => [id, name, mimeType, size];
  return JSON.stringify(a.map(contentOf)) === JSON.stringify(b.map(contentOf));
}

/** The fields of `after` that differ from `before`; nothing when none does. */
export function diffPersonalTask(before: PersonalTask, after: PersonalTask): PersonalTaskPatch | null {
  const changed = comparedFields.filter((field) =>
    field === 'attachments'
      ? !sameTaskAttachments(before.attachments, after.attachments)
      : before[field] !== after[field],
  );
  return changed.length > 0 ? Object.fromEntries(changed.map((field) => [field, after[field]])) : null;
}

const byId = (tasks: readonly PersonalTask[]) => new Map(tasks.map((task) => [task.id, task]));

/** What has to be sent so that the service holds the local copies. */
export function diffPersonalTasks(
  serverItems: readonly PersonalTask[],
  localTasks: readonly PersonalTask[],
): PersonalTaskChanges {
  const held = byId(serverItems);
  const changes: PersonalTaskChanges = { created: [], updates: [] };
  for (const task of localTasks) {
    const before = held.get(task.id);
    const patch = before && diffPersonalTask(before, task);
    if (!before) changes.created.push(task);
    else if (patch) changes.updates.push({ taskId: task.id, patch });
  }
  return changes;
}

/** What is shown: the service's tasks as the local copies have them, and the local tasks that it lacks. */
export function mergePersonalTasks(
  serverItems: readonly PersonalTask[],
  localTasks: readonly PersonalTask[],
): PersonalTask[] {
  const local = byId(localTasks);
  const held = byId(serverItems);
  const merged = [
    ...serverItems.map((task) => ({ ...task, ...local.get(task.id), createdAt: task.createdAt })),
    ...localTasks.filter((task) => !held.has(task.id)),
  ];
  // One ticked off here is still open for the service.
  return normalizePersonalTasks(merged, ({ id }) => local.has(id));
}

/**
 * Brings drafts up to what the service holds now. `base` has the service's copies from when the drafts were begun:
 * only what differs from them was changed here, everything else may have been changed on another device since.
 * A draft without such a copy counts whole, and so does one that the service lacks.
 */
export function rebasePersonalTasks(
  drafts: readonly PersonalTask[],
  base: readonly PersonalTask[],
  serverItems: readonly PersonalTask[],
): PersonalTask[] {
  const begunFrom = byId(base);
  const held = byId(serverItems);
  return drafts.flatMap((draft) => {
    const before = begunFrom.get(draft.id);
    const now = held.get(draft.id);
    if (!before || !now) return [draft];
    const patch = diffPersonalTask(before, draft);
    return patch ? [{ ...now, ...patch }] : [];
  });
}
