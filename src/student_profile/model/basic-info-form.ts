/*
 * Turns a student's record into the values of a form, and the form back into what is sent. On the
 * way in null becomes '', and on the way out blank text becomes null again. Tags that come from
 * clubs are dropped on the way in, and basicInfoOf relies on that, as it passes clubTags on
 * unchanged.
 */
import { type EnrollmentType, normalizeEnrollmentType } from '#roster/contract/enrollment-type.ts';
import type { BasicInfo, StudentRecord } from '#roster/contract.ts';
import type { UnlockedDetail } from './private-detail.ts';

/** The student's open basic facts as a form has them: nothing is null. */
export interface BasicInfoForm {
  fullName: string;
  nationalStudentId: string;
  guardianName: string;
  guardianRelation: string;
  guardianPhone: string;
  dormitory: string;
  enrollmentStatus: string;
  enrollmentType: EnrollmentType;
  residencyType: string;
  /** Without those that come from the student's clubs. */
  clubTags: string[];
}

export function basicInfoForm(student: StudentRecord, detail: UnlockedDetail | null): BasicInfoForm {
  // The versions must be equal: details unlocked at version 3 are ignored once the record is at 4.
  const unlocked = detail?.recordVersion === student.version ? detail : null;
  const { clubTags, clubMembershipTags } = student;
  // ?? passes over null and undefined but not '', so an unlocked null shows the record's value.
  return {
    fullName: student.fullName,
    nationalStudentId: unlocked?.nationalStudentId ?? student.nationalStudentId ?? '',
    guardianName: unlocked?.guardianName ?? student.guardianName ?? '',
    guardianRelation: unlocked?.guardianRelation ?? student.guardianRelation ?? '',
    guardianPhone: unlocked?.guardianPhone ?? student.guardianPhone ?? '',
    dormitory: student.dormitory ?? '',
    enrollmentStatus: student.enrollmentStatus ?? '',
    enrollmentType: normalizeEnrollmentType(student.enrollmentType),
    residencyType: student.residencyType ?? '',
    clubTags: clubTags.filter((tag) => !clubMembershipTags.includes(tag)),
  };
}

/** An emptied field is sent as null; a name is never empty. */
export function basicInfoOf({ fullName, enrollmentType, clubTags, ...texts }: BasicInfoForm): BasicInfo {
  // texts is whatever wasn't taken out by name. A new text field is therefore sent without further
  // work, but one of another type must be named above, as it has no trim.
  const fields = Object.entries(texts).map(([field, text]) => [field, text.trim() || null]);
  return { ...Object.fromEntries(fields), fullName: fullName.trim(), enrollmentType, clubTags };
}
