/*
 * Answers two questions about an account: which years, terms, subjects and grades it has, and
 * which standard classes. Both start from termOf with today's date in the account's own time zone.
 * The catalogue awaits it before selecting, so that the present year is found, and gives years and
 * terms a status by that same date. The class list uses its result to fill in a missing year.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { openAcademicYear, termOf, todayIn } from '#core/service/catalogue.ts';
import { academicYears, gradeLevels, subjects, terms } from '#core/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { HeldAccount } from '#service/request-context.ts';

/**
 * Stands in gradeLevelId for a class without a grade. It is a label, not the id of a grade level.
 */
const WITHOUT_GRADE = '未分年级';
/**
 * The sort key of classes without a grade. They come last as long as the sequences of real grades
 * stay below it.
 */
const LAST = 99;

/** Years and terms are over, running or still to come. */
const statusOn = (today: string, { startsOn, endsOn }: { startsOn: string; endsOn: string }) => {
  // The dates are compared as text, which works for year-month-day with leading zeros. Both ends
  // belong to the period: on 2025-01-31 a term ending that day is ACTIVE, one that ended on
  // 2025-01-30 is ENDED and one starting on 2025-02-01 is PLANNED.
  if (endsOn < today) return 'ENDED';
  return startsOn <= today ? 'ACTIVE' : 'PLANNED';
};

export async function readCatalogue(db: Db, { id: accountId, timeZone }: Pick<HeldAccount, 'id' | 'timeZone'>) {
  const today = todayIn(timeZone);
  // Must be done before the selects below. The pattern after it matches July and August:
  // 2025-07-15 passes 2025 to openAcademicYear, 2025-09-01 passes nothing.
  await termOf(db, accountId, today); // the present year is always among them,
  // and in the summer the next one, for which the school is being arranged.
  if (/-0[78]-/.test(today)) await openAcademicYear(db, accountId, Number(today.slice(0, 4)));
  const dated = <Row extends { startsOn: string; endsOn: string }>(row: Row) => ({
    ...row,
    status: statusOn(today, row),
  });
  const years = await db
    .select({
      id: academicYears.id,
      code: academicYears.code,
      name: academicYears.name,
      startsOn: academicYears.startsOn,
      endsOn: academicYears.endsOn,
    })
    .from(academicYears)
    .where(eq(academicYears.accountId, accountId))
    .orderBy(asc(academicYears.startsOn));
  const termRows = await db
    .select({
      id: terms.id,
      code: terms.code,
      // A picker holds the terms of all years.
      name: sql<string>`${academicYears.name} || ' ' || ${terms.name}`,
      academicYearId: terms.academicYearId,
      sequence: terms.sequence,
      startsOn: terms.startsOn,
      endsOn: terms.endsOn,
    })
    .from(terms)
    .innerJoin(academicYears, eq(academicYears.id, terms.academicYearId))
    .where(eq(terms.accountId, accountId))
    .orderBy(asc(terms.startsOn));
  // Takes either table, since both have the columns used here. Inactive entries are left out, and
  // equal sequences are ordered by name.
  const listed = (table: typeof subjects | typeof gradeLevels) =>
    db
      .select({ id: table.id, code: table.code, name: table.name, status: table.status })
      .from(table)
      .where(and(eq(table.accountId, accountId), eq(table.status, 'ACTIVE')))
      .orderBy(asc(table.sequence), asc(table.name));
  return {
    academicYears: years.map(dated),
    terms: termRows.map(dated),
    subjects: await listed(subjects),
    gradeLevels: await listed(gradeLevels),
  };
}

/** All standard classes, by grade. Readers leave out what has no year or grade: such a class gets the present year. */
export async function listFoundationClasses(
  db: Db,
  { id: accountId, timeZone }: HeldAccount,
  status?: 'ACTIVE' | 'ARCHIVED',
) {
  const now = await termOf(db, accountId, todayIn(timeZone));
  // The left join keeps classes without a grade; their grade is null.
  const rows = await db
    .select({
      id: classes.id,
      name: classes.name,
      code: classes.code,
      academicYearId: classes.academicYearId,
      gradeLevelId: classes.gradeLevelId,
      status: classes.status,
      grade: gradeLevels.sequence,
    })
    .from(classes)
    .leftJoin(gradeLevels, eq(gradeLevels.id, classes.gradeLevelId))
    .where(
      and(
        eq(classes.accountId, accountId),
        eq(classes.type, 'CLASS'),
        status ? eq(classes.status, status) : sql`${classes.status} <> 'RECYCLED'`,
      ),
    );
  // The id settles equal names, so that the order is fixed and pages don't shift. Sequences 3,
  // null and 1 sort as 3, 99 and 1, which puts the class without a grade last. The sequence is
  // then dropped from the answer.
  return rows
    .sort((a, b) => (a.grade ?? LAST) - (b.grade ?? LAST) || compareNames(a.name, b.name) || a.id.localeCompare(b.id))
    .map(({ grade: _, ...row }) => ({
      ...row,
      academicYearId: row.academicYearId ?? now?.year.id,
      gradeLevelId: row.gradeLevelId ?? WITHOUT_GRADE,
    }));
}
