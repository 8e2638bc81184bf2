import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { isVersionConflictError } from '#core/request/errors.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import type { Saving } from '#core/request/use-saving.ts';
import { toastSuccess, toastWarning } from '#core/toasts.tsx';
import { applyDutyRosterSnapshot, getDutyRosterContext, saveDutyRosterGrid } from '../../../client/duty-rosters.ts';
import type {
  DutyRosterContext,
  DutyRosterGrid,
  DutyRosterRecord,
  DutyRosterSnapshot,
} from '../../../contract/duty-roster.ts';
import { createDutyDraft } from '../../../model/duty/duty-draft.ts';
import { mergeDuty } from '../../../model/duty/merge-duty.ts';

export type FilledDutyContext = DutyRosterContext & { roster: DutyRosterRecord };

const isSameGrid = (a: DutyRosterGrid, b: DutyRosterGrid) => a === b || JSON.stringify(a) === JSON.stringify(b);

interface Work {
  /** What the service has, as far as the page knows. */
  saved: { version: number; grid: DutyRosterGrid };
  draft: DutyRosterGrid;
}

/** Unsaved work of rosters that were left by a link, or saved by a colleague meanwhile. */
const remembered = new Map<string, Work>();

export const dutyContextKey = (classId: string) => ['duty-roster', classId];

/** Begins with what was just read; unsaved work goes on top. `overlaps`: what a colleague has changed, too. */
function begin(context: FilledDutyContext): Work & { overlaps: string[] | null } {
  const saved = { version: context.roster.version, grid: createDutyDraft(context) };
  const left = remembered.get(context.roster.id);
  if (!left) return { saved, draft: saved.grid, overlaps: null };
  if (left.saved.version === saved.version) return { saved, draft: left.draft, overlaps: null };
  const { grid, overlaps } = mergeDuty(left.saved.grid, left.draft, saved.grid);
  return { saved, draft: grid, overlaps };
}

export const isDutyDraftUnsaved = (rosterId: string | undefined) => rosterId !== undefined && remembered.has(rosterId);
export const forgetDutyDraft = (rosterId: string) => remembered.delete(rosterId);

/** What the teacher has arranged, what of it is saved, and saving. */
export function useDutyEditor(context: FilledDutyContext, saving: Saving) {
  const { roster } = context;
  const [start] = useState(() => begin(context));
  const [saved, setSaved] = useState(start.saved);
  const [draft, setDraft] = useState(start.draft);
  const queries = useQueryClient();
  const isDirty = !isSameGrid(draft, saved.grid);
  const [saveKey] = useState(() => createIdempotencyKeeper());
  useUnsavedWork(isDirty, undefined, true);

  useEffect(() => {
    if (isDirty) remembered.set(roster.id, { saved, draft });
    else remembered.delete(roster.id);
  }, [roster.id, isDirty, saved, draft]);

  /** Somebody was first, or she herself elsewhere: the page begins anew with the newest, and what was changed here lies on top. */
  async function ifNewest<Result>(write: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await write();
    } catch (error) {
      if (!isVersionConflictError(error)) throw error;
      const newest = await getDutyRosterContext(context.class.id);
      queries.setQueryData(dutyContextKey(context.class.id), newest);
      toastWarning('值日表刚在别处保存过，现在显示的是最新版本，请核对后再继续。', { duration: 6_000 });
      return undefined;
    }
  }

  const save = (grid = draft, expectedVersion = saved.version) =>
    saving.save(async () => {
      // Sent again after a lost answer it is the same save, not a conflict with oneself.
      const key = saveKey.keyFor(JSON.stringify([expectedVersion, grid]));
      const done = await ifNewest(() => saveDutyRosterGrid(roster.id, expectedVersion, grid, key));
      if (!done) return;
      setSaved({ version: done.version, grid });
      toastSuccess('值日表已保存');
    }, '保存失败，请重试');

  /**
   * Answers whether it was applied. The service has no title in its snapshots: one that was changed here is saved right
   * after.
   */
  async function applySnapshot({ id, layout, assignments }: DutyRosterSnapshot): Promise<boolean> {
    const done = await ifNewest(() => applyDutyRosterSnapshot(id, saved.version));
    if (!done) return false;
    const { version = saved.version + 1 } = done;
    const grid = { name: draft.name, layout, assignments };
    setDraft(grid);
    setSaved({ version, grid: { ...grid, name: saved.grid.name } });
    if (grid.name !== saved.grid.name) void save(grid, version);
    return true;
  }

  /** Until it is saved. */
  const overlaps = saved.version === start.saved.version ? start.overlaps : null;
  return { draft, isDirty, overlaps, change: setDraft, save, applySnapshot };
}
