import type { RosterStudent } from '#roster/contract.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { gradeLevel } from './seat-costs.ts';
import { parseSeatingStudent, type SeatingStudent } from './solver-records.ts';

const GENDERS: Readonly<Record<string, SeatingStudent['gender']>> = {
  M: 'M',
  MALE: 'M',
  男: 'M',
  男生: 'M',
  F: 'F',
  FEMALE: 'F',
  女: 'F',
  女生: 'F',
};

/** One of the three levels whatever it is called, else the group as it is named. */
function academicGroupOf(group: string | null): string | null {
  return ['A', 'B', 'C'][gradeLevel(group)] ?? (group?.trim() || null);
}

const seatingStudentOf = ({
  id,
  fullName,
  studentNo,
  gender,
  academicGroup,
  enrollmentStatus,
}: RosterStudent): SeatingStudent =>
  parseSeatingStudent({
    id,
    displayName: fullName,
    studentNo: studentNo || undefined,
    gender: GENDERS[gender?.trim().toUpperCase() ?? ''] ?? null,
    academicGroup: academicGroupOf(academicGroup),
    enrollmentStatus,
  });

/** The children of a class list as the seating page knows them. Throws for one that it can't seat. */
export const seatingStudentsOf = (students: readonly RosterStudent[]): SeatingStudent[] =>
  tellApart(students, 'LAST_DIGITS').map(seatingStudentOf);
