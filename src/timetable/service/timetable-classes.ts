import { and, asc, eq } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { DocumentContext } from '#service/documents.ts';
import { conflict, notFound } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewTimetableClass, TimetableClass } from '../contract/timetable-classes.ts';
import { timetableClasses } from './tables.ts';

type Row = typeof timetableClasses.$inferSelect;

function toRecord({ archivedAt, createdAt, updatedAt, accountId: _, ...row }: Row): TimetableClass {
  return {
    ...row,
    status: archivedAt ? 'ARCHIVED' : row.linkedClassId ? 'LINKED' : 'ACTIVE',
    createdAt: shanghaiTimeOf(createdAt),
    updatedAt: shanghaiTimeOf(updatedAt),
  };
}

type Owner = Pick<SessionContext, 'confinedTo'> & DocumentContext;

/** Hers, whatever account she works in, as far as the session reaches. */
const areOwn = ({ user, confinedTo }: Owner) =>
  and(eq(timetableClasses.ownerUserId, user.id), confinedTo ? eq(timetableClasses.accountId, confinedTo) : undefined);

export async function listTimetableClasses(db: Db, ctx: Owner): Promise<TimetableClass[]> {
  const rows = await db
    .select()
    .from(timetableClasses)
    .where(areOwn(ctx))
    .orderBy(asc(timetableClasses.createdAt), asc(timetableClasses.id));
  return rows.map(toRecord);
}

export async function createTimetableClass(db: Db, ctx: Owner, change: NewTimetableClass) {
  const [made] = await db
    .insert(timetableClasses)
    .values({ ownerUserId: ctx.user.id, accountId: ctx.account.id, ...change })
    .returning();
  return toRecord(made as Row);
}

/** Only its owner knows it, and an archived one only lets go of its link. */
export async function changeTimetableClass(
  db: Db,
  ctx: Owner,
  id: string,
  expectedVersion: number,
  change: Partial<Pick<Row, 'displayName' | 'subject' | 'linkedClassId' | 'archivedAt'>>,
): Promise<TimetableClass> {
  const [found] = await db
    .select({ archivedAt: timetableClasses.archivedAt })
    .from(timetableClasses)
    .where(and(eq(timetableClasses.id, id), areOwn(ctx)));
  if (!found) return notFound('课程表班级');
  if (found.archivedAt && change.linkedClassId !== null) {
    return conflict('课程表班级已归档，不能再修改');
  }
  const updated = { ...change, updatedAt: new Date() };
  return toRecord(await updateVersioned(db, timetableClasses, id, expectedVersion, updated));
}
