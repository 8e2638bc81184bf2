/*
 * Looks up who teaches the task's class, leaves out the user who ended the task, and sends the
 * rest one notice that carries the task and class ids.
 */
import { and, eq, ne } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isTaught } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import { notify } from '#shell/service/notifications.ts';
import type { TaskRow } from './tables.ts';

/** Tells the class's other teachers that an ordinary task has ended. */
export async function tellTeachers(db: Db, ctx: AccountContext, task: TaskRow) {
  // Access is kept by role, so a teacher with two roles in the class would be listed twice without
  // the distinct.
  const teachers = await db
    .selectDistinct({ userId: classAccess.userId, className: classAccess.className })
    .from(classAccess)
    .where(and(eq(classAccess.classId, task.classId), isTaught, ne(classAccess.userId, ctx.user.id)));
  await notify(
    db,
    teachers.map(({ userId }) => userId),
    {
      kind: 'homework',
      type: '系统',
      title: `“${task.name}”登记已结束`,
      content: `可以查看${teachers[0]?.className ?? '班级'}的完成情况。`,
      payload: { taskId: task.id, classId: task.classId },
      of: { classId: task.classId },
    },
  );
}
