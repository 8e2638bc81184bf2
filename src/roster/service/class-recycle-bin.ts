import { and, count, desc, eq, gt, lte, sql } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { conflict, fail } from '#service/fail.ts';
import { forEachAlone } from '#service/jobs.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isNarrow } from '#service/rights.ts';
import { documents } from '#service/tables.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { ClassRecycleBinItem, RecycledClass } from '../contract.ts';
import { isInClass } from './in-class.ts';
import { type Forgetting, removeStudents } from './remove-students.ts';
import { classes, classMemberships, classRoles } from './tables.ts';

const DAY_MS = 86_400_000;

/** A teacher's own class stays a week, a school's three months. */
function purgeDate(kind: AccountContext['account']['kind'], now: Date): Date {
  if (kind === 'PERSONAL') return new Date(now.getTime() + 7 * DAY_MS);
  const date = new Date(now);
  date.setMonth(date.getMonth() + 3);
  return date;
}

export async function recycleClass(
  db: Db,
  ctx: AccountContext,
  classId: string,
  { expectedVersion, reason }: { expectedVersion: number; reason?: string },
): Promise<RecycledClass> {
  const now = new Date();
  const purgeAfter = purgeDate(ctx.account.kind, now);
  const { type, version } = await updateVersioned(db, classes, classId, expectedVersion, {
    status: 'RECYCLED',
    deletedAt: now,
    purgeAfter,
    deleteReason: reason,
  });
  if (ctx.account.kind === 'ORGANIZATION') await refuseWithStudents(db, classId, type);
  await audit(db, ctx, { action: 'CLASS_RECYCLED', target: classId, reason });
  return { id: classId, status: 'RECYCLED', version, purgeAfter: purgeAfter.toISOString() };
}

async function refuseWithStudents(db: Db, classId: string, type: 'CLASS' | 'CLUB') {
  const [present] = await db.select({ students: count() }).from(classMemberships).where(isInClass(classId));
  if (present?.students) {
    conflict(
      type === 'CLUB'
        ? '社团仍有成员。不再使用时，请到“项目与社团”中归档这个社团；学生仍在原班。'
        : '班级仍有在班学生。请先完成转班或归档学生，再删除班级。',
    );
  }
}

/** The recycled classes that the user may restore or purge. */
const within = (ctx: AccountContext) =>
  and(
    eq(classes.accountId, ctx.account.id),
    eq(classes.status, 'RECYCLED'),
    gt(classes.purgeAfter, new Date()),
    sql`exists (select from ${classRoles} where ${classRoles.classId} = ${classes.id}
      and ${classRoles.userId} = ${ctx.user.id} and ${classRoles.role} in ('HOMEROOM', 'ORG_ADMIN'))`,
    // Who works as teacher of one class reaches no other, and their own is not in the bin.
    isNarrow(ctx.role) ? sql`false` : undefined,
  );

export async function listRecycledClasses(db: Db, ctx: AccountContext): Promise<{ items: ClassRecycleBinItem[] }> {
  const rows = await db.select().from(classes).where(within(ctx)).orderBy(desc(classes.deletedAt), classes.id);
  return {
    items: rows.map((row) => ({
      id: row.id,
      classId: row.id,
      name: row.name,
      code: row.code,
      workspaceKind: ctx.account.kind,
      reason: row.deleteReason,
      deletedAt: row.deletedAt?.toISOString() ?? '',
      purgeAfter: row.purgeAfter?.toISOString() ?? '',
      version: row.version,
    })),
  };
}

async function demandRecycled(db: Db, ctx: AccountContext, classId: string) {
  const [found] = await db
    .select({ id: classes.id })
    .from(classes)
    .where(and(eq(classes.id, classId), within(ctx)));
  if (!found) fail(403, 'FORBIDDEN', '班级已不在回收站中，或当前账号没有管理权限');
}

export async function restoreClass(db: Db, ctx: AccountContext, classId: string, expectedVersion: number) {
  await demandRecycled(db, ctx, classId);
  await updateVersioned(db, classes, classId, expectedVersion, {
    status: 'ACTIVE',
    deletedAt: null,
    purgeAfter: null,
    deleteReason: null,
  });
  await audit(db, ctx, { action: 'CLASS_RESTORED', target: classId });
}

export async function purgeClass(
  db: Db,
  ctx: AccountContext,
  classId: string,
  expectedVersion: number,
  forgettings: Forgetting[],
) {
  await demandRecycled(db, ctx, classId);
  await updateVersioned(db, classes, classId, expectedVersion, {});
  await removeClass(db, classId, forgettings);
  await audit(db, ctx, { action: 'CLASS_PURGED', target: classId });
}

/** Removes every class whose time in the bin is over. */
export const purgeExpiredClasses = (forgettings: Forgetting[]) => async (db: Db) => {
  const isOver = lte(classes.purgeAfter, new Date());
  await forEachAlone(await db.select({ id: classes.id }).from(classes).where(isOver), ({ id }) =>
    transaction(db, async (tx) => {
      // Looked at once more and held: somebody may just have taken it out of the bin.
      const isExpired = and(eq(classes.id, id), isOver);
      const [expired] = await tx.select({ id: classes.id }).from(classes).where(isExpired).for('update');
      if (expired) await removeClass(tx, id, forgettings);
    }),
  );
};

/** What belongs to a class goes with its row, but not what belongs to a child who is in another class by now. */
async function removeClass(db: Db, classId: string, forgettings: Forgetting[]) {
  await removeOwnStudents(db, classId, forgettings);
  // Nobody can take them back from there any more. Another class may, as that of the next school stage.
  await db
    .update(classMemberships)
    .set({ status: 'LEFT' })
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.status, 'ARCHIVED')));
  await db.delete(documents).where(eq(documents.scopeId, classId));
  const putBack = await setAside(db, classId);
  await db.delete(classes).where(eq(classes.id, classId));
  await putBack();
}

/**
 * Marks of the roll, praise, badges and published comments can't move to the child's new class: they stay with the name
 * of the old one, which nobody can open any more. Who has left it stays known: that leads to the exams that were sat there.
 */
async function setAside(db: Db, classId: string) {
  const ofChildElsewhere = sql`class_id = ${classId} and exists (
    select from class_memberships other
    where other.student_id = record.student_id and other.class_id <> ${classId} and other.status <> 'LEFT'
  )`;
  const kept = {
    attendance_records: ofChildElsewhere,
    class_memberships: sql`class_id = ${classId} and status = 'LEFT'`,
    growth_ledger: ofChildElsewhere,
    badge_awards: ofChildElsewhere,
    term_comments: sql`status = 'PUBLISHED' and ${ofChildElsewhere}`,
    term_comment_corrections: sql`comment_id in (select id from kept_term_comments)`,
  };
  let isAny = false;
  for (const [table, which] of Object.entries(kept)) {
    const [aside, from] = [sql.identifier(`kept_${table}`), sql.identifier(table)];
    const { rowCount } = await db.execute(
      sql`create temp table ${aside} as select * from ${from} record where ${which}`,
    );
    isAny ||= Boolean(rowCount);
  }
  const [former] = await db.select().from(classes).where(eq(classes.id, classId));

  return async () => {
    if (isAny && former) await db.insert(classes).values({ ...former, deletedAt: null, purgeAfter: null });
    for (const table of Object.keys(kept)) {
      const [aside, into] = [sql.identifier(`kept_${table}`), sql.identifier(table)];
      await db.execute(sql`insert into ${into} select * from ${aside}`);
      await db.execute(sql`drop table ${aside}`);
    }
  };
}

/** A teacher's own student without any class could be reached by nobody. A school keeps its students' files. */
async function removeOwnStudents(db: Db, classId: string, forgettings: Forgetting[]) {
  const { rows } = await db.execute<{ id: string }>(sql`
    select students.id from students
    join accounts on accounts.id = students.account_id and accounts.kind = 'PERSONAL'
    join class_memberships membership on membership.student_id = students.id and membership.class_id = ${classId}
    where not exists (
      select from class_memberships other
      where other.student_id = students.id and other.class_id <> ${classId} and other.status <> 'LEFT'
    )`);
  await removeStudents(
    db,
    rows.map(({ id }) => id),
    forgettings,
  );
}
