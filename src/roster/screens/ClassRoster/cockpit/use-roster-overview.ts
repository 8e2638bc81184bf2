import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { STILL_NEW_MS } from '#core/request/query-client.ts';
import { getWholeRosterOverview } from '../../../client/roster-overview.ts';
import type { CockpitQuery, CockpitStudentRow, RosterOverview } from '../../../contract/roster-overview.ts';

/** The search is not part of it: that finds on the page. */
export const overviewRead = (
  classId: string,
  { q: _foundOnThePage, ...rest }: CockpitQuery,
  report?: (error: unknown) => void,
) =>
  queryOptions({
    queryKey: ['roster', classId, 'overview', rest],
    queryFn: ({ signal }) => getWholeRosterOverview(classId, { ...rest, q: '' }, signal, report),
    staleTime: STILL_NEW_MS,
  });

/** The overview of a class. While another view of the same class is read, the former one stays. */
export function useRosterOverview(classId: string, query: CockpitQuery) {
  const queryClient = useQueryClient();
  const read = overviewRead(classId, query);
  const load = useQuery({
    ...read,
    placeholderData: (former, formerQuery) => (formerQuery?.queryKey[1] === classId ? former : undefined),
  });

  /** Shows a saved change without reading everything again. */
  function patchStudent(studentId: string, patch: Partial<CockpitStudentRow>) {
    queryClient.setQueryData<RosterOverview>(
      read.queryKey,
      (overview) =>
        overview && {
          ...overview,
          students: overview.students.map((row) => (row.studentId === studentId ? { ...row, ...patch } : row)),
        },
    );
  }

  return { load, patchStudent };
}
