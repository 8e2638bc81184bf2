import { useEffect, useRef, useState } from 'react';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { toastError, toastSuccess, toastWarning } from '#core/toasts.tsx';
import { applyDutyRosterSnapshot, saveDutyRosterGrid } from '../../../client/duty-rosters.ts';
import type {
  DutyRosterContext,
  DutyRosterGrid,
  DutyRosterRecord,
  DutyRosterSnapshot,
} from '../../../contract/duty-roster.ts';
import { createDutyDraft } from '../../../model/duty/duty-draft.ts';

export type FilledDutyContext = DutyRosterContext & { roster: DutyRosterRecord };

const isSameGrid = (a: DutyRosterGrid, b: DutyRosterGrid) => a === b || JSON.stringify(a) === JSON.stringify(b);

/** Unsaved work of rosters that were left by a link, each with the version that it began with. */
const remembered = new Map<string, { version: number; draft: DutyRosterGrid }>();

export const isDutyDraftUnsaved = (rosterId: string | undefined) => rosterId !== undefined && remembered.has(rosterId);
export const forgetDutyDraft = (rosterId: string) => remembered.delete(rosterId);

/** What the teacher has arranged, what of it is saved, and saving. */
export function useDutyEditor(context: FilledDutyContext, onBusyChange: (isBusy: boolean) => void) {
  const { roster } = context;
  const [saved, setSaved] = useState(() => ({ version: roster.version, grid: createDutyDraft(context) }));
  const [draft, setDraft] = useState(() => {
    const left = remembered.get(roster.id);
    return left?.version === roster.version ? left.draft : saved.grid;
  });
  const isDirty = !isSameGrid(draft, saved.grid);
  const isWorking = useRef(false);
  const [saveKey] = useState(() => createIdempotencyKeeper());
  useUnsavedWork(isDirty, undefined, true);

  useEffect(() => {
    const left = remembered.get(roster.id);
    if (!left || left.version === roster.version) return;
    remembered.delete(roster.id);
    toastWarning('值日表已有新版本，上次未保存的修改没有恢复。', { duration: 6_000 });
  }, [roster]);

  useEffect(() => {
    if (isDirty) remembered.set(roster.id, { version: saved.version, draft });
    else remembered.delete(roster.id);
  }, [roster.id, isDirty, saved.version, draft]);

  /** One save or export at a time. */
  async function work(steps: () => Promise<void>, fallbackMessage: string) {
    if (isWorking.current) return;
    isWorking.current = true;
    onBusyChange(true);
    try {
      await steps();
    } catch (error) {
      toastError(messageOf(error, fallbackMessage));
    } finally {
      isWorking.current = false;
      onBusyChange(false);
    }
  }

  const save = (grid = draft, expectedVersion = saved.version) =>
    work(async () => {
      // Sent again after a lost answer it is the same save, not a conflict with oneself.
      const key = saveKey.keyFor(JSON.stringify([expectedVersion, grid]));
      const { version } = await saveDutyRosterGrid(roster.id, expectedVersion, grid, key);
      setSaved({ version, grid });
      toastSuccess('值日表已保存');
    }, '保存失败，请重试');

  /** The service has no title in its snapshots: one that was changed here is saved right after. */
  async function applySnapshot({ id, layout, assignments }: DutyRosterSnapshot) {
    const { version = saved.version + 1 } = await applyDutyRosterSnapshot(id, saved.version);
    const grid = { name: draft.name, layout, assignments };
    setDraft(grid);
    setSaved({ version, grid: { ...grid, name: saved.grid.name } });
    if (grid.name !== saved.grid.name) void save(grid, version);
  }

  return { draft, isDirty, change: setDraft, save, work, applySnapshot };
}
