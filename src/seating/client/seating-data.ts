/*
 * Gathers what a seating plan starts from: the classes, the selected one, its context and its
 * students. The calls run one after another, because each step decides whether the next is made:
 * without a class the load ends early, and the context has to match and permit reading before the
 * roster is asked for. Having no class or no students is a normal result of kind 'empty', while
 * missing rights and failed calls reject.
 */
import { readClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { listClassStudents } from '#roster/client/students.ts';
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import type { RosterStudent } from '#roster/contract.ts';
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
  | { kind: 'empty'; reason: 'no-classes' | 'no-students'; message: string; classes: ClassRecord[] };

export interface SeatingDataLoaders {
  loadClasses(signal?: AbortSignal): Promise<ClassRecord[]>;
  loadClassContext(classId: string, signal?: AbortSignal): Promise<ClassSpaceContext>;
  loadStudents(classId: string, signal?: AbortSignal): Promise<RosterStudent[]>;
}

const service: SeatingDataLoaders = {
  loadClasses: readClasses,
  // The page itself shows what went wrong.
  loadClassContext: (classId, signal) => getClassSpaceContext(classId, signal, () => {}),
  loadStudents: listClassStudents,
};

/** Everything that a plan needs. Fails for a child that can't be seated, too: nobody is left out unsaid. */
export async function loadSeatingClassData(
  requestedClassId: string,
  signal?: AbortSignal,
  { loadClasses, loadClassContext, loadStudents } = service,
): Promise<SeatingLoadResult> {
  const classes = await loadClasses(signal);
  // An unknown id falls back to the first class without an error, so everything below uses
  // selectedClass.id and not the requested one.
  const selectedClass = classes.find(({ id }) => id === requestedClassId) ?? classes[0];
  if (!selectedClass) {
    return { kind: 'empty', reason: 'no-classes', message: '当前账号还没有可用于排座的班级。', classes };
  }

  const classContext = await loadClassContext(selectedClass.id, signal);
  const { id, authorization } = classContext.space;
  // The permission below is read from this context. If it belonged to another class, it would say
  // nothing about the roster that is loaded next.
  if (id !== selectedClass.id) throw new Error('班级空间契约与当前选择不一致。');
  if (!authorization.allowedActions.includes('MEMBER_VIEW')) {
    throw new KelvoApiError({ message: '当前工作身份没有读取这个班级名册的权限。' }, 403);
  }

  const roster = await loadStudents(selectedClass.id, signal);
  // Filtered first, because the conversion fails for a child that can't be seated, and one who
  // isn't active must not block the class.
  const students = seatingStudentsOf(roster.filter(({ status }) => status === 'ACTIVE'));
  if (students.length === 0) {
    return { kind: 'empty', reason: 'no-students', message: '这个班级目前没有在读学生。', classes };
  }
  return { kind: 'ready', classes, selectedClass, classContext, students };
}
