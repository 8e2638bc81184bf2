/*
 * Solves and saves a seating plan for the classes in the database, one after another. Each class
 * goes from its active students through a solver input with the default rules to a plan, which is
 * saved in the name of its owner.
 */
import { and, eq } from 'drizzle-orm';
import { saveSeatingPlan } from '#roster/service/seating-plans.ts';
import { listStudents } from '#roster/service/students.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { buildSeatingPlan } from '../model/saved-plan.ts';
import { seatingStudentsOf } from '../model/seating-student.ts';
import { solveSeating } from '../model/solve-seating.ts';
import { createInitialSeatingInput, rebuildSeatingInput } from '../model/solver-input.ts';
import { DEFAULT_SEATING_RULES, PREVIEW_SEED } from '../model/strategy-tables.ts';

/** Seats for every class, as its teacher would get them with the first press. */
export async function sampleSeating(db: Db) {
  // The inner join gives a row only where a staff member has the role OWNER; a class without one
  // gets no seats.
  const led = await db
    .select({ accountId: classes.accountId, classId: classes.id, userId: classStaff.userId })
    .from(classes)
    .innerJoin(classStaff, and(eq(classStaff.classId, classes.id), eq(classStaff.role, 'OWNER')));
  // Each save is awaited before the next class, so a failure ends the loop and leaves later
  // classes without a plan.
  for (const { classId, accountId, userId } of led) {
    const teacher = { account: { id: accountId }, user: { id: userId } };
    const students = seatingStudentsOf(await listStudents(db, classId, 'ACTIVE'));
    const input = rebuildSeatingInput(createInitialSeatingInput(classId, students, PREVIEW_SEED), {
      seatingRules: DEFAULT_SEATING_RULES,
    });
    await saveSeatingPlan(db, teacher, classId, {
      expectedVersion: 0,
      plan: buildSeatingPlan(input, solveSeating(input)),
    });
  }
}
