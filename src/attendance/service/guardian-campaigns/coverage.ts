/*
 * Counts the active guardian links of each member of a class in one grouped query. It starts from
 * the memberships, so a student without a link is still in the answer.
 */
import { and, count, eq } from 'drizzle-orm';
import { isInClass } from '#roster/service/in-class.ts';
import { classMemberships, guardianLinks } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { GuardianCoverageEntry } from '../../contract/guardian-campaigns.ts';

/** How many parents each student of the class is linked with. */
export function guardianCoverage(db: Db, classId: string): Promise<GuardianCoverageEntry[]> {
  // The status is tested in the join, since in the where clause it would drop students without an
  // active link. Here they keep a row with a null link id, which count skips, giving 0.
  const isActiveLink = and(eq(guardianLinks.studentId, classMemberships.studentId), eq(guardianLinks.status, 'ACTIVE'));
  return db
    .select({ studentId: classMemberships.studentId, activeGuardianCount: count(guardianLinks.id) })
    .from(classMemberships)
    .leftJoin(guardianLinks, isActiveLink)
    .where(isInClass(classId))
    .groupBy(classMemberships.studentId);
}
