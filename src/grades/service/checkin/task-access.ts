import { and, eq, sql } from 'drizzle-orm';
import { listClasses } from '#roster/service/classes.ts';
import type { Db } from '#service/database/db.ts';
import { fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { type ClassRole, isHeldBy, isTaught, reachOf } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import type { CheckinClass, TaskAccess } from '../../contract/checkin.ts';
import { checkinGrants, checkinTasks, type TaskRow } from './tables.ts';

const holds = (action: 'TASKS_MANAGE' | 'TASKS_DELEGATE', roles: ClassRole[]) =>
  roles.some((role) => isHeldBy(action, role));

/** Who leads a class, or manages it for a department, manages its tasks; its other teachers need a grant. */
export const accessAs = (roles: ClassRole[], granted: TaskAccess | null): TaskAccess =>
  holds('TASKS_MANAGE', roles) ? 'MANAGE' : (granted ?? 'NONE');

/** Whoever leads a class may also grant others access to its tasks. */
type Need = 'READ' | 'MANAGE' | 'DELEGATE';

interface HeldAccess {
  access: TaskAccess;
  roles: ClassRole[];
}

const REFUSALS: Record<Need, string> = {
  READ: '当前账号无权查看该班级的任务',
  MANAGE: '当前账号无权管理该班级的任务',
  DELEGATE: '只有班主任或学校管理员可以分配任务权限',
};

/**
 * What the user may do with the tasks of the classes that they reach, or of the one asked for. A grant counts only while
 * they teach there: who has left may still look at the class for its grade.
 */
async function accessByClass(db: Db, ctx: AccountContext, classId?: string): Promise<Map<string, HeldAccess>> {
  const rows = await db
    .select({
      classId: classAccess.classId,
      roles: sql<ClassRole[]>`array_agg(${classAccess.role})`,
      granted: sql<TaskAccess | null>`case when bool_or(${isTaught}) then ${checkinGrants.access} end`,
    })
    .from(classAccess)
    .leftJoin(
      checkinGrants,
      and(eq(checkinGrants.classId, classAccess.classId), eq(checkinGrants.userId, classAccess.userId)),
    )
    .where(and(reachOf(ctx), classId ? eq(classAccess.classId, classId) : undefined))
    .groupBy(classAccess.classId, checkinGrants.access);
  return new Map(rows.map(({ classId: id, roles, granted }) => [id, { roles, access: accessAs(roles, granted) }]));
}

export async function mayReadTasks(db: Db, ctx: AccountContext, classId: string): Promise<boolean> {
  const held = (await accessByClass(db, ctx, classId)).get(classId);
  return held !== undefined && held.access !== 'NONE';
}

export async function demandTasks(db: Db, ctx: AccountContext, need: Need, classId: string) {
  const { access = 'NONE', roles = [] } = (await accessByClass(db, ctx, classId)).get(classId) ?? {};
  const isHeld = need === 'DELEGATE' ? holds('TASKS_DELEGATE', roles) : access === 'MANAGE' || access === need;
  if (!isHeld) fail(403, 'CHECKIN_FORBIDDEN', REFUSALS[need]);
}

/** A task that the user may see or manage. Whoever changes it, or something that hangs on its state, holds its row. */
export async function openTask(
  db: Db,
  ctx: AccountContext,
  need: 'READ' | 'MANAGE',
  taskId: string,
  lock?: 'share' | 'update',
): Promise<TaskRow> {
  const found = db.select().from(checkinTasks).where(eq(checkinTasks.id, taskId));
  const [task] = await (lock ? found.for(lock) : found);
  if (!task) return notFound('任务');
  await demandTasks(db, ctx, need, task.classId);
  return task;
}

const ROLE_NAMES: Record<ClassRole, string> = {
  HOMEROOM: 'OWNER',
  ORG_ADMIN: 'ADMIN',
  SUBJECT: 'SUBJECT_TEACHER',
  ASSISTANT: 'ASSISTANT',
  UNIT_MANAGE: 'DEPARTMENT_ADMIN',
  UNIT_READ: 'DEPARTMENT_VIEWER',
};

/** What a teacher is called in a class, by the most trusted of their roles. */
export const roleName = (roles: ClassRole[]) =>
  Object.entries(ROLE_NAMES).find(([role]) => roles.includes(role as ClassRole))?.[1] ?? '';

/** The classes and clubs whose tasks the user may see, in the order of the class picker. */
export async function listTaskClasses(db: Db, ctx: AccountContext): Promise<CheckinClass[]> {
  const held = await accessByClass(db, ctx);
  return (await listClasses(db, ctx)).flatMap(({ id, name, type }) => {
    const { access = 'NONE', roles = [] } = held.get(id) ?? {};
    if (access === 'NONE') return [];
    return [{ id, name, role: roleName(roles), groupType: type, access, canDelegate: holds('TASKS_DELEGATE', roles) }];
  });
}
