import { isDemoData } from '#core/guest/guest-preview.ts';
import { isAbortError, KelvoApiError } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { getStudentProfileSummary } from '#roster/client/private-profile.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { readStudent } from '#roster/client/students.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { useClasses } from '#roster/parts/use-page-class.ts';
import { DEFAULT_TERM, getStudentProfile360 } from '../../client/student-profile.ts';
import type { ProfileLoadState } from '../../model/profile-cards.ts';
import type { StudentPage, StudentSecrets } from './student-page.ts';

/** As the roster of the class shows them; none when they can't be read. */
async function readAttendanceDays({ id, studentNo, fullName }: StudentRecord, classId: string, signal: AbortSignal) {
  const query = { ...DEFAULT_COCKPIT_QUERY, q: studentNo || fullName };
  try {
    const { students } = await getRosterOverview(classId, query, signal);
    return students.find(({ studentId }) => studentId === id)?.attendanceDays ?? [];
  } catch (error) {
    if (isAbortError(error)) throw error;
    return [];
  }
}

/** All that the page reads of one student. The reads start at once, side by side. */
export function useStudentReads(studentId: string) {
  const record = useLoad(['student-detail', 'record', studentId], (signal) => readStudent(studentId, signal));
  const panorama = useLoad(['student-detail', 'profile', studentId], (signal) =>
    getStudentProfile360(studentId, DEFAULT_TERM, signal),
  );
  const summary = useLoad(['student-detail', 'summary', studentId], (signal) =>
    getStudentProfileSummary(studentId, signal),
  );
  const classes = useClasses();
  const classId = record.data?.class?.id;
  const context = useLoad(
    ['class-space-context', classId],
    (signal) => getClassSpaceContext(classId as string, signal, () => {}),
    classId !== undefined && !isDemoData(),
  );
  const attendance = useLoad(
    ['student-detail', 'attendance', studentId, classId, record.data?.studentNo, record.data?.fullName],
    (signal) => readAttendanceDays(record.data as StudentRecord, classId as string, signal),
    classId !== undefined,
  );
  const isRefused = context.data?.space.authorization.allowedActions.includes('MEMBER_MANAGE') === false;

  const page: Omit<StudentPage, keyof StudentSecrets | 'student' | 'isCurrent' | 'rosterPath' | 'show'> = {
    classes: classes.data ?? [],
    profile: panorama.isFetching
      ? { kind: 'loading' }
      : panorama.isError
        ? describeProfileLoadFailure(panorama.error)
        : panorama.data
          ? { kind: 'ready', profile: panorama.data }
          : { kind: 'loading' },
    attendanceDays: attendance.data,
    summary: summary.data,
    mayManage: !isRefused,
    rereadStudent: record.refetch,
    rereadProfile: panorama.refetch,
    rereadSummary: summary.refetch,
  };
  return { record, page };
}

const FAILURES = {
  permission: '当前没有查看学生全景档案的权限。',
  conflict: '学生档案正在更新，请重新读取。',
  error: '学生全景档案暂时不可用。',
};

function describeProfileLoadFailure(error: unknown): ProfileLoadState {
  const status = error instanceof KelvoApiError ? error.status : 0;
  const tone = status === 401 || status === 403 ? 'permission' : status === 409 ? 'conflict' : 'error';
  const message = (error instanceof Error && error.message) || FAILURES[tone];
  return { kind: 'failed', tone, message };
}
