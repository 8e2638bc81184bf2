import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { coursewareFileMaxBytes } from '../courseware/courseware.ts';

export const personalTaskPriorities = ['P1', 'P2', 'P3'] as const;
export type PersonalTaskPriority = (typeof personalTaskPriorities)[number];

export const personalTaskPriorityLabels: Record<PersonalTaskPriority, string> = {
  P1: '高优先级',
  P2: '普通优先级',
  P3: '低优先级',
};

/** A file of the user's courseware space. */
export interface TaskAttachment {
  id: string;
  name: string;
  mimeType: string;
  size: number;
}

export interface PersonalTask {
  id: string;
  title: string;
  /** YYYY-MM-DD */
  dueOn: string;
  priority: PersonalTaskPriority;
  category: string;
  classId: string | null;
  /** As it was when the task was made. */
  className: string | null;
  remark: string | null;
  attachments: TaskAttachment[];
  completed: boolean;
  /** When the service stored it. */
  createdAt?: string;
  /** When it was made here: a task that the service has not seen yet has this instead. */
  queuedAt?: string;
}

/** Most characters of each text. */
export const personalTaskLimits = { id: 100, title: 120, category: 40, class: 100, remark: 500 };
export const defaultTaskCategory = '待办';

export const todoAttachmentMax = 8;

/** The service and this browser show at most so many. */
export const MOST_PERSONAL_TASKS = 500;

export const newPersonalTaskId = () => `personal-task-${randomUuidV4()}`;

/** 2026-03-07 as 3/7. */
export function formatDueLabel(dueOn: string): string {
  const [, month, day] = dueOn.split('-');
  return `${Number(month)}/${Number(day)}`;
}

/** Too long a text is cut, never refused. No half of an emoji stays, and no blank that a second reading would take. */
function textOf(value: unknown, most: number): string {
  if (typeof value !== 'string') return '';
  return value
    .trim()
    .slice(0, most)
    .replace(/[\ud800-\udbff]$/, '')
    .trimEnd();
}

const instantOf = (value: unknown) =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : undefined;

/** Keeps the first entry of each id. */
function distinctById<Entry extends { id: string }>(entries: Entry[]): Entry[] {
  const byId = new Map<string, Entry>();
  for (const entry of entries) if (!byId.has(entry.id)) byId.set(entry.id, entry);
  return [...byId.values()];
}

export function normalizeTaskAttachments(value: unknown): TaskAttachment[] {
  if (!Array.isArray(value)) return [];
  const valid = value.flatMap((entry) => {
    if (!isRecord(entry)) return [];
    const id = textOf(entry.id, 100);
    const name = textOf(entry.name, 191);
    const mimeType = textOf(entry.mimeType, 150);
    const size = Number.isSafeInteger(entry.size) ? (entry.size as number) : 0;
    return id && name && mimeType && size > 0 && size <= coursewareFileMaxBytes ? [{ id, name, mimeType, size }] : [];
  });
  return distinctById(valid).slice(0, todoAttachmentMax);
}

function normalizePersonalTask(value: unknown): PersonalTask[] {
  if (!isRecord(value)) return [];
  const id = textOf(value.id, personalTaskLimits.id);
  const title = textOf(value.title, personalTaskLimits.title);
  const { dueOn } = value;
  const priority = personalTaskPriorities.find((one) => one === value.priority);
  const createdAt = instantOf(value.createdAt);
  const queuedAt = instantOf(value.queuedAt);
  const isDay = typeof dueOn === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(dueOn);
  if (!id || !title || !isDay || !priority || !(createdAt ?? queuedAt)) return [];
  return [
    {
      id,
      title,
      dueOn,
      priority,
      category: textOf(value.category, personalTaskLimits.category) || defaultTaskCategory,
      classId: textOf(value.classId, personalTaskLimits.class) || null,
      className: textOf(value.className, personalTaskLimits.class) || null,
      remark: textOf(value.remark, personalTaskLimits.remark) || null,
      attachments: normalizeTaskAttachments(value.attachments),
      completed: value.completed === true,
      ...(createdAt === undefined ? { queuedAt } : { createdAt }),
    },
  ];
}

export const madeAt = (task: PersonalTask): string => task.createdAt ?? task.queuedAt ?? '';

const newestFirst = (a: PersonalTask, b: PersonalTask) =>
  madeAt(a) === madeAt(b) ? 0 : madeAt(a) < madeAt(b) ? 1 : -1;

/**
 * The tasks among anything that was stored or sent, newest first. What is no task is left out; of too many, those that
 * are done go first. `isKept` names what has to stay like the open ones.
 */
export function normalizePersonalTasks(
  value: unknown,
  isKept: (task: PersonalTask) => boolean = () => false,
): PersonalTask[] {
  if (!Array.isArray(value)) return [];
  const tasks = distinctById(value.flatMap(normalizePersonalTask)).sort(newestFirst);
  if (tasks.length <= MOST_PERSONAL_TASKS) return tasks;
  const isNeeded = (task: PersonalTask) => !task.completed || isKept(task);
  const needed = tasks.filter(isNeeded);
  const rest = tasks.filter((task) => !isNeeded(task));
  return [...needed, ...rest].slice(0, MOST_PERSONAL_TASKS).sort(newestFirst);
}
