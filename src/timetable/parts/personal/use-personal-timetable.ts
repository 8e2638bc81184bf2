import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useReturn } from '#core/page/use-return.ts';
import { messageOf } from '#core/request/errors.ts';
import { refreshShown } from '#core/request/query-client.ts';
import { onSchoolCalendarChanged } from '../../client/calendar-changes.ts';
import type { CourseSchool } from '../../contract.ts';
import { normalizePersonalTimetableEntries, type PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { ownTimetable, saveCourses } from './save-courses.ts';
import { ownClasses, useClassTargets } from './use-class-targets.ts';

const { queryKey } = ownTimetable;
const NO_SCHOOLS: readonly CourseSchool[] = [];

/** While `isEditing` nothing is read again by itself: the timetable stays as it is under an open editor, and follows then. */
export function usePersonalTimetable(isEditing: boolean) {
  const queries = useQueryClient();
  const [isSaving, setSaving] = useState(false);
  const [saveMessage, setSaveMessage] = useState('');
  const { data: stored, error, isFetching } = useQuery(ownTimetable);
  const { reload: readClasses } = useClassTargets(); // read along, so that the dialogs open with their choices
  const entries = useMemo(() => normalizePersonalTimetableEntries(stored?.entries ?? []), [stored]);

  const isOutdated = useRef(false);
  function readAgain() {
    isOutdated.current = isEditing || isSaving;
    if (isOutdated.current) return;
    void refreshShown(queryKey);
    void refreshShown(ownClasses);
  }
  useReturn(readAgain);
  useEffect(() => {
    if (isOutdated.current) readAgain();
  });
  // Where periods got other numbers, the service has changed the courses along with them.
  useEffect(() => onSchoolCalendarChanged(() => void queries.refetchQueries({ queryKey })), [queries]);

  return {
    entries,
    schools: stored?.schools ?? NO_SCHOOLS,
    isLoaded: stored !== undefined,
    isLoading: isFetching,
    isSaving,
    message: saveMessage || (error ? messageOf(error, '个人课表暂时无法读取') : ''),
    async reload() {
      setSaveMessage('');
      await Promise.all([queries.refetchQueries({ queryKey }), readClasses()]);
    },
    async save(courses: PersonalTimetableEntry[], onBegin?: () => void) {
      setSaving(true);
      setSaveMessage('');
      setSaveMessage(await saveCourses(queries, courses, onBegin));
      setSaving(false);
    },
  };
}

export type PersonalTimetable = ReturnType<typeof usePersonalTimetable>;
