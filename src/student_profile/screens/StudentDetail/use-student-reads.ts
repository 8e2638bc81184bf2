/*
 * Gathers what the page of one student reads and shapes it into the part of StudentPage that comes
 * from the server. The record, the profile, the summary and the classes are asked for
 * independently; attendance has to wait, since it needs the class that the record names. The
 * record query is returned beside the page, so that the caller can add the student and the
 * remaining fields.
 */
import { useClasses } from '#core/classes/use-classes.ts';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { getStudentProfileSummary } from '#roster/client/private-profile.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { getStudentRecord } from '#roster/client/students.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { useClassRights } from '#roster/parts/use-class-rights.ts';
import { getStudentProfile360 } from '../../client/student-profile.ts';
import type { ProfileLoadState } from '../../model/profile-cards.ts';
import { useCommentTerm } from '../../parts/use-comment-term.ts';
import type { StudentPage, StudentSecrets } from './student-page.ts';

/** As the roster of the class shows them, which lists archived students by themselves. */
async function readAttendanceDays(student: StudentRecord, classId: string, signal: AbortSignal) {
  const { id, studentNo, fullName, status } = student;
  const view = status === 'ARCHIVED' ? ('ARCHIVED' as const) : ('ALL' as const);
  // The roster is searched by student number, or by name if there is no number, to get at this one
  // row.
  const { students } = await getRosterOverview(
    classId,
    { ...DEFAULT_COCKPIT_QUERY, view, q: studentNo || fullName },
    signal,
  );
  // The search may also hit others, such as namesakes, so the id decides.
  const row = students.find(({ studentId }) => studentId === id);
  // Throwing makes the missing row a failed read, which the page can tell from one still under
  // way.
  if (!row) throw new Error('名册中没有这名学生的考勤记录');
  return row.attendanceDays;
}

/** All that the page reads of one student. The reads start at once, side by side. */
export function useStudentReads(studentId: string) {
  const record = useLoad(['student-detail', 'record', studentId], (signal) => getStudentRecord(studentId, signal));
  const term = useCommentTerm();
  // The term is part of the key: another term is another read, not a reread of this one.
  const panorama = useLoad(['student-detail', 'profile', studentId, term], (signal) =>
    getStudentProfile360(studentId, term, signal),
  );
  const summary = useLoad(['student-detail', 'summary', studentId], (signal) =>
    getStudentProfileSummary(studentId, signal),
  );
  const classes = useClasses();
  // Undefined until the record is there, and also for a student without a class; attendance isn't
  // read then.
  const classId = record.data?.class?.id;
  // A hook can't be skipped while the class is unknown, so it is called regardless. Below, only an
  // outright false takes a right away; any other answer leaves it granted.
  const may = useClassRights(classId ?? '');
  // With the record in the key, a changed record leads to a new attendance read. The casts hold
  // because of the last argument: a known classId implies a loaded record.
  const attendance = useLoad(
    ['student-detail', 'attendance', studentId, classId, record.data],
    (signal) => readAttendanceDays(record.data as StudentRecord, classId as string, signal),
    classId !== undefined,
  );

  // isFetching is asked first, so a reread also shows as loading, even if an earlier profile or
  // error is still at hand. The last branch catches a read that neither runs nor has brought
  // anything.
  const page: Omit<StudentPage, keyof StudentSecrets | 'student' | 'isCurrent' | 'rosterPath' | 'show'> = {
    classes: classes.data ?? [],
    profile: panorama.isFetching
      ? { kind: 'loading' }
      : panorama.isError
        ? describeProfileLoadFailure(panorama.error)
        : panorama.data
          ? { kind: 'ready', profile: panorama.data }
          : { kind: 'loading' },
    attendance,
    summary,
    mayManage: may('MEMBER_MANAGE') !== false,
    mayFollowUp: may('FOLLOWUP_MANAGE') !== false,
    mayEvaluate: may('POINTS_RECORD') !== false,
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
  // Only the tone is taken from here; it picks the fallback text that messageOf is given.
  const { tone } = describeServiceError(error, '');
  return { kind: 'failed', tone, message: messageOf(error, FAILURES[tone]) };
}
