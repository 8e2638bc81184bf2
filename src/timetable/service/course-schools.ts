import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import { classAccess } from '#service/tables.ts';
import type { CourseSchool } from '../contract.ts';
import { listOverrides } from './overrides.ts';
import { periodsInUse } from './periods.ts';
import { homeAccounts } from './tables.ts';
import { getTerm } from './term.ts';

/** Whose courses they are. Of a session that a school's sign-on has opened, that school is the only one. */
type Reader = Pick<SessionContext, 'confinedTo'> & { user: { id: number } };

/** The classes that a teacher reaches from any of her accounts, each with the account that it lies in. */
export async function reachedClassAccounts(db: Db, { user, confinedTo }: Reader): Promise<Map<string, string>> {
  const rows = await db
    .selectDistinct({ classId: classAccess.classId, accountId: classAccess.accountId })
    .from(classAccess)
    .where(and(eq(classAccess.userId, user.id), confinedTo ? eq(classAccess.accountId, confinedTo) : undefined));
  return new Map(rows.map(({ classId, accountId }) => [classId, accountId]));
}

/** All schools by which a course of hers goes or could go; `selectedId` is the account that the page works in. */
export async function readCourseSchools(
  db: Db,
  { user, confinedTo }: Reader,
  accountOf: ReadonlyMap<string, string>,
  selectedId?: string,
): Promise<CourseSchool[]> {
  const [atHome] = await db.select().from(homeAccounts).where(eq(homeAccounts.userId, user.id));
  const home = confinedTo ?? atHome?.accountId;
  const accountIds = new Set([selectedId, home, ...accountOf.values()].filter((id) => id !== undefined));
  const schools: CourseSchool[] = [];
  for (const accountId of accountIds) {
    const classIds = [...accountOf].flatMap(([classId, account]) => (account === accountId ? [classId] : []));
    const isHome = accountId === home;
    schools.push({
      accountId,
      isHome,
      classIds: isHome ? [] : classIds, // an administrator has hundreds
      term: await getTerm(db, accountId),
      periods: [...(await periodsInUse(db, accountId))],
      overrides: await listOverrides(db, accountId, classIds),
    });
  }
  return schools;
}
