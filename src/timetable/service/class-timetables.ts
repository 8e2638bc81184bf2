import { and, eq } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, listDocuments, putDocument } from '#service/documents.ts';
import { conflict, fail } from '#service/fail.ts';
import { documents } from '#service/tables.ts';
import type { TimetableLesson } from '../contract.ts';
import { findLessonSlotConflict } from '../model/class-lessons.ts';
import type { Renumbering } from '../model/renumbering.ts';

const KIND = 'CLASS_TIMETABLE';

export async function getClassTimetable(db: Db, ctx: Pick<DocumentContext, 'account'>, classId: string) {
  const { version, body } = await getDocument<TimetableLesson[]>(db, ctx, { kind: KIND, scopeId: classId });
  return { version, lessons: body ?? [] };
}

export const listClassTimetables = (db: Db, accountId: string, classIds: readonly string[]) =>
  listDocuments<TimetableLesson[]>(db, accountId, KIND, classIds);

/** Answers the new version. */
export async function saveClassTimetable(
  db: Db,
  ctx: DocumentContext,
  classId: string,
  lessons: readonly TimetableLesson[],
  expectedVersion: number,
): Promise<number> {
  const conflict = findLessonSlotConflict(lessons);
  if (conflict) fail(400, 'INVALID_INPUT', conflict);
  return putDocument(db, ctx, { kind: KIND, scopeId: classId }, lessons, expectedVersion);
}

/** Takes the lessons of all classes of an account along when its periods get other numbers. */
export async function renumberClassTimetables(db: Db, ctx: DocumentContext, newNumberOf: Renumbering) {
  const rows = await db
    .select({ id: documents.id, classId: documents.scopeId, lessons: documents.body })
    .from(documents)
    .where(and(eq(documents.accountId, ctx.account.id), eq(documents.kind, KIND)))
    .for('update');
  const timetables = rows as { id: string; classId: string; lessons: TimetableLesson[] }[];
  const losesLesson = ({ periodNo }: TimetableLesson) => newNumberOf(periodNo) === null;
  const losing = timetables.filter(({ lessons }) => lessons.some(losesLesson));
  if (losing.length > 0)
    await refuse(
      db,
      ctx.account.id,
      losing.map(({ classId }) => classId),
    );

  for (const { classId, lessons } of timetables) {
    const moved = lessons.map((lesson) => ({ ...lesson, periodNo: newNumberOf(lesson.periodNo) ?? lesson.periodNo }));
    const isMoved = moved.some(({ periodNo }, index) => periodNo !== lessons[index]?.periodNo);
    if (isMoved) await putDocument(db, ctx, { kind: KIND, scopeId: classId }, moved);
  }
}

const MOST_NAMED = 8;

async function refuse(db: Db, accountId: string, classIds: string[]) {
  const rows = await db
    .select({ id: classes.id, name: classes.name, status: classes.status })
    .from(classes)
    .where(eq(classes.accountId, accountId));
  const names = rows
    .filter(({ id }) => classIds.includes(id))
    .map(({ name, status }) => (status === 'RECYCLED' ? `${name}（在回收站）` : name))
    .sort(compareNames);
  const listed = names.slice(0, MOST_NAMED).join('、') + (names.length > MOST_NAMED ? `等 ${names.length} 个班级` : '');
  conflict(`删除的节次中还有课程：${listed}。请先调整这些班级的课表。`);
}
