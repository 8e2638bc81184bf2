import { type ClassListResult, type ClassRecord, listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { isAbortError, KelvoApiError, messageOf } from '#core/request/errors.ts';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { type ClassStudentsResult, listClassStudents } from '#roster/client/students.ts';
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import { seatingStudentsOf } from '../model/seating-student.ts';
import type { SeatingStudent } from '../model/solver-records.ts';

export type SeatingLoadResult =
  | {
      kind: 'ready';
      classes: ClassRecord[];
      selectedClass: ClassRecord;
      classContext: ClassSpaceContext;
      students: SeatingStudent[];
    }
  | { kind: 'empty'; reason: 'no-classes' | 'no-students'; message: string; classes: ClassRecord[] }
  | { kind: 'forbidden' | 'error'; message: string; classes: ClassRecord[] };

export interface SeatingDataLoaders {
  loadClasses(signal?: AbortSignal): Promise<ClassListResult>;
  loadClassContext(classId: string, signal?: AbortSignal): Promise<ClassSpaceContext>;
  loadStudents(classId: string, signal?: AbortSignal): Promise<ClassStudentsResult>;
}

const service: SeatingDataLoaders = {
  loadClasses: listWorkspaceClasses,
  // The page itself shows what went wrong.
  loadClassContext: (classId, signal) => getClassSpaceContext(classId, signal, () => {}),
  loadStudents: listClassStudents,
};

/** Everything that a plan needs. Rejects for aborts, and for a child that can't be seated. */
export async function loadSeatingClassData(
  requestedClassId: string,
  signal?: AbortSignal,
  { loadClasses, loadClassContext, loadStudents } = service,
): Promise<SeatingLoadResult> {
  const list = await loadClasses(signal);
  if (list.kind !== 'ready') return failure(list, []);
  const { classes } = list;
  const selectedClass = classes.find(({ id }) => id === requestedClassId) ?? classes[0];
  if (!selectedClass) {
    return { kind: 'empty', reason: 'no-classes', message: '当前账号还没有可用于排座的班级。', classes };
  }

  let classContext: ClassSpaceContext;
  try {
    classContext = await loadClassContext(selectedClass.id, signal);
  } catch (error) {
    if (isAbortError(error)) throw error;
    const httpStatus = error instanceof KelvoApiError ? (error.status ?? undefined) : undefined;
    return failure({ message: messageOf(error, '暂时无法读取班级空间。'), httpStatus }, classes);
  }
  const { id, authorization } = classContext.space;
  if (id !== selectedClass.id) return failure({ message: '班级空间契约与当前选择不一致。' }, classes);
  if (!authorization.allowedActions.includes('MEMBER_VIEW')) {
    return failure({ message: '当前工作身份没有读取这个班级名册的权限。', httpStatus: 403 }, classes);
  }

  const roster = await loadStudents(selectedClass.id, signal);
  if (roster.kind !== 'ready') return failure(roster, classes);
  const students = seatingStudentsOf(roster.students.filter(({ status }) => status === 'ACTIVE'));
  if (students.length === 0) {
    return { kind: 'empty', reason: 'no-students', message: '这个班级目前没有在读学生。', classes };
  }
  return { kind: 'ready', classes, selectedClass, classContext, students };
}

const failure = (
  { message, httpStatus }: { message: string; httpStatus?: number },
  classes: ClassRecord[],
): SeatingLoadResult => ({ kind: httpStatus === 403 ? 'forbidden' : 'error', message, classes });
