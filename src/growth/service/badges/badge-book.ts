/*
 * Reads and updates the badge book of a class and its students. `confirmBadges` works out from the
 * current measures what has been reached and brings the award rows into line. `readBook` combines
 * those stored awards with freshly read measures for the progress, then adds the exam badges from
 * settled honours. Progress can thus move before an award is confirmed.
 */
import { and, desc, eq, inArray, isNotNull, isNull, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import type { AchievementBook } from '../../contract/achievements.ts';
import { growthBadges, reachedBadges } from '../../model/badge-book.ts';
import { examBadges, type Honours } from '../../model/exam-honours.ts';
import { badgeAwards, examHonours } from '../tables.ts';
import { readMeasures } from './badge-measures.ts';

/** The badges of a class, or of one of its students. */
export async function readBook(
  db: Db,
  { account }: AccountContext,
  { classId, studentId }: { classId: string; studentId?: string },
): Promise<AchievementBook> {
  const scope = studentId ? 'PERSONAL' : 'CLASS';
  const subjectId = studentId ?? classId;
  const subjectName = await nameOf(db, classId, studentId);
  const awards = await db
    .select({
      family: badgeAwards.family,
      tier: badgeAwards.tier,
      earnedCount: badgeAwards.earnedCount,
      earnedAt: badgeAwards.earnedAt,
    })
    .from(badgeAwards)
    .where(
      and(
        eq(badgeAwards.classId, classId),
        studentId ? eq(badgeAwards.studentId, studentId) : isNull(badgeAwards.studentId),
      ),
    );
  const measures = await readMeasures(db, account.timeZone, classId);
  // Counts the stored award rows of the students, one for each tier, however often that tier was
  // earned.
  const medals = await db.$count(badgeAwards, and(eq(badgeAwards.classId, classId), isNotNull(badgeAwards.studentId)));
  return {
    scope,
    subjectId,
    subjectName,
    asOf: shanghaiTimeOf(Date.now()),
    badges: [
      ...growthBadges(
        scope,
        studentId ? measures.ofStudent(studentId) : measures.ofClass(medals),
        awards.map((award) => ({ ...award, earnedAt: shanghaiTimeOf(award.earnedAt) })),
      ),
      ...examBadges(scope, await settledHonours(db, classId, subjectId)),
    ],
  };
}

/**
 * An unknown class gives an empty name, but a student without a membership in this class ends the
 * request with 404.
 */
async function nameOf(db: Db, classId: string, studentId?: string): Promise<string> {
  if (!studentId) {
    const [found] = await db.select({ name: classes.name }).from(classes).where(eq(classes.id, classId));
    return found?.name ?? '';
  }
  const [member] = await db
    .select({ name: students.fullName })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.studentId, studentId)));
  return member?.name ?? fail(404, 'NOT_FOUND', '学生不在这个班级');
}

/** What the settlements of a class say of it or of one student; a settlement that was replaced says nothing. */
async function settledHonours(db: Db, classId: string, subjectId: string) {
  const rows = await db
    .select({
      title: examHonours.title,
      status: examHonours.status,
      finalizedAt: examHonours.finalizedAt,
      honours: sql<Honours | null>`${examHonours.honours} -> ${subjectId}::text`,
    })
    .from(examHonours)
    .where(
      and(
        eq(examHonours.classId, classId),
        inArray(examHonours.status, ['FINALIZED', 'INVALIDATED']),
        isNotNull(examHonours.finalizedAt),
      ),
    )
    .orderBy(desc(examHonours.finalizedAt));
  // An invalidated settlement is kept with `isValid` false, so its badges can be shown as waiting.
  // A subject without an entry in the JSON yields null and so has no honours. The date cast holds
  // because the query leaves out rows without one.
  return rows.map(({ title, status, finalizedAt, honours }) => ({
    title,
    isValid: status === 'FINALIZED',
    finalizedAt: shanghaiTimeOf(finalizedAt as Date),
    honours: honours ?? {},
  }));
}

/** Confirms what the class and all its students have reached by now, and takes back what a reversal undid. */
export async function confirmBadges(db: Db, timeZone: string, classId: string) {
  // One at a time: who reads later has the later records.
  await db.select({ id: classes.id }).from(classes).where(eq(classes.id, classId)).for('no key update');
  // Must follow the lock above, which lasts until the transaction ends; `db` has to be a
  // transaction for it to cover the writes below.
  const { studentIds, ofStudent, ofClass } = await readMeasures(db, timeZone, classId);
  const personal = [...studentIds].flatMap((studentId) =>
    reachedBadges('PERSONAL', ofStudent(studentId)).map((badge) => ({ ...badge, studentId })),
  );
  // The class's medals are counted from the list just worked out, not from the table, which still
  // holds the earlier awards. Two tiers for one student and one for another make 3.
  const shared = reachedBadges('CLASS', ofClass(personal.length)).map((badge) => ({ ...badge, studentId: null }));
  // The quoted names keep their capitals, which PostgreSQL would otherwise fold to lower case and
  // then miss the JSON keys.
  const reached = sql`jsonb_to_recordset(${JSON.stringify([...shared, ...personal])})
    as reached ("studentId" uuid, family text, tier text, "earnedCount" integer)`;
  // A class award has no student, and null never equals null in SQL, so both sides fall back to
  // the class id. If nothing is reached, all awards of the class go.
  await db.execute(sql`
    delete from badge_awards award where class_id = ${classId} and not exists (
      select from ${reached}
      where coalesce("studentId", ${classId}) = coalesce(award.student_id, award.class_id)
        and family = award.family and tier = award.tier)`);
  // Class rows have a null `student_id`, so the conflict relies on a unique index that treats
  // nulls as equal. Rows with an unchanged count are not rewritten, and `earned_at` is not touched
  // here.
  await db.execute(sql`
    insert into badge_awards (class_id, student_id, family, tier, earned_count)
    select ${classId}, "studentId", family, tier, "earnedCount" from ${reached}
    on conflict (class_id, student_id, family, tier) do update set earned_count = excluded.earned_count
    where badge_awards.earned_count <> excluded.earned_count`);
}
