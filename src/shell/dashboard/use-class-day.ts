import { useQueryClient } from '@tanstack/react-query';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSelectedClassId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { listClassCheckinTasks } from '#grades/client/checkin-tasks.ts';
import { listExams } from '#grades/client/exams.ts';
import { getClassSpaceContext } from '#roster/client/classes.ts';
import { type AttendanceCounts, attendanceCounts } from './attendance-counts.ts';

const base = ['dashboard', 'base'];

export type AttendanceState =
  { kind: 'counted'; counts: AttendanceCounts } | { kind: 'loading' | 'forbidden' | 'failed' | 'no-class' };

/** What the dashboard knows of the selected class on one day. Each part is read and fails on its own. */
export function useClassDay(date: string) {
  const { initialClasses } = useSession();
  const selectedId = useSelectedClassId();
  const classes = useLoad([...base, 'classes'], listWorkspaceClasses);
  // Those that came with the sign-in stand in until the list has been read.
  const listed = classes.data?.kind === 'ready' ? classes.data.classes : classes.isPending ? initialClasses : undefined;
  const selectedClass = listed?.find(({ id }) => id === selectedId) ?? listed?.[0];
  const classId = selectedClass?.id ?? '';

  const ofClass = ['dashboard', 'class', classId];
  const hasClass = classId !== '';
  const space = useLoad([...ofClass, 'space'], (signal) => getClassSpaceContext(classId, signal), hasClass);
  const mayView = space.data?.space.authorization.allowedActions.includes('ATTENDANCE_VIEW');
  const roll = useLoad(
    [...ofClass, 'attendance', date],
    (signal) => fetchAttendanceSession(classId, date, 'morning', signal),
    hasClass && mayView === true,
  );
  const tasks = useLoad([...ofClass, 'tasks'], (signal) => listClassCheckinTasks(classId, signal), hasClass);
  const exams = useLoad([...base, 'exams'], listExams);

  function attendance(): AttendanceState {
    if (!hasClass) return { kind: 'no-class' };
    if (roll.data) return { kind: 'counted', counts: attendanceCounts(roll.data) };
    const isRefused = (roll.error as { status?: number } | null)?.status === 403;
    if (mayView === false || isRefused) return { kind: 'forbidden' };
    return { kind: space.isError || roll.isError ? 'failed' : 'loading' };
  }

  const queries = useQueryClient();
  return {
    classes,
    listed,
    selectedClass,
    attendance: attendance(),
    tasks,
    exams,
    reload: () => void queries.refetchQueries({ queryKey: base }),
    reloadClass: () => void queries.refetchQueries({ queryKey: ofClass }),
  };
}

export type ClassDay = ReturnType<typeof useClassDay>;
