import { diffPersonalTask, type PersonalTaskPatch } from './merge-tasks.ts';
import { normalizePersonalTasks, type PersonalTask } from './personal-task.ts';

/**
 * Every change of a todo is kept in this browser first, as a draft of that task, until the teacher submits. All tabs
 * share the drafts: whoever changes one reads them anew and writes that one change into them.
 */
const DRAFTS = 'kelvo.dashboard.personal-tasks.v1';
/** Each task with a draft as the service had it: every field when it was changed here, the others when the draft began. */
const BASE = 'kelvo.dashboard.personal-tasks-base.v1';
const ANONYMOUS = 'anonymous';

/** Drafts are all waiting to be sent, done or not. */
const normalizeDrafts = (value: unknown) => normalizePersonalTasks(value, () => true);

const ownerOf = (owner: string) => owner.trim() || ANONYMOUS;
export const personalTaskStorageKey = (owner: string): string => `${DRAFTS}.${ownerOf(owner)}`;
const baseKey = (owner: string) => `${BASE}.${ownerOf(owner)}`;

/** What the browser had no room for. It lives as long as the page. */
const unwritten = new Map<string, PersonalTask[]>();

const differsFrom = (tasks: readonly PersonalTask[]) => (task: PersonalTask) =>
  !tasks.some((one) => one.id === task.id && !diffPersonalTask(one, task));

const CHANGED = 'kelvo:personal-tasks-changed';

function readStorage(key: string): PersonalTask[] {
  try {
    return normalizeDrafts(JSON.parse(window.localStorage.getItem(key) ?? '[]'));
  } catch {
    return []; // no storage, or nothing that can be read
  }
}

const read = (key: string) => normalizeDrafts([...(unwritten.get(key) ?? []), ...readStorage(key)]);

function write(key: string, tasks: readonly PersonalTask[]): void {
  const normalized = normalizeDrafts(tasks);
  unwritten.delete(key);
  try {
    if (normalized.length > 0) window.localStorage.setItem(key, JSON.stringify(normalized));
    else window.localStorage.removeItem(key);
  } catch {
    // No more than that: another tab may still write newer states of the others.
    unwritten.set(key, normalized.filter(differsFrom(readStorage(key))));
  }
}

const readLocalPersonalTasks = (owner: string): PersonalTask[] => read(personalTaskStorageKey(owner));

/** With those made before anybody had signed in; the user's own copy wins. */
export function loadLocalPersonalTasks(owner: string): PersonalTask[] {
  const own = readLocalPersonalTasks(owner);
  return ownerOf(owner) === ANONYMOUS ? own : normalizeDrafts([...own, ...readLocalPersonalTasks(ANONYMOUS)]);
}

const saveLocalPersonalTasks = (owner: string, tasks: readonly PersonalTask[]) =>
  write(personalTaskStorageKey(owner), tasks);

/** False when the browser had no room for some of them: those live only as long as the page. */
export const areLocalPersonalTasksKept = (owner: string): boolean => !unwritten.has(personalTaskStorageKey(owner));

export const readPersonalTaskBase = (owner: string): PersonalTask[] => read(baseKey(owner));

/** Keeps one change. `task` is as the screen shows it; `held` as the service has it, as far as the screen knows. */
export function changeLocalPersonalTask(
  owner: string,
  task: PersonalTask,
  patch: PersonalTaskPatch,
  held?: PersonalTask,
): void {
  const ofTask = ({ id }: PersonalTask) => id === task.id;
  const draft = loadLocalPersonalTasks(owner).find(ofTask);
  const base = readPersonalTaskBase(owner);
  const before = draft ? base.find(ofTask) : held;
  if (held && before) {
    const heldOtherwise = diffPersonalTask({ ...held, ...patch }, held);
    write(baseKey(owner), [{ ...before, ...heldOtherwise }, ...base]);
  }
  saveLocalPersonalTasks(owner, [{ ...(draft ?? task), ...patch }, ...readLocalPersonalTasks(owner)]);
  window.dispatchEvent(new Event(CHANGED));
}

/**
 * What was sent is no change of this browser any more, also when the rest of a submit fails. `held` are tasks as the
 * service has them; with a `patch`, only that is known to be there.
 */
export function notePersonalTasksSent(owner: string, held: readonly PersonalTask[], patch?: PersonalTaskPatch): void {
  const base = readPersonalTaskBase(owner);
  const before = (task: PersonalTask) => base.find(({ id }) => id === task.id) ?? task;
  write(baseKey(owner), [...(patch ? held.map((task) => ({ ...before(task), ...patch })) : held), ...base]);
}

/** Forgets the drafts that the service holds now. What was changed after they were read stays, from there on. */
export function clearLocalPersonalTasks(owner: string, submitted: readonly PersonalTask[]): void {
  for (const one of new Set([ownerOf(owner), ANONYMOUS])) {
    saveLocalPersonalTasks(one, readLocalPersonalTasks(one).filter(differsFrom(submitted)));
  }
  const left = new Set(loadLocalPersonalTasks(owner).map(({ id }) => id));
  write(
    baseKey(owner),
    [...submitted, ...readPersonalTaskBase(owner)].filter(({ id }) => left.has(id)),
  );
  window.dispatchEvent(new Event(CHANGED));
}

/** Tells of changes by any screen and any tab. */
export function onLocalPersonalTasksChanged(listener: () => void): () => void {
  const onStorage = ({ key }: StorageEvent) => {
    if (key === null || key.startsWith(DRAFTS)) listener();
  };
  window.addEventListener(CHANGED, listener);
  window.addEventListener('storage', onStorage);
  return () => {
    window.removeEventListener(CHANGED, listener);
    window.removeEventListener('storage', onStorage);
  };
}
