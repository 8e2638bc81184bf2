import { and, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { demandForStudent } from '#roster/service/student-rights.ts';
import { students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';

const id = z.uuid();

/** Any student of the account whom the user sees in one of her classes, held until the transaction ends. */
export async function holdSeenStudent(
  db: Db,
  ctx: AccountContext,
  { accountId, studentId }: { accountId: string; studentId: string },
) {
  // In a school it is typed, and many try the student's number first.
  if (!id.safeParse(studentId).success)
    fail(400, 'INVALID_INPUT', '这里要填学生 UUID，不是学号：打开学生档案，复制网址中 roster/ 后面的一段');
  await demandForStudent(db, { ...ctx }, 'MEMBER_VIEW', studentId);
  const [student] = await db
    .select({ status: students.status })
    .from(students)
    .where(and(eq(students.id, studentId), eq(students.accountId, accountId)))
    .for('share');
  if (!student || student.status === 'ARCHIVED') conflict('这名学生不在当前账号中，或已归档');
}
