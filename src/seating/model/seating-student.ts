import type { RosterStudent } from '#roster/contract.ts';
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

/** A child of the class list as the seating page knows it. Throws for one that it can't seat. */
export const seatingStudentOf = ({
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

/** What students are called where one is to be chosen: two of the same name carry their numbers. */
export function studentChoices(students: readonly SeatingStudent[]): { id: string; name: string }[] {
  const names = students.map(({ displayName }) => displayName);
  const isAmbiguous = (name: string) => names.indexOf(name) !== names.lastIndexOf(name);
  return students.map(({ id, displayName, studentNo }) => {
    return { id, name: studentNo && isAmbiguous(displayName) ? `${displayName}（${studentNo}）` : displayName };
  });
}
