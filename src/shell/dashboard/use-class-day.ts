/*
 * Gathers the classes, attendance, tasks and exams of one day through the query cache. The read
 * definitions serve both the reading ahead and the hook, so both use the same keys and the hook
 * can take up answers already cached. Attendance hangs on a chain: the class gives the space, the
 * space tells whether the roll may be viewed, and only then is the roll asked for.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { readClasses } from '#core/classes/use-classes.ts';
import { useReturn } from '#core/page/use-return.ts';
import { hasStatus } from '#core/request/errors.ts';
import { queryClient, readAhead, refreshShown } from '#core/request/query-client.ts';
import { useSelectedClassId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { listClassCheckinTasks } from '#grades/client/class-tasks.ts';
import { listWaitingExams } from '#grades/client/waiting-exams.ts';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import { viewRange } from '../calendar/calendar-events.ts';
import { type AttendanceCounts, attendanceCounts } from './attendance-counts.ts';

const base = ['dashboard', 'base'];
const ofClass = (classId: string) => ['dashboard', 'class', classId];

const classesRead = queryOptions({
  queryKey: [...base, 'classes'],
  queryFn: ({ signal }) => readClasses(signal),
});
const examsRead = queryOptions({
  queryKey: [...base, 'exams'],
  queryFn: ({ signal }) => listWaitingExams(signal),
});
const spaceRead = (classId: string) =>
  queryOptions({
    queryKey: [...ofClass(classId), 'space'],
    queryFn: ({ signal }) => getClassSpaceContext(classId, signal),
  });
const rollRead = (classId: string, date: string) =>
  queryOptions({
    queryKey: [...ofClass(classId), 'attendance', date],
    queryFn: ({ signal }) => fetchAttendanceSession(classId, date, 'morning', signal),
  });
/**
 * The key holds only the start of the range, so dates for which `viewRange` gives the same start
 * share one cached answer.
 */
function tasksRead(classId: string, date: string) {
  // With those of the whole week a press on another day shows its own at once.
  const { from: dueFrom, to: dueTo } = viewRange(date, 'week');
  return queryOptions({
    queryKey: [...ofClass(classId), 'tasks', dueFrom],
    queryFn: ({ signal }) => listClassCheckinTasks(classId, signal, { dueFrom, dueTo }),
  });
}

/**
 * Has three outcomes: true, false, and undefined while the space is not known. Callers must not
 * take undefined for a refusal.
 */
const mayViewRoll = (context: ClassSpaceContext | undefined) =>
  context?.space.authorization.allowedActions.includes('ATTENDANCE_VIEW');

/** Reads what `useClassDay` tells, in the same order. */
export async function readClassDayAhead(classId: string, date: string): Promise<void> {
  void readAhead(classesRead);
  void readAhead(examsRead);
  void readAhead(tasksRead(classId, date));
  // Waited for, unlike the three reads above, because the permission is taken from its cached
  // answer. Without that answer the roll is not read ahead.
  const space = spaceRead(classId);
  await readAhead(space);
  if (mayViewRoll(queryClient.getQueryData(space.queryKey))) await readAhead(rollRead(classId, date));
}

export type AttendanceState =
  { kind: 'counted'; counts: AttendanceCounts } | { kind: 'loading' | 'forbidden' | 'failed' | 'no-class' };

/** What the dashboard knows of the selected class on one day. Each part is read and fails on its own. */
export function useClassDay(date: string) {
  const { initialClasses } = useSession();
  const selectedId = useSelectedClassId();
  const classes = useQuery(classesRead);
  // Those that came with the sign-in stand in until the list has been read.
  const listed = classes.isPending ? initialClasses : classes.data;
  // A selected id that is not in the list falls back to the first class, so the id used below may
  // differ from `selectedId`.
  const selectedClass = listed?.find(({ id }) => id === selectedId) ?? listed?.[0];
  const classId = selectedClass?.id ?? '';

  const hasClass = classId !== '';
  const space = useQuery({ ...spaceRead(classId), enabled: hasClass });
  const mayView = mayViewRoll(space.data);
  const roll = useQuery({ ...rollRead(classId, date), enabled: hasClass && mayView === true });
  const tasks = useQuery({ ...tasksRead(classId, date), enabled: hasClass });
  const exams = useQuery(examsRead);

  function attendance(): AttendanceState {
    if (!hasClass) return { kind: 'no-class' };
    // Stands before the check for data, so that a 403 on a later read hides counts which were read
    // earlier.
    if (mayView === false || hasStatus(roll.error, 403)) return { kind: 'forbidden' };
    // Stands before the check for errors: when a refresh fails in another way, the counts already
    // read stay on show.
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
    // Keys match by their beginning: this reaches classes and exams, while `reloadClass` reaches
    // space, roll and tasks of the current class.
    reload: () => void queries.refetchQueries({ queryKey: base }),
    reloadClass: () => void queries.refetchQueries({ queryKey: ofClass(classId) }),
  };
}

export type ClassDay = ReturnType<typeof useClassDay>;
