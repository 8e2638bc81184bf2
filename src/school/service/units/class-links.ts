/*
 * Lists, links and detaches the classes in an organization unit's range. Linking locks the unit
 * and then the class, so that both are still active when the link is inserted; detaching locks the
 * link itself and marks it, so the row stays on record. Both write an audit entry through the same
 * db handle. The row locks last until the transaction ends, so the callers' db has to be inside
 * one.
 */
import { and, asc, eq, ne } from 'drizzle-orm';
import { classes } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { type PageQuery, pageFrom } from '#service/paging.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewUnitClass } from '../../contract/units.ts';
import { organizationUnits, unitClassLinks } from '../tables.ts';
import { holdUnit } from './units.ts';

/** Without classes in the recycle bin; restored they are there again. */
export async function listClassLinks(
  db: Db,
  ctx: AccountContext,
  unitId: string,
  query: PageQuery & { status?: 'ACTIVE' | 'DETACHED' },
) {
  const { id, classId, status, version } = unitClassLinks;
  // The school is checked through the unit, so a unit of another school gives an empty page, not
  // an error. The id settles the order of links with equal createdAt, which keeps offsets steady.
  // With a limit of 50, 51 rows are read, and the extra one shows that more follow.
  const rows = await db
    .select({
      id,
      organizationUnitId: unitClassLinks.unitId,
      organizationUnitName: organizationUnits.name,
      classId,
      className: classes.name,
      classCode: classes.code,
      status,
      version,
    })
    .from(unitClassLinks)
    .innerJoin(organizationUnits, eq(organizationUnits.id, unitClassLinks.unitId))
    .innerJoin(classes, eq(classes.id, classId))
    .where(
      and(
        eq(unitClassLinks.unitId, unitId),
        eq(organizationUnits.accountId, ctx.account.id),
        ne(classes.status, 'RECYCLED'),
        query.status ? eq(status, query.status) : undefined,
      ),
    )
    .orderBy(asc(unitClassLinks.createdAt), asc(id))
    .limit(query.limit + 1)
    .offset(query.cursor);
  return pageFrom(rows, query);
}

export async function linkClass(db: Db, ctx: AccountContext, unitId: string, { classId, reason }: NewUnitClass) {
  await holdUnit(db, ctx, unitId);
  // The share lock keeps the class from being changed until the link is in, yet lets the same
  // class be linked to another unit at the same time.
  const [target] = await db
    .select({ name: classes.name })
    .from(classes)
    .where(
      and(
        eq(classes.id, classId),
        eq(classes.accountId, ctx.account.id),
        eq(classes.type, 'CLASS'),
        eq(classes.status, 'ACTIVE'),
      ),
    )
    .for('share');
  if (!target) return conflict('班级已归档或删除，请刷新后重新选择');
  // A duplicate comes back as no row instead of a database error, which would abort the whole
  // transaction.
  const [linked] = await db
    .insert(unitClassLinks)
    .values({ unitId, classId })
    .onConflictDoNothing()
    .returning({ id: unitClassLinks.id });
  if (!linked) return fail(409, 'DUPLICATE', `「${target.name}」已在这个组织单元的范围内，请刷新后查看`);
  await audit(db, ctx, { action: 'UNIT_CLASS_LINKED', target: linked.id, reason, details: { unitId, classId } });
  return linked;
}

export async function detachClass(db: Db, ctx: AccountContext, id: string, expectedVersion: number, reason: string) {
  // Only the link row is locked; the unit is joined to prove that the link belongs to this school.
  const [link] = await db
    .select({ unitId: unitClassLinks.unitId, classId: unitClassLinks.classId, status: unitClassLinks.status })
    .from(unitClassLinks)
    .innerJoin(organizationUnits, eq(organizationUnits.id, unitClassLinks.unitId))
    .where(and(eq(unitClassLinks.id, id), eq(organizationUnits.accountId, ctx.account.id)))
    .for('no key update', { of: unitClassLinks });
  if (!link) return notFound('挂接记录');
  // What is left for the audit entry is unitId and classId, the same details that linkClass
  // records.
  const { status, ...details } = link;
  if (status !== 'ACTIVE') return conflict('班级已移出，请刷新后查看');
  await updateVersioned(db, unitClassLinks, id, expectedVersion, { status: 'DETACHED' });
  await audit(db, ctx, { action: 'UNIT_CLASS_DETACHED', target: id, reason, details });
}
