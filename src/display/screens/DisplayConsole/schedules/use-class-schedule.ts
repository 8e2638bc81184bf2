import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { isSameValue, mergeChanges } from '#core/merge-changes.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';

interface Versioned {
  weekdays: number[];
  version: number;
  updatedAt: string | null;
}

interface ScheduleKind<Schedule extends Versioned> {
  /** Names the record among what the page has read. */
  name: string;
  /** Stands where nothing was read: never another class's values. */
  defaults: Schedule;
  read(classId: string, signal?: AbortSignal): Promise<Schedule>;
  save(classId: string, draft: Omit<Schedule, 'version' | 'updatedAt'>): Promise<Schedule>;
  noticeOf(saved: Schedule): string;
  readFailure: string;
  saveFailure: string;
}

/** A schedule as it is being edited. Edits stay while its dialog is closed. */
export interface ClassSchedule<Schedule> {
  schedule: Schedule;
  /** Nothing can be changed: there is no class, or it is being read or saved. */
  isLocked: boolean;
  isSaving: boolean;
  /** It isn't what is stored. */
  isChanged: boolean;
  /** What was never read is not overwritten. */
  canSave: boolean;
  error: string;
  notice: string;
  edit(change: Partial<Schedule>): void;
  clearMessages(): void;
  /** What could not be read. */
  readAgain(): void;
  save(): void;
}

/** `refusalOf` says what keeps the schedule from being saved, or null. */
export function useClassSchedule<Schedule extends Versioned>(
  classId: string | null,
  kind: ScheduleKind<Schedule>,
  refusalOf: (schedule: Schedule) => string | null,
): ClassSchedule<Schedule> {
  const client = useQueryClient();
  const queryKey = [kind.name, classId];
  const load = useLoad(queryKey, (signal) => kind.read(classId ?? '', signal), classId !== null);
  const [edits, setEdits] = useState<Partial<Schedule>>({});
  const { isSaving, message: error, setMessage: setError, save } = useSaving();
  const [notice, setNotice] = useState('');
  const stored = load.data ?? kind.defaults;
  const schedule: Schedule = { ...stored, ...edits };

  function clearMessages() {
    setError('');
    setNotice('');
  }

  async function saveSchedule() {
    if (classId === null || !load.data) return;
    // What somebody else has changed meanwhile stays, as a camera that was switched off.
    const merged = mergeChanges(load.data, schedule, await kind.read(classId));
    merged.weekdays.sort();
    const clash = refusalOf(merged);
    if (clash) throw new Error(clash);
    const { version: _version, updatedAt: _updatedAt, ...draft } = merged;
    const saved = await kind.save(classId, draft);
    client.setQueryData(queryKey, saved);
    setEdits({});
    setNotice(kind.noticeOf(saved));
  }

  return {
    schedule,
    isLocked: classId === null || load.isFetching || isSaving,
    isSaving,
    isChanged: !isSameValue(schedule, stored),
    canSave: load.data !== undefined,
    error: error || (load.error ? messageOf(load.error, kind.readFailure) : ''),
    notice,
    edit: (change) => setEdits((former) => ({ ...former, ...change })),
    clearMessages,
    readAgain: () => void (load.isError && load.refetch()),
    save() {
      clearMessages();
      const refusal = refusalOf(schedule);
      if (refusal) setError(refusal);
      else void save(saveSchedule, kind.saveFailure);
    },
  };
}
