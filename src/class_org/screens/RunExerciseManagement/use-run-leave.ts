import { useMemo } from 'react';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { useLoad } from '#core/request/load.tsx';
import { listAttendanceLeavePlans } from '../../client/leave-plans.ts';
import type { LeavePlan } from '../../contract/leave-plans.ts';
import { collectLeaveStudentIds, type Runner } from '../../model/run-exercise/run-roll.ts';

const NO_PLANS: LeavePlan[] = [];
const NOBODY: string[] = [];

async function readMorningLeave(classId: string, date: string, signal: AbortSignal): Promise<string[]> {
  const rows = await fetchAttendanceSession(classId, date, 'morning', signal);
  return rows.filter(({ status }) => status === 'LEAVE').map(({ studentId }) => studentId);
}

/** Who is on leave on a day. What could not be read counts as nobody, until it is read again. */
export function useRunLeave(classId: string, date: string, students: readonly Runner[]) {
  const plans = useLoad(['run-leave-plans', classId], (signal) => listAttendanceLeavePlans(classId, {}, signal));
  const morning = useLoad(['run-morning-leave', classId, date], (signal) => readMorningLeave(classId, date, signal));
  const studentIds = useMemo(
    () => collectLeaveStudentIds(students, plans.data ?? NO_PLANS, morning.data ?? NOBODY, date),
    [students, plans.data, morning.data, date],
  );

  return {
    studentIds,
    /** Not while it is read for the first time. What could not be read counts as known. */
    isKnown: !plans.isPending && !morning.isPending,
    hasFailed: plans.isError || morning.isError,
    isReading: plans.isFetching || morning.isFetching,
    /** Fails when it can't be read now either. */
    async readAgain(): Promise<Set<string>> {
      const [{ data: ids }, { data: known }] = await Promise.all([
        morning.refetch({ throwOnError: true }),
        plans.isError ? plans.refetch({ throwOnError: true }) : plans,
      ]);
      return collectLeaveStudentIds(students, known ?? NO_PLANS, ids ?? NOBODY, date);
    },
  };
}
