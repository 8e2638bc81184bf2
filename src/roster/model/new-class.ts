import { LONGEST_CLASS_CODE } from '../contract.ts';

const thisYear = new Date().getFullYear();

/** The years in which the pupils of a new class may have come to the school. */
export const enrollmentYears = Array.from({ length: 14 }, (_, index) => String(thisYear + 3 - index));

export const newClassCode = (enrollmentYear: string, name: string) =>
  `${enrollmentYear}-${name}`.slice(0, LONGEST_CLASS_CODE);
