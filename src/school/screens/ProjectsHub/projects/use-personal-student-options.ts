import { readClasses } from '#core/classes/use-classes.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { listClassStudents } from '#roster/client/students.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { isOrdinaryClass } from '#roster/parts/use-page-class.ts';

export type StudentOption = RosterStudent & { className: string };

async function readOptions(accountId: string | null, signal: AbortSignal): Promise<StudentOption[]> {
  const classes = await readClasses(signal);
  const rosters = await Promise.all(
    classes
      .filter((one) => isOrdinaryClass(one) && one.accountId === accountId)
      .map(async ({ id, name: className }) => {
        const roster = await listClassStudents(id, signal).catch(() => []); // the other classes can still be chosen from
        return roster.map((student) => ({ ...student, className }));
      }),
  );
  const students = new Map<string, StudentOption>();
  for (const student of rosters.flat()) if (!students.has(student.id)) students.set(student.id, student);
  const { compare } = new Intl.Collator('zh-CN');
  const keyOf = ({ className, studentNo, fullName }: StudentOption) => className + studentNo + fullName;
  return [...students.values()].sort((a, b) => compare(keyOf(a), keyOf(b)));
}

/**
 * All students of a teacher's own classes, and of no class that she was invited to: her projects lie in her account.
 * Undefined while they are read, and in a school.
 */
export function usePersonalStudentOptions(isPersonal: boolean): StudentOption[] | undefined {
  const accountId = useSelectedAccountId();
  const key = ['personal-student-options', accountId];
  const load = useLoad(key, (signal) => readOptions(accountId, signal), isPersonal);
  return load.isError ? [] : load.data;
}
