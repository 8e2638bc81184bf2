import { and, eq, inArray, or, sql } from 'drizzle-orm';
import { accounts, organizations } from '#core/service/tables.ts';
import type { Db } from './database/db.ts';
import { fail, NO_RIGHT } from './fail.ts';
import type { AccountContext, HeldAccount, RoleContext } from './request-context.ts';
import { classAccess } from './tables.ts';

export type ClassRole = (typeof classAccess.$inferSelect)['role'];

const LEADERS: ClassRole[] = ['HOMEROOM', 'ORG_ADMIN'];
const TEACHERS: ClassRole[] = [...LEADERS, 'SUBJECT', 'ASSISTANT'];
/** With those who look after the class as part of a department, a grade or a subject. */
const VIEWERS: ClassRole[] = [...TEACHERS, 'UNIT_MANAGE', 'UNIT_READ'];

/** Who may do what in a class. */
const IN_A_CLASS = {
  SPACE_VIEW: VIEWERS,
  SPACE_EDIT: LEADERS,
  SPACE_ARCHIVE: LEADERS,
  MEMBER_VIEW: VIEWERS,
  MEMBER_MANAGE: LEADERS,
  PRIVATE_PROFILE: LEADERS,
  GUARDIAN_MANAGE: LEADERS,
  SEATING_VIEW: VIEWERS,
  SEATING_MANAGE: LEADERS,
  ATTENDANCE_VIEW: VIEWERS,
  ATTENDANCE_MANAGE: TEACHERS,
  STUDENT_REMIND: TEACHERS,
  FOLLOWUP_MANAGE: TEACHERS,
  POINTS_RECORD: TEACHERS,
  GROWTH_MANAGE: LEADERS,
  CLASS_WORK_MANAGE: LEADERS,
  TIMETABLE_MANAGE: LEADERS,
  DISPLAY_MANAGE: LEADERS,
  GRADES_MANAGE: [...LEADERS, 'UNIT_MANAGE'],
  TASKS_MANAGE: [...LEADERS, 'UNIT_MANAGE'],
  TASKS_DELEGATE: LEADERS,
  STAFF_MANAGE: LEADERS,
  /** Putting somebody else in charge of the class. Whoever is in charge of it may do that as well: see `mayHandOn`. */
  CLASS_HAND_ON: ['ORG_ADMIN'],
} satisfies Record<string, ClassRole[]>;

/** Who may do what in an account. A personal account lets its owner do everything. */
const IN_AN_ACCOUNT = {
  CLASS_CREATE: ['ORG_ADMIN', 'TEACHER'],
  SCHOOL_MANAGE: ['ORG_ADMIN'],
} satisfies Record<string, string[]>;

export type ClassAction = keyof typeof IN_A_CLASS;
export type AccountAction = keyof typeof IN_AN_ACCOUNT;
type Question = [action: ClassAction, target: { classId: string }] | [action: AccountAction, target?: undefined];

/** A page that works as teacher of one class, or for one department, reaches nothing else. */
export const isNarrow = (role: RoleContext | null): role is RoleContext =>
  role !== null && role.scopeType !== 'ORGANIZATION';

/**
 * The rows of `class_access` that count now. An invited colleague has the class in an account of her own, unless a school's
 * sign-on has let her in: that opens nothing elsewhere.
 */
export function reachOf({ account, user, role, confinedTo }: AccountContext) {
  return and(
    or(eq(classAccess.accountId, account.id), confinedTo ? undefined : eq(classAccess.joinedAccountId, account.id)),
    eq(classAccess.userId, user.id),
    isNarrow(role) ? eq(classAccess.sourceId, role.id) : undefined,
  );
}

/** For a join: the classes that the user reaches, each with what she is there. */
export const reachedClasses = (db: Db, ctx: AccountContext) =>
  db
    .select({ classId: classAccess.classId, roles: sql<ClassRole[]>`array_agg(${classAccess.role})`.as('roles') })
    .from(classAccess)
    .where(reachOf(ctx))
    .groupBy(classAccess.classId)
    .as('reached');

/** The rows of `class_access` that come of teaching a class, and not of administering it or a unit. */
export const isTaught = inArray(classAccess.source, ['CLASS_STAFF', 'TEACHING_ASSIGNMENT']);

const rolesInUse = ({ account, role }: AccountContext) => (isNarrow(role) ? [role] : account.roles);

/**
 * Whether the user administers the school in whose account the page works. Every role that she holds counts, also while
 * the page works in another: its console shows by all of them what can be done.
 */
export const administersSchool = ({ account }: Pick<AccountContext, 'account'>) =>
  account.organization !== null && account.roles.some(({ role }) => role === 'ORG_ADMIN');

/** The school, for its administrators alone. */
export function demandSchool(ctx: Pick<AccountContext, 'account'>) {
  const { organization } = ctx.account;
  if (!organization) return fail(403, 'FORBIDDEN', '当前是个人账号，请切换到学校账号后再操作');
  return administersSchool(ctx) ? organization : fail(403, 'FORBIDDEN', '只有学校管理员可以执行此操作');
}

/** The rows of `class_access` that give a right. */
export const gives = (action: ClassAction) => inArray(classAccess.role, IN_A_CLASS[action]);

/** For an area that judges many classes at once. */
export const isHeldBy = (action: ClassAction, role: ClassRole) => (IN_A_CLASS[action] as ClassRole[]).includes(role);

/**
 * Everything that the user may do in a class: nothing when it is unknown or belongs to another account. For an invited
 * colleague the request goes on in the account of the class, where all that concerns it lies.
 */
export async function allowedActions(db: Db, ctx: AccountContext, classId: string) {
  const rows = await db
    .select({ role: classAccess.role, accountId: classAccess.accountId })
    .from(classAccess)
    .where(and(eq(classAccess.classId, classId), reachOf(ctx)));
  const home = rows[0]?.accountId;
  if (home) ctx.home ??= home;
  if (home !== ctx.home) return []; // no request joins what lies in two accounts
  if (home && home !== ctx.account.id) ctx.account = await visitedAccount(db, ctx.account, home);
  const held = new Set(rows.map(({ role }) => role));
  return (Object.keys(IN_A_CLASS) as ClassAction[]).filter((action) =>
    IN_A_CLASS[action].some((role) => held.has(role)),
  );
}

/** The contexts in which the user works from the selected account: that, and those of classes that she was invited to. */
export async function withVisits(db: Db, ctx: AccountContext): Promise<AccountContext[]> {
  const visits = await db
    .selectDistinct({ accountId: classAccess.accountId })
    .from(classAccess)
    .where(and(eq(classAccess.joinedAccountId, ctx.account.id), reachOf(ctx)));
  const visited = await Promise.all(visits.map(({ accountId }) => visitedAccount(db, ctx.account, accountId)));
  return [ctx, ...visited.map((account) => ({ ...ctx, account }))];
}

/** For what a school has for all its classes, as its lesson times: lets a read that names a class go on in its account. */
export async function goIntoClass(db: Db, ctx: AccountContext, { classId }: { classId?: string | undefined }) {
  if (classId) await demand(db, ctx, 'SPACE_VIEW', { classId });
}

/** For what belongs to no single class, as an exam: lets the request go on in its account if the user works there. */
export async function goInto(db: Db, ctx: AccountContext, accountId: string) {
  if (accountId === ctx.account.id) return;
  const found = (await withVisits(db, ctx)).find(({ account }) => account.id === accountId);
  if (found) ctx.account = found.account;
}

/** An invited colleague has nothing but her role in the class there. */
async function visitedAccount(
  db: Db,
  { displayName, avatarUrl }: HeldAccount,
  accountId: string,
): Promise<HeldAccount> {
  const [visited] = await db
    .select({
      id: accounts.id,
      kind: accounts.kind,
      timeZone: accounts.timeZone,
      organization: { id: organizations.id, name: organizations.name, slug: organizations.slug },
    })
    .from(accounts)
    .leftJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(eq(accounts.id, accountId));
  if (!visited) return fail(...NO_RIGHT);
  const name = visited.organization?.name ?? displayName;
  return { ...visited, name, displayName, avatarUrl, roles: [], isVisited: true };
}

/** Asking about a class moves the request, as `allowedActions` says: `ctx.account` may be another one afterwards. */
export async function can(db: Db, ctx: AccountContext, ...[action, target]: Question): Promise<boolean> {
  if (target) return (await allowedActions(db, ctx, target.classId)).includes(action);
  if (ctx.account.isVisited) return false;
  if (ctx.account.kind === 'PERSONAL') return true;
  return rolesInUse(ctx).some(({ role }) => (IN_AN_ACCOUNT[action] as string[]).includes(role));
}

/** Whether there is any class in the account where the user may do this. */
export async function canSomewhere(db: Db, ctx: AccountContext, action: ClassAction): Promise<boolean> {
  const [found] = await db
    .select({ classId: classAccess.classId })
    .from(classAccess)
    .where(and(reachOf(ctx), gives(action)))
    .limit(1);
  return found !== undefined;
}

/**
 * Refuses with 403, also for a class that does not exist: the desktop program locks its offline copy on that. Asking
 * about a class moves the request, as `allowedActions` says.
 */
export async function demand(db: Db, ctx: AccountContext, ...question: Question) {
  if (await can(db, ctx, ...question)) return;
  if (question[1]) fail(...NO_RIGHT);
  fail(403, 'FORBIDDEN', '这项操作需要学校管理员授权');
}
