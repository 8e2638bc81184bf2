import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { writeRefusal } from '#core/request/assistant-writes.ts';
import { onServiceBack } from '#core/request/connection.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { withTimeLimit } from '#core/request/time-limit.ts';
import {
  areLocalPersonalTasksKept,
  changeLocalPersonalTask,
  clearLocalPersonalTasks,
  loadLocalPersonalTasks,
  notePersonalTasksSent,
  onLocalPersonalTasksChanged,
  readPersonalTaskBase,
} from './local-tasks.ts';
import { diffPersonalTasks, mergePersonalTasks, type PersonalTaskPatch, rebasePersonalTasks } from './merge-tasks.ts';
import type { PersonalTask } from './personal-task.ts';
import { listPersonalTasks, submitPersonalTaskDrafts } from './task-client.ts';

/** loading, saving: a request is on its way. error: the last one failed. local: drafts wait to be submitted. */
export type PersonalTaskSyncState = 'loading' | 'synced' | 'local' | 'saving' | 'error';

export type NewPersonalTask = Omit<PersonalTask, 'completed' | 'createdAt' | 'queuedAt'>;

type Activity = 'loading' | 'saving' | 'error' | null;

/** How long a completion can be undone. */
const UNDO_MS = 5000;
/** So long the answer may take that nobody waits for: the list is in sight already. */
const LONGEST_MS = 10_000;

interface View {
  tasks: readonly PersonalTask[];
  sync: PersonalTaskSyncState;
  /** False as long as the service has not said what it holds: only drafts are known. */
  isRead: boolean;
  /** Why the last request failed; empty when it didn't. */
  failure: string;
  /** This browser has changes that the service doesn't know. */
  hasDrafts: boolean;
  /** False while there is a change that the browser had no room for. */
  isKept: boolean;
  /** Tasks marked as done that can still be undone. */
  pending: ReadonlySet<string>;
}

/** What the service last said, by owner: the next screen shows it until it has read the list itself. */
const lastHeld = new Map<string, readonly PersonalTask[]>();

/** The todos of one user as a screen works with them: what the service holds, under the drafts of this browser. */
export class PersonalTasks {
  readonly #owner: string;
  #held: readonly PersonalTask[] = [];
  #drafts: readonly PersonalTask[] = [];
  #activity: Activity = 'loading';
  #failure = '';
  #isRead = false;
  #reading = new AbortController();
  readonly #completions = new Map<string, ReturnType<typeof setTimeout>>();
  readonly #listeners = new Set<() => void>();
  #view: View;

  /** `owner` is the user's `id`, or empty when nobody is signed in. */
  constructor(owner: string) {
    this.#owner = owner;
    this.#drafts = loadLocalPersonalTasks(owner);
    this.#held = lastHeld.get(owner) ?? [];
    this.#isRead = lastHeld.has(owner);
    if (this.#isRead) this.#activity = null;
    this.#view = this.#look();
  }

  readonly view = (): View => this.#view;

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Begins to read and to listen. The answer ends both, and drops the completions that can still be undone. */
  readonly open = () => {
    const stopListening = onLocalPersonalTasksChanged(() => this.#followDrafts());
    const stopWaiting = onServiceBack(() => void (this.#activity === 'error' && this.load()));
    void this.load();
    return () => {
      stopListening();
      stopWaiting();
      this.#reading.abort();
      for (const timer of this.#completions.values()) clearTimeout(timer);
      this.#completions.clear();
    };
  };

  /** While a list is shown already, it is read again without a sign of loading. */
  async load(): Promise<void> {
    if (this.#activity === 'saving') return;
    this.#reading.abort();
    if (!this.#owner && !isGuestPreview()) return this.#hold([]);
    this.#reading = new AbortController();
    const { signal } = this.#reading;
    if (!this.#isRead || this.#activity === 'error') this.#become('loading');
    try {
      const { items } = await (this.#isRead
        ? withTimeLimit(listPersonalTasks, LONGEST_MS, signal)
        : listPersonalTasks(signal));
      if (signal.aborted) return;
      this.#hold(items);
      if (this.#drafts.length > 0 && !this.#waits()) this.#forget(this.#drafts);
    } catch (error) {
      if (!signal.aborted && !isAbortError(error)) this.#become('error', messageOf(error, '个人待办暂时无法读取'));
    }
  }

  /** Brings the drafts to the service. `purpose` names the screen in the keys of the requests. */
  async submit(purpose: string): Promise<void> {
    if (!this.#mayChange() || !this.#owner || this.#activity === 'saving') return;
    this.#reading.abort();
    this.#become('saving');
    const drafts = loadLocalPersonalTasks(this.#owner);
    const base = readPersonalTaskBase(this.#owner);
    try {
      const list = await listPersonalTasks();
      const current = rebasePersonalTasks(drafts, base, list.items);
      const key = `${purpose}-${randomUuidV4()}`;
      const { items } = await submitPersonalTaskDrafts(list, current, key, undefined, (held, patch) =>
        notePersonalTasksSent(this.#owner, held, patch),
      );
      // A new task that another tab was quicker to send is there as that tab knew it.
      const isNew = (id: string) => !list.items.some((task) => task.id === id);
      this.#forget(drafts.map((draft) => (isNew(draft.id) && items.find(({ id }) => id === draft.id)) || draft));
      this.#hold(items);
    } catch (error) {
      this.#become('error', messageOf(error, '提交个人待办失败'));
    }
  }

  /** False for a guest, and for the assistant. */
  create(task: NewPersonalTask): boolean {
    if (!this.#mayChange()) return false;
    this.#change({ ...task, completed: false, queuedAt: new Date().toISOString() }, {});
    return true;
  }

  edit(id: string, patch: PersonalTaskPatch): void {
    if (this.#mayChange()) this.#changeKnown(id, patch);
  }

  /** Marks a task as done, with some seconds to think again. */
  complete(id: string): void {
    if (this.#completions.has(id) || !this.#mayChange()) return;
    const finish = () => {
      this.#completions.delete(id);
      this.#changeKnown(id, { completed: true });
    };
    this.#completions.set(id, setTimeout(finish, UNDO_MS));
    this.#publish();
  }

  undo(id: string): void {
    clearTimeout(this.#completions.get(id));
    this.#completions.delete(id);
    this.#publish();
  }

  /** A guest is asked to sign in instead. */
  #mayChange(): boolean {
    if (!isGuestPreview()) return !writeRefusal();
    requestGuestLogin();
    return false;
  }

  #changeKnown(id: string, patch: PersonalTaskPatch): void {
    const task = this.#view.tasks.find((one) => one.id === id);
    if (task) this.#change(task, patch);
  }

  #change(task: PersonalTask, patch: PersonalTaskPatch): void {
    const held = this.#held.find(({ id }) => id === task.id);
    changeLocalPersonalTask(this.#owner, task, patch, held);
    if (this.#activity !== 'saving') this.#become(null);
  }

  #hold(items: readonly PersonalTask[]): void {
    this.#held = items;
    this.#isRead = true;
    lastHeld.set(this.#owner, items);
    this.#become(null);
  }

  #forget(submitted: readonly PersonalTask[]): void {
    this.#drafts = [];
    clearLocalPersonalTasks(this.#owner, submitted);
  }

  /** Drafts that are gone were submitted by another tab or screen: they stay in sight while the list is read again. */
  #followDrafts(): void {
    const drafts = loadLocalPersonalTasks(this.#owner);
    const submitted = this.#drafts.filter(({ id }) => !drafts.some((draft) => draft.id === id));
    this.#drafts = drafts;
    if (submitted.length > 0) {
      this.#held = mergePersonalTasks(this.#held, submitted);
      void this.load();
    }
    this.#publish();
  }

  #become(activity: Activity, failure = ''): void {
    this.#activity = activity;
    this.#failure = failure;
    this.#publish();
  }

  #publish(): void {
    this.#view = this.#look();
    for (const listener of this.#listeners) listener();
  }

  #current() {
    return rebasePersonalTasks(this.#drafts, readPersonalTaskBase(this.#owner), this.#held);
  }

  #waits(): boolean {
    const { created, updates } = diffPersonalTasks(this.#held, this.#current());
    return created.length + updates.length > 0;
  }

  #look(): View {
    const hasDrafts = this.#waits();
    return {
      tasks: mergePersonalTasks(this.#held, this.#current()),
      isRead: this.#isRead,
      sync: this.#activity ?? (hasDrafts ? 'local' : 'synced'),
      failure: this.#failure,
      hasDrafts,
      isKept: areLocalPersonalTasksKept(this.#owner),
      pending: new Set(this.#completions.keys()),
    };
  }
}
