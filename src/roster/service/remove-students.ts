import { inArray, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { documents, grants } from '#service/tables.ts';
import { withoutStudents } from '../model/without-students.ts';
import { forgetEmptyPlans } from './seating-plans.ts';
import { forgetPhotos } from './student-avatars.ts';
import { students } from './tables.ts';

/** Ends what is kept of students who are about to be deleted for good. Rows that reference them go by themselves. */
export type Forgetting = (db: Db, studentIds: string[]) => Promise<unknown>;

/** Removes students with everything that is kept of them. */
export async function removeStudents(db: Db, studentIds: string[], forgettings: Forgetting[]) {
  if (studentIds.length === 0) return;
  await db.delete(documents).where(inArray(documents.scopeId, studentIds));
  await db.delete(grants).where(inArray(grants.target, studentIds));
  for (const forget of forgettings) await forget(db, studentIds);
  await forgetEmptyPlans(db);
  await forgetPhotos(db, studentIds);
  await db.delete(students).where(inArray(students.id, studentIds));
}

interface Place {
  table: string;
  column: string;
  /** The document has a version that saves must name. It is raised, so that an open page can't save the student back. */
  isVersioned?: true;
}

/** Takes students out of documents that hold them among others. */
export const forgetWithin =
  (places: Place[]): Forgetting =>
  async (db, studentIds) => {
    const gone = new Set(studentIds);
    for (const { table, column, isVersioned } of places) {
      const [of, body] = [sql.identifier(table), sql.identifier(column)];
      const { rows } = await db.execute<{ place: string; body: unknown }>(sql`
        select ctid::text as place, ${body} as body from ${of} where ${body}::text ~ ${studentIds.join('|')} for update`);
      for (const row of rows) {
        const left = JSON.stringify(withoutStudents(row.body, gone));
        const version = isVersioned ? sql`, version = version + 1` : sql``;
        await db.execute(sql`update ${of} set ${body} = ${left}${version} where ctid = ${row.place}::tid`);
      }
    }
  };
