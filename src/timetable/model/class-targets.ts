/*
 * Offers the classes a teacher can bind a course to as one list of options, and turns the chosen
 * option back into the fields that a course stores. Two kinds of class share the list, so each
 * value has a prefix that keeps equal ids apart. timetableTargetValueOf must build the same
 * strings as timetableTargetOptions, or the class of a course would match no option.
 */
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { TimetableClass } from '../contract/timetable-classes.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';

/** One choice of class for a course of the teacher's own timetable. */
export interface TimetableTargetOption {
  kind: 'KELVO_CLASS' | 'TIMETABLE_CLASS';
  id: string;
  name: string;
  /** "kelvo:" or "timetable:" and the id. */
  value: string;
  subject?: string | null;
  status?: string;
}

type Target = Pick<PersonalTimetableEntry, 'targetType' | 'classGroupId' | 'timetableClassId' | 'classNameSnapshot'>;

export const activeTimetableClasses = (classes: readonly TimetableClass[]): TimetableClass[] =>
  classes.filter(({ status }) => status !== 'ARCHIVED');

/**
 * Archived timetable classes are left out, so a course still bound to one has a value without an
 * option here.
 */
export function timetableTargetOptions(
  classes: readonly Pick<ClassRecord, 'id' | 'name'>[],
  timetableClasses: readonly TimetableClass[],
): TimetableTargetOption[] {
  return [
    ...classes.map(({ id, name }) => ({ kind: 'KELVO_CLASS' as const, id, name, value: `kelvo:${id}` })),
    ...activeTimetableClasses(timetableClasses).map(({ id, displayName: name, subject, status }) => ({
      kind: 'TIMETABLE_CLASS' as const,
      id,
      name,
      value: `timetable:${id}`,
      subject,
      status,
    })),
  ];
}

/** The value of the choice that a course holds; "unbound" without a class. */
export function timetableTargetValueOf({ targetType, classGroupId, timetableClassId }: Partial<Target>): string {
  // The type alone isn't enough: without a timetableClassId the course falls through to
  // classGroupId, and then to "unbound".
  if (targetType === 'TIMETABLE_CLASS' && timetableClassId) return `timetable:${timetableClassId}`;
  return classGroupId ? `kelvo:${classGroupId}` : 'unbound';
}

export function toTimetableTarget(option?: TimetableTargetOption | null): Target {
  if (!option) return { targetType: null, classGroupId: null, timetableClassId: null, classNameSnapshot: null };
  const { kind, id, name } = option;
  return {
    targetType: kind,
    classGroupId: kind === 'KELVO_CLASS' ? id : null,
    timetableClassId: kind === 'TIMETABLE_CLASS' ? id : null,
    classNameSnapshot: name,
  };
}

/**
 * A name of blanks counts as none; " 三班 " of a TIMETABLE_CLASS becomes "三班（仅课程表）".
 */
export function timetableEntryClassLabel({ classNameSnapshot, targetType }: Partial<Target>): string {
  return (classNameSnapshot?.trim() || '未绑定班级') + (targetType === 'TIMETABLE_CLASS' ? '（仅课程表）' : '');
}
