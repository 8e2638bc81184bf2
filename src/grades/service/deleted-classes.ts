import { and, eq, sql } from 'drizzle-orm';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';

/** A class in use with students who came from a deleted one. */
interface Successor {
  classId: string;
  students: number;
  /** When the last of them left the deleted class: they sat no exam there that was made later. */
  leftAt: number;
}

/** The classes of an account as its exams know them. */
export interface ExamClasses {
  /** Of the classes in use. */
  gradeOf: Map<string, string | null>;
  /** By deleted class. */
  successors: Map<string, Successor[]>;
}

/** `among`: only these classes are asked for students of deleted ones. */
export async function readExamClasses(db: Db, accountId: string, among?: string[]): Promise<ExamClasses> {
  const rows = await db
    .select({ id: classes.id, gradeLevelId: classes.gradeLevelId, status: classes.status })
    .from(classes)
    .where(and(eq(classes.accountId, accountId), eq(classes.type, 'CLASS')));
  const inUse = rows.filter(({ status }) => status !== 'RECYCLED');
  return {
    gradeOf: new Map(inUse.map(({ id, gradeLevelId }) => [id, gradeLevelId])),
    successors: inUse.length < rows.length ? await readSuccessors(db, accountId, among) : new Map(),
  };
}

/** By the classes that students have left: scores, which know it too, are far too many to be asked. */
async function readSuccessors(db: Db, accountId: string, among?: string[]) {
  const { rows } = await db.execute<{ deleted: string; present: string; students: number; left_at: number }>(sql`
    select deleted.id as deleted, present.class_id as present, count(distinct present.student_id)::int as students,
      extract(epoch from max(former.left_at))::float8 * 1000 as left_at
    from classes deleted
    join class_memberships former on former.class_id = deleted.id and former.status = 'LEFT'
    join class_memberships present
      on present.student_id = former.student_id and present.class_type = 'CLASS' and present.status = 'ACTIVE'
    join classes on classes.id = present.class_id and classes.status <> 'RECYCLED'
    where deleted.account_id = ${accountId} and deleted.type = 'CLASS' and deleted.status = 'RECYCLED'
      ${among ? sql`and present.class_id = any(${sql.param(among)}::uuid[])` : sql``}
    group by deleted.id, present.class_id`);
  const successors: ExamClasses['successors'] = new Map();
  for (const { deleted, present, students, left_at } of rows) {
    const known = successors.get(deleted) ?? [];
    successors.set(deleted, [...known, { classId: present, students, leftAt: left_at }]);
  }
  return successors;
}

/**
 * Whose business the scores of a class are now: its own, or if it was deleted that of the classes in use in which its
 * students are. Those who left before the exam was made have no part in it.
 */
export function presentClasses(
  { gradeOf, successors }: ExamClasses,
  classId: string,
  exam: { createdAt: Date },
): Pick<Successor, 'classId' | 'students'>[] {
  if (gradeOf.has(classId)) return [{ classId, students: Infinity }];
  const madeAt = exam.createdAt.getTime();
  return successors.get(classId)?.filter(({ leftAt }) => leftAt >= madeAt) ?? [];
}

/** Some classes in use with the deleted ones that their students came from. */
export function withDeleted({ successors }: ExamClasses, classIds: string[]): string[] {
  const present = new Set(classIds);
  const deleted = [...successors].filter(([, moved]) => moved.some(({ classId }) => present.has(classId)));
  return [...present, ...deleted.map(([classId]) => classId)];
}
