/*
 * Gathers the state of one class's roster page: the filters, the overview that is read for them,
 * the chosen student and the ways to change a row. The filters decide what is read, and the search
 * text then narrows the rows in memory. Saved changes are patched into the cached overview and
 * into the chosen student, so the table and the side panel agree without another reading.
 */
import { useMemo, useRef, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { useLatest } from '#core/use-latest.ts';
import { isStale } from '../../../client/request.ts';
import { updateStudentClassPositions } from '../../../client/students.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { matchesStudentQuery } from '../../../model/student-search.ts';
import { useCockpitQuery } from './use-cockpit-query.ts';
import { useRosterOverview } from './use-roster-overview.ts';

/** What the table, the list and the side panel of one class share. */
export function useCockpit(classId: string, canManageMembers: boolean) {
  const filter = useCockpitQuery();
  const { load, patchStudent } = useRosterOverview(classId, filter.query);
  const [chosen, setChosen] = useState<CockpitStudentRow>();
  const opener = useRef<HTMLElement>(null);

  const all = load.data?.students;
  // Uses the text as typed, not the one in the address, so rows are found before the address
  // follows. Until the overview is there, the list is empty.
  const students = useMemo(
    () => all?.filter((student) => matchesStudentQuery(student, filter.search)) ?? [],
    [all, filter.search],
  );
  /** Clubs that teachers entered themselves: suggestions for the next student. */
  const ownClubTags = useMemo(
    () => [...new Set(all?.flatMap((row) => row.clubTags.filter((tag) => !row.clubMembershipTags.includes(tag))))],
    [all],
  );
  // The row from the overview comes first, as it is newer. If a filter has removed the student
  // from it, the copy kept at the click holds the panel open.
  const selected = chosen && (all?.find(({ studentId }) => studentId === chosen.studentId) ?? chosen);

  const select = useLatest((student: CockpitStudentRow, row: HTMLElement | null) => {
    opener.current = row;
    setChosen(student);
  });

  /** The focus goes back to the row that opened the panel, if it is still there. */
  function deselect() {
    setChosen(undefined);
    // Waits for the next frame, so that the focus moves after the panel's closing has been
    // handled.
    requestAnimationFrame(() => opener.current?.focus());
  }

  function patch(studentId: string, change: Partial<CockpitStudentRow>) {
    patchStudent(studentId, change);
    // The kept copy needs the change too, since it is what shows when the overview no longer has
    // the student. Another student chosen meanwhile is left alone.
    setChosen((present) => (present?.studentId === studentId ? { ...present, ...change } : present));
  }

  const savePositions = useLatest(async (studentId: string, membershipVersion: number, positions: string[]) => {
    const saved = await updateStudentClassPositions(classId, studentId, membershipVersion, positions).catch((error) => {
      // A stale version means that the row shown is out of date, so the overview is read again.
      // The error is still thrown on: the caller can report it, and the patch below is skipped.
      if (isStale(error)) void load.refetch();
      throw error;
    });
    // Patches in what the server answered, not the positions that were sent.
    patch(studentId, saved);
  });

  return {
    classId,
    load,
    filter,
    students,
    selected,
    select,
    deselect,
    patch,
    savePositions,
    ownClubTags,
    // All three must hold, and the status is checked for each student.
    canEdit: ({ status }: CockpitStudentRow) => canManageMembers && !isGuestPreview() && status === 'ACTIVE',
  };
}

export type Cockpit = ReturnType<typeof useCockpit>;
