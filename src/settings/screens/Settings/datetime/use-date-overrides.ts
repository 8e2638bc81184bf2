import { useState } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import {
  listTimetableOverrides,
  saveClassTimetableOverrides,
  saveTimetableOverrides,
} from '#timetable/client/school-calendar.ts';
import type { DateOverride, DateOverrideInput } from '#timetable/contract.ts';

/** `null`: the whole school. */
type ClassId = string | null;

/** Those of the school or of one class alone. An answer for a class holds the school's, too. */
const ownOf = (overrides: readonly DateOverride[], classId: ClassId) =>
  overrides.filter(({ classGroupId }) => (classGroupId || null) === classId);

const toOverrideInput = ({ date, sourceDayOfWeek, reason }: DateOverrideInput): DateOverrideInput => ({
  date,
  sourceDayOfWeek,
  reason,
});

/** The moved days of the school and of a class. Each change is made to the list as the service has it by then. */
export function useDateOverrides(classId: ClassId) {
  const load = useLoad(['settings', 'overrides', classId], async (signal) => {
    const overrides = await listTimetableOverrides(classId, signal);
    return [...ownOf(overrides, null), ...(classId ? ownOf(overrides, classId) : [])].sort((a, b) =>
      a.date < b.date ? -1 : Number(a.date > b.date),
    );
  });
  const { isSaving, message, setMessage, save } = useSaving();
  const [status, setStatus] = useState('');

  function change(scope: ClassId, make: (own: DateOverride[]) => DateOverrideInput[]) {
    setStatus('');
    return save(async () => {
      const own = ownOf(await listTimetableOverrides(scope), scope);
      const next = make(own).map(toOverrideInput);
      await (scope ? saveClassTimetableOverrides(scope, next) : saveTimetableOverrides(next));
      setStatus('调课调休已保存。');
      void load.refetch();
    }, '保存失败');
  }

  return {
    load,
    isSaving,
    status,
    error: message,
    /** Says why nothing was sent. */
    refuse(reason: string) {
      setMessage('');
      setStatus(reason);
    },
    fail(reason: string) {
      setStatus('');
      setMessage(reason);
    },
    /** Takes the place of another one for the same date. */
    add: (scope: ClassId, added: DateOverrideInput) =>
      change(scope, (own) => [...own.filter(({ date }) => date !== added.date), added]),
    remove: (removed: DateOverride) =>
      change(removed.classGroupId || null, (own) => own.filter(({ id }) => id !== removed.id)),
  };
}
