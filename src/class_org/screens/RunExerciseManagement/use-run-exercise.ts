/*
 * Joins the stored settings and records of a class with the day being marked, and gives the
 * screens one object to read and change them by. Both stores are subscribed to, so a change made
 * through them renders the screen again. Marks live in useRunDay until saveDay writes them into
 * the records; only after the browser has kept them are they dropped there.
 */
import { useSyncExternalStore } from 'react';
import { type HoldingStore, holdingStore, useBrowserStore } from '#core/browser-store.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import type { RosterStudent } from '#roster/contract.ts';
import { resolveFormationOrder } from '../../model/run-exercise/run-formation.ts';
import {
  formatRunDate,
  type RunExerciseRecords,
  runExerciseRecordsStore,
} from '../../model/run-exercise/run-records.ts';
import { type RunExerciseSettings, runExerciseSettingsStore } from '../../model/run-exercise/run-settings.ts';
import { useRunDay } from './use-run-day.ts';

interface RunStores {
  settings: HoldingStore<RunExerciseSettings>;
  records: HoldingStore<RunExerciseRecords>;
}

/**
 * Lives outside React, so leaving the screen and coming back finds the same stores by class id.
 */
const storesOfClasses = new Map<string, RunStores>();

/** The same ones while the workbench is open: they may hold what the browser refused. */
export function runStoresOf(classId: string): RunStores {
  const stores = storesOfClasses.get(classId) ?? {
    settings: holdingStore(runExerciseSettingsStore(classId)),
    records: holdingStore(runExerciseRecordsStore(classId)),
  };
  storesOfClasses.set(classId, stores);
  return stores;
}

const REFUSED = '浏览器未能保存跑操记录，刷新后会丢失。';

/** How a class runs, the day that is called, and what was saved of former days. */
export function useRunExercise(classId: string, students: readonly RosterStudent[]) {
  const stores = runStoresOf(classId);
  const settings = useBrowserStore(stores.settings);
  const records = useBrowserStore(stores.records);
  // Subscribed to apart from the records, so that savedAt is withheld while the store holds what
  // the browser did not keep.
  const isHolding = useSyncExternalStore(stores.records.subscribe, stores.records.isHolding);
  const day = useRunDay({ classId, students, settings, records });

  function changeSettings(make: (settings: RunExerciseSettings) => Partial<RunExerciseSettings>): boolean {
    const isStored = stores.settings.change((now) => {
      // The order is resolved against the present students before make sees it, so a change to the
      // formation starts from the current roster. What make returns lies over it, and updatedAt
      // comes last.
      const settings = { ...now, order: resolveFormationOrder(students, now.order) };
      return { ...settings, ...make(settings), updatedAt: new Date().toISOString() };
    });
    if (!isStored) toastError(REFUSED);
    return isStored;
  }

  function changeRecords(make: (records: RunExerciseRecords) => RunExerciseRecords, success: string): boolean {
    const isStored = stores.records.change(make);
    if (isStored) toastSuccess(success);
    else toastError(REFUSED);
    return isStored;
  }

  function saveDay() {
    const { attendance, scores, note } = day.shown;
    const record = { date: day.date, attendance, scores, note: note.trim(), savedAt: new Date().toISOString() };
    const success = `已保存 ${formatRunDate(record.date)} 的跑操记录`;
    // A second save of the same date replaces the first. If the browser refuses, settle is not
    // called and the marks still count as unsaved.
    if (changeRecords((now) => ({ ...now, [record.date]: record }), success)) day.settle();
  }

  function deleteRecord(date: string) {
    // Copied before the record goes, because the day would otherwise be rebuilt from the default
    // roll.
    if (date === day.date) day.change((shown) => shown, false); // what was called stays in sight: it can be saved again
    changeRecords(({ [date]: _, ...others }) => others, '跑操记录已删除');
  }

  /** When the browser has kept the record of the day that is shown. */
  const savedAt = isHolding ? undefined : records[day.date]?.savedAt;

  return { students, settings, records, day, savedAt, changeSettings, saveDay, deleteRecord };
}

export type RunExercise = ReturnType<typeof useRunExercise>;
