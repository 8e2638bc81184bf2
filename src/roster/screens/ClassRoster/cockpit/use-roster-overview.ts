import { useQuery, useQueryClient } from '@tanstack/react-query';
import { getWholeRosterOverview } from '../../../client/roster-overview.ts';
import type { CockpitQuery, CockpitStudentRow, RosterOverview } from '../../../contract/roster-overview.ts';

/** The overview of a class. While another view of the same class is read, the former one stays. */
export function useRosterOverview(classId: string, { q: _foundOnThePage, ...rest }: CockpitQuery) {
  const queryClient = useQueryClient();
  const queryKey = ['roster', classId, 'overview', rest];
  const load = useQuery({
    queryKey,
    queryFn: ({ signal }) => getWholeRosterOverview(classId, { ...rest, q: '' }, signal),
    placeholderData: (former, formerQuery) => (formerQuery?.queryKey[1] === classId ? former : undefined),
  });

  /** Shows a saved change without reading everything again. */
  function patchStudent(studentId: string, patch: Partial<CockpitStudentRow>) {
    queryClient.setQueryData<RosterOverview>(
      queryKey,
      (overview) =>
        overview && {
          ...overview,
          students: overview.students.map((row) => (row.studentId === studentId ? { ...row, ...patch } : row)),
        },
    );
  }

  return { load, patchStudent };
}
