import { and, eq } from 'drizzle-orm';
import { subjects } from '#core/service/tables.ts';
import type { BuiltTeacher } from '#core/service/testing.ts';
import { classStaff } from '#roster/service/tables.ts';
import type { MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { TOTAL_ITEM } from '../contract/exams.ts';
import { examItems, exams, scoreImports, scores } from './tables.ts';

// Exams and scores for tests; classes and students are built by #roster/service/testing.ts.

let made = 0;

export async function buildExam(
  db: Db,
  accountId: string,
  { userId }: Pick<BuiltTeacher, 'userId'>,
  exam: Partial<typeof exams.$inferInsert> = {},
): Promise<string> {
  made += 1;
  const fullScore = exam.fullScore ?? 100;
  const examId = await insertRow(db, exams, {
    code: `E${made}`,
    title: '期中考试',
    academicYear: '2026-2027',
    termName: '第一学期',
    occurredOn: '2026-11-10',
    subjectCode: 'MATH',
    subjectName: '数学',
    ...exam,
    fullScore,
    accountId,
    createdBy: userId,
  });
  await db.insert(examItems).values({ examId, code: TOTAL_ITEM, sequence: 1, itemType: 'OTHER', fullScore });
  return examId;
}

/** A number is the score of a student who was present. */
export async function buildScore(
  db: Db,
  examId: string,
  classId: string,
  studentId: string,
  score: number | 'ABSENT' | 'EXEMPT' | 'MISSING',
): Promise<string> {
  const state = typeof score === 'number' ? { status: 'PRESENT' as const, rawScore: score } : { status: score };
  return insertRow(db, scores, { examId, classId, className: '初二3班', studentId, ...state });
}

export async function buildSubjectTeacher(
  db: Db,
  accountId: string,
  classId: string,
  teacher: BuiltTeacher,
  name: string,
) {
  const [subject] = await db
    .select({ id: subjects.id })
    .from(subjects)
    .where(and(eq(subjects.accountId, accountId), eq(subjects.name, name)));
  const { userId } = teacher;
  await db.insert(classStaff).values({ classId, userId, duty: 'SUBJECT', role: 'MEMBER', subjectId: subject?.id });
}

/** An exam that the class sat, with a score of the student and an import that waits. */
export async function buildGrades(db: Db, { accountId, classId, studentId, homeroom }: MadeClass) {
  const examId = await buildExam(db, accountId, homeroom);
  const scoreId = await buildScore(db, examId, classId, studentId, 88);
  const source = { sourceFilename: '期中.xlsx', sourceFingerprint: 'a'.repeat(64), mapping: {} };
  const importId = await insertRow(db, scoreImports, { ...source, examId, createdBy: homeroom.userId });
  return { examId, scoreId, importId };
}
