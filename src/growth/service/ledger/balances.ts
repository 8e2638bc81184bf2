/*
 * Computes balances from the ledger and the redemptions at the time of asking; no running total is
 * kept here. Growth value is the sum of a student's entries in a class, and beans are the same sum
 * less what completed redemptions cost. One path answers for a whole class and can be narrowed to
 * a period, the other for a single student. Both take what was paid from the same condition, so
 * they agree on which redemptions count.
 */
import { and, eq, gte, lt, sql } from 'drizzle-orm';
import type { PgColumn } from 'drizzle-orm/pg-core';
import { todayIn } from '#core/service/catalogue.ts';
import { addCalendarDays, shanghaiTimeOf } from '#core/time/school-dates.ts';
import { sortStudents } from '#roster/model/student-order.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { GrowthBalancePeriod } from '../../contract/growth-ledger.ts';
import { daysOfPeriod } from '../../model/balance-period.ts';
import { growthLedger, redemptions } from '../tables.ts';

/** An account belongs to a student in a class: after a transfer it stays behind. */
export interface GrowthAccount {
  classId: string;
  studentId: string;
}

/**
 * A sum over no rows is null in SQL, hence the zero. The cast keeps the result a plain number, as
 * Postgres widens the sum of integers to a bigger type.
 */
const sumOf = (column: PgColumn) => sql<number>`coalesce(sum(${column}), 0)::integer`;

/** What was gained and lost, by student, in all or within the period. */
function entrySums(db: Db, timeZone: string, classId: string, period?: GrowthBalancePeriod) {
  // Without a period `days` stays undefined, and `and` leaves undefined conditions out, so the
  // whole ledger of the class is summed.
  const days = period && daysOfPeriod(period, todayIn(timeZone));
  // Midnight of that day on the school's clock: 2024-05-06 in Asia/Shanghai is 2024-05-05 16:00
  // UTC.
  const startOf = (day: string) => sql`${day}::timestamp at time zone ${timeZone}`;
  // The range ends before the midnight after its last day, so an entry at 23:59:59.5 still belongs
  // to it.
  return db
    .select({
      studentId: growthLedger.studentId,
      growthValue: sumOf(growthLedger.growthValueDelta).as('growth_value'),
      beans: sumOf(growthLedger.beanDelta).as('beans'),
      lastOccurredAt: sql<string>`max(${growthLedger.occurredAt})`.as('last_occurred_at'),
    })
    .from(growthLedger)
    .where(
      and(
        eq(growthLedger.classId, classId),
        days && gte(growthLedger.occurredAt, startOf(days.from)),
        days && lt(growthLedger.occurredAt, startOf(addCalendarDays(days.to, 1))),
      ),
    )
    .groupBy(growthLedger.studentId)
    .as('entry_sums');
}

const isPaid = (classId: string) => and(eq(redemptions.classId, classId), eq(redemptions.status, 'COMPLETED'));

/** All students of the class by number. What was bought counts in the balance of all time alone. */
export async function readBalances(db: Db, timeZone: string, classId: string, period?: GrowthBalancePeriod) {
  const sums = entrySums(db, timeZone, classId, period);
  // For a period the condition is false and no row comes back; the missing sum then counts as 0
  // below.
  const spent = db
    .select({ studentId: redemptions.studentId, beans: sumOf(redemptions.beanCost).as('spent') })
    .from(redemptions)
    .where(period ? sql`false` : isPaid(classId))
    .groupBy(redemptions.studentId)
    .as('spent');
  // Starts from the memberships, so a student without entries is listed with zeros. Both sums are
  // grouped before they are joined: joined row by row, 3 entries and 2 redemptions would make 6
  // rows and inflate both.
  const rows = await db
    .select({
      studentId: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      gender: students.gender,
      growthValueBalance: sql<number>`coalesce(${sums.growthValue}, 0)`,
      beanBalance: sql<number>`coalesce(${sums.beans}, 0) - coalesce(${spent.beans}, 0)`,
      lastOccurredAt: sums.lastOccurredAt,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .leftJoin(sums, eq(sums.studentId, students.id))
    .leftJoin(spent, eq(spent.studentId, students.id))
    .where(isInClass(classId));
  return sortStudents(rows, 'STUDENT_NO', 'ASC').map((row) => ({
    ...row,
    lastOccurredAt: row.lastOccurredAt && shanghaiTimeOf(row.lastOccurredAt),
  }));
}

/** What one student has now, in the class or not any more. */
export async function readBalance(db: Db, { classId, studentId }: GrowthAccount) {
  // Does not ask for membership, which is why a student who left still has a balance.
  const [gained] = await db
    .select({ growthValueBalance: sumOf(growthLedger.growthValueDelta), beans: sumOf(growthLedger.beanDelta) })
    .from(growthLedger)
    .where(and(eq(growthLedger.classId, classId), eq(growthLedger.studentId, studentId)));
  return {
    growthValueBalance: gained?.growthValueBalance ?? 0,
    beanBalance: (gained?.beans ?? 0) - (await readSpentBeans(db, { classId, studentId })),
  };
}

export async function readSpentBeans(db: Db, { classId, studentId }: GrowthAccount): Promise<number> {
  const [spent] = await db
    .select({ beans: sumOf(redemptions.beanCost) })
    .from(redemptions)
    .where(and(isPaid(classId), eq(redemptions.studentId, studentId)));
  return spent?.beans ?? 0;
}
