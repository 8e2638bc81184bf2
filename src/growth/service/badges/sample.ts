/*
 * Fills a sample class with badges spread over past weeks and with one finished exam settlement.
 * Badges are confirmed by the regular code and then backdated, and the honours go through the
 * regular draft and settlement.
 */
import { and, eq, like, sql } from 'drizzle-orm';
import { exams, scores } from '#grades/service/tables.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { badgeAwards } from '../tables.ts';
import { confirmBadges } from './badge-book.ts';
import { draftSettlement, settleDraft } from './exam-honours.ts';

/**
 * The keys also decide which badges survive: awards of any other tier are deleted below.
 */
const WEEKS_AGO = { BRONZE: 9, SILVER: 4 } as const;

/** Badges that were confirmed as the term went on, the latest still to come, and the honours of the first exam. */
export async function sampleBadges(db: Db, { classId, teacherId }: SampleClass) {
  await confirmBadges(db, 'Asia/Shanghai', classId);
  const weeksAgo = JSON.stringify(WEEKS_AGO);
  await db.delete(badgeAwards).where(and(eq(badgeAwards.classId, classId), sql`not ${weeksAgo}::jsonb ? tier`));
  // Each tier gets its own age, so a BRONZE badge ends up as earned nine weeks ago.
  await db
    .update(badgeAwards)
    .set({ earnedAt: sql`now() - make_interval(weeks => (${weeksAgo}::jsonb ->> tier)::int)` })
    .where(eq(badgeAwards.classId, classId));

  // The join yields a row for each score, hence the distinct selection of exams.
  const sat = await db
    .selectDistinct({ id: exams.id, title: exams.title })
    .from(exams)
    .innerJoin(scores, eq(scores.examId, exams.id))
    .where(and(eq(scores.classId, classId), eq(exams.status, 'PUBLISHED'), like(exams.title, '%第一次月考')));
  if (!sat[0]) return;
  const draft = await draftSettlement(
    db,
    { user: { id: teacherId } },
    {
      ...{ classId, title: `${sat[0].title}荣誉`, examIds: sat.map(({ id }) => id) },
      ...{ passingRate: 0.6, excellentRate: 0.85, comparisonAssessmentId: null, supersedesAssessmentId: null },
    },
  );
  // Called directly, because the sample has no account context for the right check and audit of
  // `finalizeSettlement`.
  await settleDraft(db, draft.id, classId);
}
