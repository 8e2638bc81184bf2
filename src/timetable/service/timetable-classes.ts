import { and, asc, eq } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewTimetableClass, TimetableClass } from '../contract/timetable-classes.ts';
import { timetableClasses } from './tables.ts';

type Row = typeof timetableClasses.$inferSelect;

function toRecord({ archivedAt, createdAt, updatedAt, ...row }: Row): TimetableClass {
  return {
    ...row,
    status: archivedAt ? 'ARCHIVED' : row.linkedClassId ? 'LINKED' : 'ACTIVE',
    createdAt: shanghaiTimeOf(createdAt),
    updatedAt: shanghaiTimeOf(updatedAt),
  };
}

const isOf = (ownerUserId: number) => eq(timetableClasses.ownerUserId, ownerUserId);

export async function listTimetableClasses(db: Db, ownerUserId: number): Promise<TimetableClass[]> {
  const rows = await db
    .select()
    .from(timetableClasses)
    .where(isOf(ownerUserId))
    .orderBy(asc(timetableClasses.createdAt), asc(timetableClasses.id));
  return rows.map(toRecord);
}

export async function createTimetableClass(db: Db, ownerUserId: number, change: NewTimetableClass) {
  const [made] = await db
    .insert(timetableClasses)
    .values({ ownerUserId, ...change })
    .returning();
  return toRecord(made as Row);
}

/** Only its owner knows it, and an archived one only lets go of its link. */
export async function changeTimetableClass(
  db: Db,
  ownerUserId: number,
  id: string,
  expectedVersion: number,
  change: Partial<Pick<Row, 'displayName' | 'subject' | 'linkedClassId' | 'archivedAt'>>,
): Promise<TimetableClass> {
  const [found] = await db
    .select({ archivedAt: timetableClasses.archivedAt })
    .from(timetableClasses)
    .where(and(eq(timetableClasses.id, id), isOf(ownerUserId)));
  if (!found) return fail(404, 'NOT_FOUND', '课程表班级不存在');
  if (found.archivedAt && change.linkedClassId !== null) {
    return conflict('课程表班级已归档，不能再修改');
  }
  const updated = { ...change, updatedAt: new Date() };
  return toRecord(await updateVersioned(db, timetableClasses, id, expectedVersion, updated));
}
