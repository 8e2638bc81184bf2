/*
 * Lists, creates and renames classes, holds one while students enter it, and tells a page what its
 * user may do there. Creating looks for a class of the same name and year first, under a lock that
 * lasts until the transaction ends; renaming carries the new name on to the chart and the roster.
 * Both that lock and the one on a class row protect nothing unless the caller runs them in the
 * same transaction as the writes that follow. Rights are consulted here only for the list and the
 * class context; the functions that write make no such check themselves.
 */
import { and, count, eq, sql } from 'drizzle-orm';
import { renameChart } from '#class_org/service/cadre/cadre-chart.ts';
import { renameDutyRoster } from '#class_org/service/duty/rosters.ts';
import { compareNames } from '#core/name-order.ts';
import { openAcademicYear } from '#core/service/catalogue.ts';
import { readPreference } from '#core/service/preferences.ts';
import { accounts, gradeLevels, users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, NO_RIGHT } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { allowedActions, reachedClasses } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { teachingPreferences } from '#shell/preferences/model/teaching-preferences.ts';
import { CLASS_ACTIONS, CLASS_CONTEXT_VERSION, type ClassSpaceContext } from '../contract/class-context.ts';
import type { ClassPatch, NewClass, RenamedClass } from '../contract.ts';
import { CLASS_ROLE_NAMES } from '../model/class-role-names.ts';
import { gradeName } from '../model/grade-name.ts';
import { classes, classMemberships, classStaff } from './tables.ts';

/**
 * Sorts classes without a grade behind the others, as long as no grade's sequence reaches this
 * number.
 */
const WITHOUT_GRADE = 99;

/**
 * The classes that the user reaches, in the form that the class picker reads: first the one that she has chosen as her
 * usual one, then her own, by grade, clubs last.
 */
export async function listClasses(db: Db, ctx: AccountContext) {
  // Joined below, it both limits the list to these classes and brings the roles that the user
  // holds in each.
  const reached = reachedClasses(db, ctx);
  // Counted in a subquery for each class, since joining the memberships would repeat the class
  // once per student. Wrapped in raw sql the count loses its conversion, hence `mapWith`.
  const members = (status: 'ACTIVE' | 'ARCHIVED') =>
    sql<number>`(${db
      .select({ count: count() })
      .from(classMemberships)
      .where(and(eq(classMemberships.classId, classes.id), eq(classMemberships.status, status)))})`.mapWith(Number);
  const rows = await db
    .select({
      id: classes.id,
      account_id: classes.accountId,
      code: classes.code,
      name: classes.name,
      status: classes.status,
      type: classes.type,
      version: classes.version,
      student_count: members('ACTIVE'),
      archived_student_count: members('ARCHIVED'),
      grade: gradeLevels.sequence,
      roles: reached.roles,
    })
    .from(classes)
    .innerJoin(reached, eq(reached.classId, classes.id))
    .leftJoin(gradeLevels, eq(gradeLevels.id, classes.gradeLevelId))
    .where(eq(classes.status, 'ACTIVE'));
  // A stored value that doesn't fit the schema counts as no choice: `usualId` is then undefined,
  // no class matches it, and the order begins with the next criterion.
  const chosen = teachingPreferences.safeParse(await readPreference(db, ctx, 'personal.teachingPreferences'));
  const usualId = chosen.data?.defaultClassId;

  // Each comparison decides only where those before it give 0. CLASS precedes CLUB by the
  // alphabet, and the id settles equal names, so the order stays the same from one call to the
  // next. Of several roles, the one shown is the first in the order of `CLASS_ROLE_NAMES`.
  return rows
    .sort(
      (a, b) =>
        Number(b.id === usualId) - Number(a.id === usualId) ||
        a.type.localeCompare(b.type) ||
        Number(b.roles.includes('HOMEROOM')) - Number(a.roles.includes('HOMEROOM')) ||
        (a.grade ?? WITHOUT_GRADE) - (b.grade ?? WITHOUT_GRADE) ||
        compareNames(a.name, b.name) ||
        a.id.localeCompare(b.id),
    )
    .map(({ roles, grade: _, ...row }) => ({
      ...row,
      assigned_role:
        Object.entries(CLASS_ROLE_NAMES).find(([role]) => roles.some((held) => held === role))?.[1] ?? null,
    }));
}

/** The user becomes the homeroom teacher of the new class. */
export async function createClass(
  db: Db,
  { accountId, userId }: { accountId: string; userId: number },
  { name, code, groupType }: NewClass,
) {
  // 2026-初二3班 gives 2026. A code without four such digits and a hyphen at its head gives no year,
  // and the class is stored without one.
  const enrollmentYear = /^20\d\d(?=-)/.exec(code)?.[0];
  const academicYearId = enrollmentYear ? await openAcademicYear(db, accountId, Number(enrollmentYear)) : null;
  // Clubs may share a name. For classes this must precede the insert, as it also takes the lock
  // that keeps a second request waiting.
  if (groupType === 'CLASS') {
    const own = await findTwin(db, { accountId, userId }, name, academicYearId);
    if (own) return own;
  }
  const id = await insertRow(db, classes, {
    accountId,
    type: groupType,
    name,
    code,
    academicYearId,
    gradeLevelId: await gradeOf(db, accountId, name),
  });
  // `findTwin` recognises the maker by this OWNER row; without it a repeated press would not find
  // its own class.
  await db.insert(classStaff).values({ classId: id, userId, role: 'OWNER', duty: 'HOMEROOM' });
  return { id };
}

/** So long ago a class was made by the same press, whose answer was lost. */
const A_MOMENT_MS = 10 * 60_000;

/** A school has each class once. Who asks again for the one that she has just made gets it. */
async function findTwin(
  db: Db,
  { accountId, userId }: { accountId: string; userId: number },
  name: string,
  academicYearId: string | null,
) {
  // Two presses at once would both find nothing and both insert. The second waits here until the
  // first has committed, and then sees its class. Accounts whose hashes happen to agree merely
  // wait for each other.
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`new classes ${accountId}`}))`);
  // Left joins keep a class that has no active owner. `is not distinct from` lets two classes
  // without a year count as the same, which `=` would not.
  const twins = await db
    .select({
      id: classes.id,
      createdAt: classes.createdAt,
      kind: accounts.kind,
      leaderId: users.id,
      leader: users.displayName,
    })
    .from(classes)
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .leftJoin(
      classStaff,
      and(eq(classStaff.classId, classes.id), eq(classStaff.role, 'OWNER'), eq(classStaff.status, 'ACTIVE')),
    )
    .leftJoin(users, eq(users.id, classStaff.userId))
    .where(
      and(
        eq(classes.accountId, accountId),
        eq(classes.name, name),
        sql`${classes.academicYearId} is not distinct from ${academicYearId}`,
        eq(classes.type, 'CLASS'),
        eq(classes.status, 'ACTIVE'),
      ),
    );
  const own = twins.find(({ leaderId }) => leaderId === userId);
  // After nine minutes she gets the class she made; from ten on, a school answers with the
  // conflict below.
  if (own && Date.now() - own.createdAt.getTime() < A_MOMENT_MS) return { id: own.id };
  const [twin] = twins;
  // Covers two cases: there is no twin, or the account is a teacher's own, where names may repeat.
  // All twins are in one account, so the first tells its kind.
  if (twin?.kind !== 'ORGANIZATION') return null;
  if (own) return conflict(`学校已有“${name}”，由你负责`);
  const [leader, whom] = twin.leader ? [`负责人是${twin.leader}`, '负责人或学校管理员'] : ['暂无负责人', '学校管理员'];
  return conflict(`学校已有“${name}”，${leader}。需要加入请联系${whom}`);
}

/** Until the transaction ends, the class that students enter is not recycled. */
export async function holdClass(db: Db, classId: string) {
  // A shared lock lets several enrolments go on together, while recycling has to wait and then
  // counts the new students. If recycling came first, this waits for it, finds the class no longer
  // active and ends in the conflict.
  const [target] = await db
    .select({ type: classes.type })
    .from(classes)
    .where(and(eq(classes.id, classId), eq(classes.status, 'ACTIVE')))
    .for('share');
  return target ?? conflict('目标班级已归档或删除，请重新选择');
}

/**
 * Null means either that the name tells no grade or that the account has no level of that name.
 */
async function gradeOf(db: Db, accountId: string, className: string) {
  const grade = gradeName(className);
  if (!grade) return null;
  const [level] = await db
    .select({ id: gradeLevels.id })
    .from(gradeLevels)
    .where(and(eq(gradeLevels.accountId, accountId), eq(gradeLevels.name, grade)));
  return level?.id ?? null;
}

/**
 * A name without a known grade gives undefined, which the update leaves out, so the class keeps
 * the grade it had.
 */
export async function renameClass(
  db: Db,
  ctx: AccountContext,
  classId: string,
  { name, expectedVersion }: ClassPatch,
): Promise<RenamedClass> {
  // 初一3班 becomes 初二3班 when the year is over.
  const gradeLevelId = (await gradeOf(db, ctx.account.id, name)) ?? undefined;
  // Read before the update, which overwrites the name that the headings are compared with.
  const [before] = await db.select({ name: classes.name }).from(classes).where(eq(classes.id, classId));
  const { code, version } = await updateVersioned(db, classes, classId, expectedVersion, { name, gradeLevelId });
  await renameWhatBears(db, ctx, classId, before?.name ?? name, name);
  await audit(db, ctx, { action: 'CLASS_RENAMED', target: classId, details: { name } });
  return { id: classId, name, code, version };
}

/** The officers' chart and the duty roster are headed by the class, until she calls them otherwise. */
async function renameWhatBears(db: Db, ctx: AccountContext, classId: string, former: string, name: string) {
  // 初二3 has become 初二3班, as she calls the roster already.
  const bearsName = (text: string) => name.startsWith(former) && text.startsWith(name);
  // From 初二3班 to 初三3班, the roster 初二3班卫生值日表 loses its first four characters and becomes 初三3班卫生值日表.
  // From 初二3 to 初二3班 it stays, or 班 would be doubled. A heading that doesn't begin with the former
  // name is returned unchanged.
  const rename = (text: string) =>
    text.startsWith(former) && !bearsName(text) ? name + text.slice(former.length) : text;
  await renameChart(db, ctx, classId, rename);
  await renameDutyRoster(db, ctx, classId, rename);
}

/** What the user may do in a class; pages enable their controls by it. */
export async function classContext(db: Db, ctx: AccountContext, classId: string): Promise<ClassSpaceContext> {
  const allowed = await allowedActions(db, ctx, classId);
  const { kind, id, displayName, timeZone } = ctx.account;
  const [space] = await db
    .select({ id: classes.id, type: classes.type, name: classes.name, status: classes.status })
    .from(classes)
    .where(eq(classes.id, classId));
  // A class that doesn't exist and one that she may not view get the same answer, so the refusal
  // doesn't tell which it was.
  if (!space || !allowed.includes('SPACE_VIEW')) return fail(...NO_RIGHT);
  return {
    contractVersion: CLASS_CONTEXT_VERSION,
    workspace: { kind, id, name: displayName, timeZone },
    space: {
      ...space,
      owner: { kind, id },
      supportedCapabilities: ['MEMBERS', 'ATTENDANCE'],
      authorization: {
        spaceId: classId,
        allowedActions: CLASS_ACTIONS.filter((action) => allowed.includes(action)),
        policyVersion: 'class-space-v1',
      },
    },
  };
}
