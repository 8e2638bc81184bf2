import { and, desc, eq, exists, gte, lte, type SQL, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { keepsFile } from '#roster/service/student-rights.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { LeavePlan } from '../../contract/leave-plans.ts';
import { leavePlans } from '../tables.ts';

export interface LeaveQuery {
  /** Those who are in one of these classes now. */
  classIds?: string[];
  studentId?: string;
  /** Leave that touches these days. */
  from?: string;
  to?: string;
  includeCanceled?: boolean;
}

/**
 * Leave with the names of its students, the latest first. What the reader may see is judged before, but the reason is for
 * the class that keeps the student's file: a club learns the days.
 */
export async function readLeavePlans(
  db: Db,
  { classIds, studentId, from, to, includeCanceled }: LeaveQuery,
): Promise<(LeavePlan & { studentName: string })[]> {
  const isOfOne = (ids: string[], isMeant?: SQL) =>
    exists(
      db
        .select({ id: classMemberships.id })
        .from(classMemberships)
        .where(and(eq(classMemberships.studentId, leavePlans.studentId), isInClass(ids), isMeant)),
    );
  const rows = await db
    .select({
      plan: leavePlans,
      reason: classIds
        ? sql<string>`case when ${isOfOne(classIds, keepsFile)} then ${leavePlans.reason} else '' end`
        : leavePlans.reason,
      studentName: students.fullName,
    })
    .from(leavePlans)
    .innerJoin(students, eq(students.id, leavePlans.studentId))
    .where(
      and(
        classIds && isOfOne(classIds),
        studentId ? eq(leavePlans.studentId, studentId) : undefined,
        from ? gte(leavePlans.endDate, from) : undefined,
        to ? lte(leavePlans.startDate, to) : undefined,
        includeCanceled ? undefined : eq(leavePlans.status, 'ACTIVE'),
      ),
    )
    .orderBy(desc(leavePlans.startDate), desc(leavePlans.createdAt));
  return rows.map(({ plan, reason, studentName }) => ({
    ...plan,
    reason,
    studentName,
    createdAt: shanghaiTimeOf(plan.createdAt),
    updatedAt: shanghaiTimeOf(plan.updatedAt),
  }));
}
