import type { QueryKey } from '@tanstack/react-query';
import { useMemo } from 'react';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { useLoad } from '#core/request/load.tsx';
import { LONGEST_SILENCE_MS, withTimeLimit } from '#core/request/time-limit.ts';
import { listAttendanceLeavePlans } from '../../client/leave-plans.ts';
import type { LeavePlan } from '../../contract/leave-plans.ts';
import { collectLeaveStudentIds, type Runner } from '../../model/run-exercise/run-roll.ts';

const NO_PLANS: LeavePlan[] = [];
const NOBODY: string[] = [];

async function readMorningLeave(classId: string, date: string, signal: AbortSignal): Promise<string[]> {
  const rows = await fetchAttendanceSession(classId, date, 'morning', signal);
  return rows.filter(({ status }) => status === 'LEAVE').map(({ studentId }) => studentId);
}

/** The run is over before a dead connection says so: the day can be saved all the same. */
const useLeaveLoad = <Data>(key: QueryKey, read: (signal: AbortSignal) => Promise<Data>) =>
  useLoad(key, (signal) => withTimeLimit(read, LONGEST_SILENCE_MS, signal));

/** Who is on leave on a day. What could not be read counts as nobody, until it is read again. */
export function useRunLeave(classId: string, date: string, students: readonly Runner[]) {
  const plans = useLeaveLoad(['run-leave-plans', classId], (signal) => listAttendanceLeavePlans(classId, {}, signal));
  const morning = useLeaveLoad(['run-morning-leave', classId, date], (signal) =>
    readMorningLeave(classId, date, signal),
  );
  const studentIds = useMemo(
    () => collectLeaveStudentIds(students, plans.data ?? NO_PLANS, morning.data ?? NOBODY, date),
    [students, plans.data, morning.data, date],
  );

  return {
    studentIds,
    /** Not while it is read for the first time. What could not be read counts as known, also while it is read again. */
    isKnown: plans.isFetched && morning.isFetched,
    hasFailed: [plans, morning].some(({ isFetched, isSuccess }) => isFetched && !isSuccess),
    isReading: plans.isFetching || morning.isFetching,
    /** Fails when it can't be read now either. */
    async readAgain(): Promise<Set<string>> {
      const [{ data: ids }, { data: known }] = await Promise.all([
        morning.refetch({ throwOnError: true }),
        plans.isSuccess ? plans : plans.refetch({ throwOnError: true }),
      ]);
      return collectLeaveStudentIds(students, known ?? NO_PLANS, ids ?? NOBODY, date);
    },
  };
}
