import { eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { classAccess } from '#service/tables.ts';
import type { CourseSchool } from '../contract.ts';
import type { PersonalTimetableEntry } from '../model/personal-entry.ts';
import { listOverrides } from './overrides.ts';
import { periodsInUse } from './periods.ts';
import { homeAccounts } from './tables.ts';
import { getTerm } from './term.ts';

/** The classes that a teacher reaches from any of her accounts, each with the account that it lies in. */
export async function reachedClassAccounts(db: Db, userId: number): Promise<Map<string, string>> {
  const rows = await db
    .selectDistinct({ classId: classAccess.classId, accountId: classAccess.accountId })
    .from(classAccess)
    .where(eq(classAccess.userId, userId));
  return new Map(rows.map(({ classId, accountId }) => [classId, accountId]));
}

/** All schools by which a course of hers goes or could go; `selectedId` is the account that the page works in. */
export async function readCourseSchools(
  db: Db,
  userId: number,
  entries: readonly PersonalTimetableEntry[],
  accountOf: ReadonlyMap<string, string>,
  selectedId?: string,
): Promise<CourseSchool[]> {
  const [home] = await db.select().from(homeAccounts).where(eq(homeAccounts.userId, userId));
  const bound = new Set(entries.map(({ classGroupId }) => classGroupId ?? ''));
  const accountIds = new Set([selectedId, home?.accountId, ...accountOf.values()].filter((id) => id !== undefined));
  const schools: CourseSchool[] = [];
  for (const accountId of accountIds) {
    const classIds = [...accountOf].flatMap(([classId, account]) => (account === accountId ? [classId] : []));
    const isHome = accountId === home?.accountId;
    schools.push({
      accountId,
      isHome,
      classIds: isHome ? [] : classIds, // an administrator has hundreds
      term: await getTerm(db, accountId),
      periods: [...(await periodsInUse(db, accountId))],
      overrides: await listOverrides(
        db,
        accountId,
        classIds.filter((id) => bound.has(id)),
      ),
    });
  }
  return schools;
}
