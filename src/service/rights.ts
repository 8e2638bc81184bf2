import { and, eq, inArray } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
import type { AccountContext } from './request-context.ts';
import { classAccess } from './tables.ts';

export type ClassRole = (typeof classAccess.$inferSelect)['role'];

const LEADERS: ClassRole[] = ['HOMEROOM', 'ORG_ADMIN'];
const TEACHERS: ClassRole[] = [...LEADERS, 'SUBJECT', 'ASSISTANT'];

/** Who may do what in a class. */
const IN_A_CLASS = {
  SPACE_VIEW: TEACHERS,
  SPACE_EDIT: LEADERS,
  SPACE_ARCHIVE: LEADERS,
  MEMBER_VIEW: TEACHERS,
  MEMBER_MANAGE: LEADERS,
  PRIVATE_PROFILE: LEADERS,
  GUARDIAN_MANAGE: LEADERS,
  SEATING_VIEW: TEACHERS,
  SEATING_MANAGE: LEADERS,
  ATTENDANCE_VIEW: TEACHERS,
  ATTENDANCE_MANAGE: TEACHERS,
  STUDENT_REMIND: TEACHERS,
  FOLLOWUP_MANAGE: TEACHERS,
  POINTS_RECORD: TEACHERS,
  GROWTH_MANAGE: LEADERS,
  CLASS_WORK_MANAGE: LEADERS,
  TIMETABLE_MANAGE: LEADERS,
  DISPLAY_MANAGE: LEADERS,
  GRADES_MANAGE: LEADERS,
  TASKS_MANAGE: LEADERS,
  STAFF_MANAGE: LEADERS,
  /** And the one in charge of the class. */
  CLASS_HAND_ON: ['ORG_ADMIN'],
} satisfies Record<string, ClassRole[]>;

/** Who may do what in an account. A personal account lets its owner do everything. */
const IN_AN_ACCOUNT = {
  CLASS_CREATE: ['ORG_ADMIN', 'TEACHER'],
  SCHOOL_MANAGE: ['ORG_ADMIN'],
} satisfies Record<string, string[]>;

export type ClassAction = keyof typeof IN_A_CLASS;
type AccountAction = keyof typeof IN_AN_ACCOUNT;
type Question = [action: ClassAction, target: { classId: string }] | [action: AccountAction, target?: undefined];

/** The rows of `class_access` that count now: a page that works as teacher of one class reaches that class alone. */
export function reachOf({ account, user, role }: AccountContext) {
  return and(
    eq(classAccess.accountId, account.id),
    eq(classAccess.userId, user.id),
    role?.scopeType === 'CLASS' ? eq(classAccess.sourceId, role.id) : undefined,
  );
}

const rolesInUse = ({ account, role }: AccountContext) => (role?.scopeType === 'CLASS' ? [role] : account.roles);

/** For an area that judges many classes at once. */
export const isHeldBy = (action: ClassAction, role: ClassRole) => (IN_A_CLASS[action] as ClassRole[]).includes(role);

/** Everything that the user may do in a class: nothing when it is unknown or belongs to another account. */
export async function allowedActions(db: Db, ctx: AccountContext, classId: string) {
  const rows = await db
    .select({ role: classAccess.role })
    .from(classAccess)
    .where(and(eq(classAccess.classId, classId), reachOf(ctx)));
  const held = new Set(rows.map(({ role }) => role));
  return (Object.keys(IN_A_CLASS) as ClassAction[]).filter((action) =>
    IN_A_CLASS[action].some((role) => held.has(role)),
  );
}

export async function can(db: Db, ctx: AccountContext, ...[action, target]: Question): Promise<boolean> {
  if (target) return (await allowedActions(db, ctx, target.classId)).includes(action);
  if (ctx.account.kind === 'PERSONAL') return true;
  return rolesInUse(ctx).some(({ role }) => (IN_AN_ACCOUNT[action] as string[]).includes(role));
}

/** Whether there is any class in the account where the user may do this. */
export async function canSomewhere(db: Db, ctx: AccountContext, action: ClassAction): Promise<boolean> {
  const [found] = await db
    .select({ classId: classAccess.classId })
    .from(classAccess)
    .where(and(reachOf(ctx), inArray(classAccess.role, IN_A_CLASS[action])))
    .limit(1);
  return found !== undefined;
}

/** Refuses with 403, also for a class that does not exist: the desktop program locks its offline copy on that. */
export async function demand(db: Db, ctx: AccountContext, ...question: Question) {
  if (!(await can(db, ctx, ...question))) fail(403, 'FORBIDDEN', '当前角色没有这项权限');
}
