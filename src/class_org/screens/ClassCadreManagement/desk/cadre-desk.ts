import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isSameValue } from '#core/merge-changes.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { assertSetOffByUser, isAssistantActing } from '#core/request/assistant-writes.ts';
import { isAnswered, isVersionConflictError, KelvoApiError, messageOf } from '#core/request/errors.ts';
import { toastError } from '#core/toasts.tsx';
import { fetchCadreArchitecture, saveCadreArchitecture } from '../../../client/cadre-architecture.ts';
import { type CadreField, fieldKey, readField, writeField } from '../../../model/cadre/cadre-fields.ts';
import { type CadreStore, createDefaultCadreStore } from '../../../model/cadre/cadre-store.ts';
import {
  cadreStoreKey,
  loadCadreStore,
  loadSharedStore,
  noteSharedStore,
  saveCadreStore,
  withLocalChanges,
} from '../../../model/cadre/local-copy.ts';
import { heldInRoster, type OfficeHolder, withGainedHolders, withRosterOffices } from '../../../model/cadre/offices.ts';

export type CadreSyncState =
  /** Read for the first time in this browser: there is nothing to show yet. */
  | 'opening'
  | 'loading'
  | 'disabled'
  | 'synced'
  | 'syncing'
  | 'pending'
  | 'conflict'
  | 'error'
  /** Neither the service nor this browser could tell the chart: there is nothing to show or to change. */
  | 'unread';
export type CadreAutosaveStatus = 'idle' | 'waiting' | 'saved' | 'error';

export interface CadreDeskState {
  store: CadreStore;
  /** Why the copy in this browser can't be read: nothing is changed then. */
  readError: string;
  sync: CadreSyncState;
  syncText: string;
  /** Of the service's copy; 0 without one. */
  version: number;
  /** What is typed and not yet in the chart, by `fieldKey`. */
  typed: Readonly<Record<string, string>>;
  autosave: CadreAutosaveStatus;
  /** Why the last edit was refused. */
  editError: string;
}

const PAUSE_MS = 500;
const SYNCED = '班干部架构已与班级云端同步';

/** Saves of a class that are still on their way when its page has gone: whoever reads the chart next waits for them. */
const leftBehind = new Map<string, Promise<unknown>>();

/** Without an answer the fallback says more: what is done about it. */
const reasonOf = (error: unknown, fallback: string) =>
  error instanceof TypeError ? fallback : messageOf(error, fallback);
const isSwitchedOff = (error: unknown) => error instanceof KelvoApiError && error.code === 'FEATURE_DISABLED';

/**
 * The chart of one class while a page works on it: the copy in this browser, that of the service, and what is being
 * typed. Every change is written here first and then sent; the service keeps the roster in step. Without the service's
 * copy the appointments are those of the roster, and the page writes them there.
 */
export function createCadreDesk(classId: string, className: string) {
  /** What the service holds, as far as this browser knows. */
  let held: CadreStore | null = readShared();
  const reading = () => (held || isGuestPreview() ? 'loading' : 'opening');
  let state: CadreDeskState = {
    ...readLocalCopy(),
    sync: reading(),
    syncText: '',
    version: 0,
    typed: {},
    autosave: 'idle',
    editError: '',
  };
  const listeners = new Set<() => void>();
  function set(change: Partial<CadreDeskState>) {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  }

  function readLocalCopy(): Pick<CadreDeskState, 'store' | 'readError'> {
    try {
      return { store: loadCadreStore(window.localStorage, classId, className), readError: '' };
    } catch (error) {
      return {
        store: createDefaultCadreStore(className),
        readError: messageOf(error, '架构配置读取失败，原数据已保留'),
      };
    }
  }

  function readShared(): CadreStore | null {
    try {
      return isGuestPreview() ? null : loadSharedStore(window.localStorage, classId, className);
    } catch {
      return null;
    }
  }

  // The service's copy

  let isShared = false;
  /** Sent, and no answer came: the same save goes first, so that it can't be taken for a colleague's. */
  let unanswered: CadreStore | null = null;
  let turn: Promise<boolean> = Promise.resolve(true);
  let roster: OfficeHolder[] | null = null;
  const keys = new WeakMap<CadreStore, string>();

  function send(store: CadreStore, expectedVersion: number) {
    const idempotencyKey = keys.get(store) ?? randomUuidV4();
    keys.set(store, idempotencyKey);
    return saveCadreArchitecture({ classId, expectedVersion, store, idempotencyKey });
  }

  /** What was changed elsewhere meanwhile, as by renaming the class, goes below. False when the same was changed here. */
  async function followService(): Promise<boolean> {
    const { store: stored, version } = await fetchCadreArchitecture(classId, className);
    const merged = held && stored && withLocalChanges(held, state.store, stored);
    if (!merged) return false;
    held = stored;
    keepLocally(merged);
    set({ store: merged, version });
    return true;
  }

  /** Sends the chart as it is by then: changes that came later go along. */
  async function deliver(): Promise<boolean> {
    try {
      while (isShared && state.sync !== 'conflict' && held !== state.store) {
        const sent = unanswered ?? state.store;
        unanswered = sent;
        const answer = await send(sent, state.version);
        unanswered = null;
        // Whoever holds a new position in the roster already comes back with the answer.
        const store = withGainedHolders(state.store, sent, answer.store);
        held = state.store === sent ? store : sent;
        keepLocally(store);
        set({ store, version: answer.version });
      }
      if (state.sync === 'conflict') return false;
      if (isShared) set({ sync: 'synced', syncText: SYNCED });
      return true;
    } catch (error) {
      if (isAnswered(error)) unanswered = null;
      if (isVersionConflictError(error)) {
        if (await followService().catch(() => false)) return deliver();
        set({ sync: 'conflict', syncText: '班级云端已有更新，请先刷新并确认采用云端版本' });
      } else if (isSwitchedOff(error)) {
        isShared = false;
        set({ sync: 'disabled', syncText: '班干部云同步暂未开通，后续修改将保存在本地' });
      } else {
        const reason = messageOf(error, '班级云端同步失败，当前保留本地保存');
        set({ sync: 'pending', syncText: `${reason}，可点击重试` });
      }
      return false;
    }
  }

  /** Resolves to whether the service has taken it; at once when its copy is not used. */
  function share(): Promise<boolean> {
    if (!isShared) return Promise.resolve(true);
    if (state.sync !== 'conflict') set({ sync: 'syncing', syncText: '正在同步班级云端…' });
    turn = turn.then(deliver);
    return turn;
  }

  function keepLocally(store: CadreStore) {
    try {
      noteSharedStore(window.localStorage, classId, held === store ? null : held);
      saveCadreStore(window.localStorage, classId, store);
    } catch {
      // The service has it.
    }
  }

  function adopt(store: CadreStore, version: number) {
    for (const { timer } of pending.values()) clearTimeout(timer);
    pending.clear();
    held = store;
    unanswered = null;
    keepLocally(store);
    set({ store, version, typed: {}, autosave: 'idle' });
  }

  /** What was changed here and has not arrived goes on top, unless somebody else has changed the same since. */
  function takeUp(stored: CadreStore, version: number, mayEdit: boolean) {
    isShared = true;
    const { store: local, readError } = readLocalCopy();
    const merged = held && !readError ? withLocalChanges(held, local, stored) : stored;
    if (!mayEdit && merged !== stored) {
      // What somebody else has changed in this browser stays for them.
      held = stored;
      return set({ store: stored, version, sync: 'synced', syncText: SYNCED });
    }
    if (!merged) {
      return set({
        store: local,
        version,
        sync: 'conflict',
        syncText: '本机有未同步的修改，与别处的更新冲突；采用云端后，这些修改不再保留',
      });
    }
    adopt(stored, version);
    set({ sync: 'synced', syncText: SYNCED });
    if (!isSameValue(merged, stored)) void commit(() => merged);
  }

  function workLocally(sync: 'disabled' | 'error', syncText: string) {
    isShared = false;
    set({ sync, syncText });
    showRoster();
  }

  function showRoster() {
    if (isShared || !roster || isGuestPreview()) return;
    set({ store: heldInRoster(held ? state.store : withRosterOffices(state.store, roster), roster) });
  }

  async function readChart(mayEdit: Promise<boolean>, signal: AbortSignal) {
    if (isGuestPreview()) return set({ sync: 'disabled', syncText: '' });
    set({ sync: reading(), syncText: '正在读取班级云端架构…' });
    try {
      await leftBehind.get(classId);
      const { store, version } = await fetchCadreArchitecture(classId, className, signal);
      if (store) {
        const may = await mayEdit;
        return signal.aborted ? undefined : takeUp(store, version, may);
      }
      if (state.readError || !(await mayEdit)) return workLocally('disabled', '');
      if (!signal.aborted) await shareFirst(version);
    } catch (error) {
      if (signal.aborted) return;
      if (isSwitchedOff(error)) {
        return workLocally('disabled', '班干部云同步暂未开通，当前使用本地保存');
      }
      if (!held) return set({ sync: 'unread', syncText: reasonOf(error, '班干部云端配置暂时无法读取') });
      workLocally('error', reasonOf(error, '班干部云端配置暂时无法读取，当前使用本地保存'));
    }
  }

  async function shareFirst(version: number) {
    try {
      const first = await send(state.store, version);
      adopt(first.store ?? state.store, first.version);
      isShared = true;
      set({ sync: 'synced', syncText: '已将本机班干部配置迁移到班级云端' });
    } catch (error) {
      if (!isVersionConflictError(error)) {
        held = state.store; // it may have arrived
        return workLocally('error', reasonOf(error, '班干部云端迁移失败，当前保留本地模式'));
      }
      const others = await fetchCadreArchitecture(classId, className);
      if (others.store) adopt(others.store, others.version);
      isShared = true;
      set({ sync: 'synced', syncText: '检测到其他老师已完成首次迁移，已采用班级云端配置' });
    }
  }

  async function adoptShared() {
    flush();
    set({ sync: 'loading', syncText: '正在刷新班级云端架构…' });
    try {
      const { store, version } = await fetchCadreArchitecture(classId, className);
      if (store) adopt(store, version);
      set({ sync: 'synced', syncText: '已刷新并采用班级云端配置' });
    } catch (error) {
      set({ sync: 'error', syncText: reasonOf(error, '班级云端架构刷新失败') });
    }
  }

  // Changes

  function commit(change: (store: CadreStore) => CadreStore): Promise<boolean> {
    if (state.readError) throw new Error(state.readError);
    const store = change(state.store);
    noteSharedStore(window.localStorage, classId, held);
    saveCadreStore(window.localStorage, classId, store);
    set({ store });
    return share();
  }

  const pending = new Map<string, { field: CadreField; text: string; timer: ReturnType<typeof setTimeout> }>();
  /** Fields that have lost the focus: they show the chart as soon as it holds what was typed. */
  const left = new Set<string>();

  function showTyped(key: string, text: string | undefined) {
    const { [key]: _, ...others } = state.typed;
    set({ typed: text === undefined ? others : { ...others, [key]: text } });
  }

  function type(field: CadreField, text: string, blankMessage = '节点名称不能为空') {
    const key = fieldKey(field);
    clearTimeout(pending.get(key)?.timer);
    left.delete(key);
    showTyped(key, text);
    if (field.part === 'rename' && !text.trim()) {
      pending.delete(key);
      set({ autosave: 'error', editError: blankMessage });
      return;
    }
    pending.set(key, { field, text, timer: setTimeout(() => flushField(key), PAUSE_MS) });
    set({ autosave: 'waiting' });
  }

  function flushField(key: string): boolean {
    const edit = pending.get(key);
    if (!edit) return true;
    clearTimeout(edit.timer);
    try {
      assertSetOffByUser();
      void commit((store) => writeField(store, edit.field, edit.text));
    } catch (error) {
      const editError = messageOf(error, '自动保存失败，请重试');
      if (isAssistantActing()) {
        pending.delete(key);
        showTyped(key, undefined);
      }
      set({ autosave: 'error', editError });
      if (isOpen) toastError(editError);
      return false;
    }
    pending.delete(key);
    if (left.has(key) || readField(state.store, edit.field) === edit.text) showTyped(key, undefined);
    set({ autosave: pending.size > 0 ? 'waiting' : 'saved', editError: '' });
    return true;
  }

  /** Saves what is typed without waiting for a pause. False when some of it was refused. */
  const flush = (): boolean => [...pending.keys()].map(flushField).every(Boolean);

  /** The field has lost the focus. A name left blank shows the stored one again. */
  function leave(field: CadreField) {
    const key = fieldKey(field);
    if (pending.has(key)) {
      left.add(key);
      return;
    }
    showTyped(key, undefined);
    if (pending.size === 0 && state.autosave === 'error') set({ autosave: 'idle', editError: '' });
  }

  function edit(change: (store: CadreStore) => CadreStore): Promise<boolean> {
    assertSetOffByUser();
    if (!flush()) throw new Error('自动保存未完成，请检查待保存的编辑');
    return commit(change);
  }

  // From opening to leaving

  let isOpen = false;

  /** Another tab has changed what only this browser has. */
  function followOtherTab({ key }: StorageEvent) {
    if (isShared || (key !== cadreStoreKey(classId) && key !== null)) return;
    set(readLocalCopy());
  }

  function saveAtExit() {
    flush();
    // The page is closing, and can't wait until the save before this one is answered.
    if (isShared && unanswered && unanswered !== state.store) {
      send(state.store, state.version + 1).catch(() => {});
    }
  }

  return {
    getState: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },

    /** Reads the service's copy, and makes it of this one when there is none and the user may. Answers how to leave. */
    open(mayEdit: Promise<boolean>): () => void {
      isOpen = true;
      const reading = new AbortController();
      void readChart(mayEdit, reading.signal);
      window.addEventListener('storage', followOtherTab);
      window.addEventListener('pagehide', saveAtExit);
      return () => {
        isOpen = false;
        reading.abort();
        window.removeEventListener('storage', followOtherTab);
        window.removeEventListener('pagehide', saveAtExit);
        flush();
        const rest = turn;
        leftBehind.set(classId, rest);
        void rest.finally(() => leftBehind.get(classId) === rest && leftBehind.delete(classId));
      };
    },
    /** The students as the roster has them; they rule the appointments while the service's copy is not used. */
    takeRoster(students: OfficeHolder[]) {
      roster = students;
      showRoster();
    },
    /** Whether the service keeps the roster in step; else the page writes the offices of the students itself. */
    isShared: () => isShared,

    type,
    leave,
    flush,
    edit,
    /** Shows a change that could not be written anywhere. */
    show: (change: (store: CadreStore) => CadreStore) => set({ store: change(state.store) }),
    /** The chart with what is being typed. */
    typedStore: () =>
      [...pending.values()].reduce((store, { field, text }) => writeField(store, field, text), state.store),
    retry: share,
    adoptShared,
    refuse: (editError: string) => set({ editError }),
  };
}

export type CadreDesk = ReturnType<typeof createCadreDesk>;
