import { useQueryClient } from '@tanstack/react-query';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { useReturn } from '#core/page/use-return.ts';
import { useLoad } from '#core/request/load.tsx';
import { refreshShown } from '#core/request/query-client.ts';
import { useSelectedClassId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { listClassCheckinTasks } from '#grades/client/class-tasks.ts';
import { listWaitingExams } from '#grades/client/waiting-exams.ts';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { viewRange } from '../calendar/calendar-events.ts';
import { type AttendanceCounts, attendanceCounts } from './attendance-counts.ts';

const base = ['dashboard', 'base'];

/** A reason in place of an answer is a failure: what was read before stays in sight. */
async function answerOf<Result extends { kind: string }>(reading: Promise<Result>) {
  const result = await reading;
  if (result.kind !== 'ready') throw result;
  return result as Extract<Result, { kind: 'ready' }>;
}

export type AttendanceState =
  { kind: 'counted'; counts: AttendanceCounts } | { kind: 'loading' | 'forbidden' | 'failed' | 'no-class' };

/** What the dashboard knows of the selected class on one day. Each part is read and fails on its own. */
export function useClassDay(date: string) {
  const { initialClasses } = useSession();
  const selectedId = useSelectedClassId();
  const classes = useLoad([...base, 'classes'], (signal) => answerOf(listWorkspaceClasses(signal)));
  // Those that came with the sign-in stand in until the list has been read.
  const listed = classes.isPending ? initialClasses : classes.data?.classes;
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
  // With those of the whole week a press on another day shows its own at once.
  const { from: dueFrom, to: dueTo } = viewRange(date, 'week');
  const tasks = useLoad(
    [...ofClass, 'tasks', dueFrom],
    (signal) => listClassCheckinTasks(classId, signal, { dueFrom, dueTo }),
    hasClass,
  );
  const exams = useLoad([...base, 'exams'], (signal) => answerOf(listWaitingExams(signal)));

  function attendance(): AttendanceState {
    if (!hasClass) return { kind: 'no-class' };
    const isRefused = (roll.error as { status?: number } | null)?.status === 403;
    if (mayView === false || isRefused) return { kind: 'forbidden' };
    if (roll.data) return { kind: 'counted', counts: attendanceCounts(roll.data) };
    return { kind: space.isError || roll.isError ? 'failed' : 'loading' };
  }

  const queries = useQueryClient();
  useReturn(() => void refreshShown(['dashboard']));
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
