import type { FoundationClass, SchoolCatalog } from '../contract.ts';

/**
 * As 九年级 · 2026-2027: the grade of a class with the school year in which it is that. The class itself keeps the year
 * of its entry, which says this only while it is still to come.
 */
export function gradeAndYear(
  { gradeLevelId, academicYearId }: Pick<FoundationClass, 'gradeLevelId' | 'academicYearId'>,
  { gradeLevels, academicYears }: Pick<SchoolCatalog, 'gradeLevels' | 'academicYears'>,
): string {
  const grade = gradeLevels.find(({ id }) => id === gradeLevelId);
  const entry = academicYears.find(({ id }) => id === academicYearId);
  const present = academicYears.find(({ status }) => status === 'ACTIVE');
  const year = entry?.status === 'PLANNED' ? entry : (present ?? entry);
  return [grade?.name ?? gradeLevelId, year?.name ?? academicYearId].join(' · ');
}
