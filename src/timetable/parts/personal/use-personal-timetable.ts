import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { KelvoApiError, messageOf } from '#core/errors.ts';
import { useLoad } from '#core/load.tsx';
import {
  getPersonalTimetable,
  type PersonalTimetableDocument,
  savePersonalTimetable,
} from '../../client/personal-timetable.ts';
import { normalizePersonalTimetableEntries, type PersonalTimetableEntry } from '../../model/personal-entry.ts';

const queryKey = ['timetable', 'personal'];

/**
 * A teacher's own timetable, which is always written whole. While `isEditing` it isn't read again by itself: nothing
 * changes under an open editor.
 */
export function usePersonalTimetable(isEditing: boolean) {
  const queries = useQueryClient();
  const [isSaving, setSaving] = useState(false);
  const [saveMessage, setSaveMessage] = useState('');
  const load = useLoad(queryKey, getPersonalTimetable);
  const { data: stored, refetch } = load;
  const entries = useMemo(() => normalizePersonalTimetableEntries(stored?.entries ?? []), [stored]);

  useEffect(() => {
    if (isEditing || isSaving) return;
    const readAgain = () => void refetch({ cancelRefetch: false });
    window.addEventListener('focus', readAgain);
    return () => window.removeEventListener('focus', readAgain);
  }, [isEditing, isSaving, refetch]);

  /** A read begun before a save knows nothing of it: its answer must not come after. */
  async function show(timetable: PersonalTimetableDocument) {
    await queries.cancelQueries({ queryKey });
    queries.setQueryData(queryKey, timetable);
  }

  async function reload() {
    setSaveMessage('');
    await refetch();
  }

  /** Shows the new courses at once and calls `onBegin`, which closes the dialog that they come from. */
  async function save(next: PersonalTimetableEntry[], onBegin?: () => void): Promise<void> {
    if (!stored) return setSaveMessage('个人课表版本缺失，请重新加载后再保存。');
    setSaving(true);
    setSaveMessage('');
    await show({ ...stored, entries: next });
    onBegin?.();
    try {
      await show(await savePersonalTimetable(next, stored.etag));
    } catch (error) {
      // This list stands when the newest can't be read either.
      await show(stored);
      await refetch();
      const isStale = error instanceof KelvoApiError && error.code === 'VERSION_CONFLICT';
      setSaveMessage(
        isStale
          ? '课表已被其他设备更新，已同步最新版本。请确认后重新保存。'
          : messageOf(error, '个人课表保存失败，请稍后重试。'),
      );
    } finally {
      setSaving(false);
    }
  }

  return {
    entries,
    isLoaded: stored !== undefined,
    isLoading: load.isFetching,
    isSaving,
    message: saveMessage || (load.isError ? messageOf(load.error, '个人课表暂时无法读取') : ''),
    reload,
    save,
  };
}

export type PersonalTimetable = ReturnType<typeof usePersonalTimetable>;
