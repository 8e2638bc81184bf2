import { and, eq, exists, inArray, isNull, lt, not, or, type SQL, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { concernedBy } from '#roster/service/in-charge.ts';
import { namesInClasses } from '#roster/service/students.ts';
import { students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { type ClassAction, gives } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import { forgetNotices, notify, renameNotices } from '#shell/service/notifications.ts';
import { followupEvents, followupStudents, followups } from './tables.ts';

/** Nobody is woken by a follow-up. */
const FIRST_HOUR = 7;

/**
 * Tells the creator once on the day that was set, and once more when it has passed. Once she has left the class, those in
 * charge of it hear of what she shared; what she kept to herself waits for her to come back. What fell due before somebody
 * was there to be told stays silent.
 */
export async function remindOfFollowups(db: Db, now = Date.now()) {
  const time = shanghaiTimeOf(now);
  if (Number(time.slice(11, 13)) < FIRST_HOUR) return;
  const today = time.slice(0, 10);
  await transaction(db, async (tx) => {
    await remind(tx, 'DUE', and(eq(followups.dueDate, today), isNull(followups.reminded)));
    const isNotTold = or(isNull(followups.reminded), eq(followups.reminded, 'DUE'));
    await remind(tx, 'OVERDUE', and(lt(followups.dueDate, today), isNotTold));
  });
}

const KINDS = {
  DUE: { event: 'REMINDED', title: '事项今天到期' },
  OVERDUE: { event: 'OVERDUE_REMINDER', title: '事项已逾期' },
} as const;

async function remind(db: Db, reminded: keyof typeof KINDS, isDue: ReturnType<typeof and>) {
  const isHeld = (action: ClassAction, isMeant?: SQL) =>
    exists(
      db
        .select({ userId: classAccess.userId })
        .from(classAccess)
        .where(and(eq(classAccess.classId, followups.classId), gives(action), isMeant)),
    );
  const stillTeaches = isHeld('STUDENT_REMIND', eq(classAccess.userId, followups.createdBy));
  const isInherited = and(
    eq(followups.isShared, true),
    reminded === 'DUE' ? undefined : eq(followups.reminded, 'DUE'),
    isHeld('CLASS_WORK_MANAGE'), // by nobody while the class lies in the recycle bin
  );
  const due = await db
    .update(followups)
    .set({ reminded })
    .where(and(eq(followups.status, 'IN_PROGRESS'), isDue, or(stillTeaches, isInherited)))
    .returning();
  if (due.length === 0) return;
  const { event, title } = KINDS[reminded];
  await db.insert(followupEvents).values(due.map(({ id }) => ({ followupId: id, type: event })));

  const ids = due.map(({ id }) => id);
  const names = await readNames(db, inArray(followupStudents.followupId, ids));
  for (const { id, classId, createdBy, isShared, description, dueDate } of due) {
    await notify(db, isShared ? await concernedBy(db, classId, createdBy) : [createdBy], {
      kind: 'followup',
      type: '系统',
      title: `${title}：${names.get(id)}`,
      content: description,
      payload: { followupId: id, classGroupId: classId },
      of: { classId },
      occasion: `followup:${id}:${dueDate}:${reminded}`,
    });
  }
}

/** Whom each is about, in words. */
async function readNames(db: Db, isMeant: SQL | undefined) {
  const rows = await db
    .select({
      followupId: followups.id,
      classId: followups.classId,
      students: sql<{ id: string; fullName: string }[]>`json_agg(json_build_object(
        'id', ${students.id}, 'fullName', ${students.fullName}) order by ${followupStudents.position})`,
    })
    .from(followupStudents)
    .innerJoin(followups, eq(followups.id, followupStudents.followupId))
    .innerJoin(students, eq(students.id, followupStudents.studentId))
    .where(isMeant)
    .groupBy(followups.id);
  const classIds = new Set(rows.map(({ classId }) => classId));
  const names = await namesInClasses(db, [...classIds], 'LAST_DIGITS');
  const inWords = ([first, ...others]: (typeof rows)[number]['students']) =>
    `${first && (names.get(first.id) ?? first.fullName)}${others.length > 0 ? ` 等 ${others.length + 1} 人` : ''}`;
  return new Map(rows.map((row) => [row.followupId, inWords(row.students)]));
}

/** Before students are deleted: notices about them alone go, the others name who is left. */
export async function forgetInReminders(db: Db, studentIds: string[]) {
  const isGone = inArray(followupStudents.studentId, studentIds);
  const theirs = await db.selectDistinct({ id: followupStudents.followupId }).from(followupStudents).where(isGone);
  const ids = theirs.map(({ id }) => id);
  const left = await readNames(db, and(inArray(followupStudents.followupId, ids), not(isGone)));
  await forgetNotices(
    db,
    ids.filter((id) => !left.has(id)),
  );
  for (const [id, names] of left) await renameNotices(db, id, names);
}
