import type { TimetableLesson } from '../contract.ts';
import type { PersonalTimetableEntry } from '../model/personal-entry.ts';

// Lessons and courses for tests.

/** On Monday, in every week. */
export const buildLesson = (
  periodNo: number,
  subject = '数学',
  change: Partial<TimetableLesson> = {},
): TimetableLesson => ({
  dayOfWeek: 1,
  periodNo,
  subject,
  teacherName: null,
  location: null,
  weekParity: 'ALL',
  ...change,
});

/** A teacher's own course on Monday, in every week; its id is its title. */
export const buildCourse = (
  id: string,
  periodNo: number,
  classGroupId: string | null = null,
  change: Partial<PersonalTimetableEntry> = {},
): PersonalTimetableEntry => ({
  id,
  kind: 'WEEKLY',
  scopeKind: 'UNBOUND',
  organizationId: null,
  academicTermId: null,
  title: id,
  dayOfWeek: 1,
  periodNo,
  startTime: null,
  endTime: null,
  weekParity: 'ALL',
  targetType: classGroupId ? 'KELVO_CLASS' : null,
  classGroupId,
  timetableClassId: null,
  classNameSnapshot: null,
  subject: null,
  location: null,
  remark: null,
  color: null,
  linkId: null,
  ...change,
});
