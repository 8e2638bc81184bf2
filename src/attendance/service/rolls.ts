import { and, eq, sql } from 'drizzle-orm';
import { todayIn } from '#core/service/catalogue.ts';
import { sortStudents } from '#roster/model/student-order.ts';
import { clubNames } from '#roster/service/club-names.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { AttendanceBatch } from '../contract.ts';
import { attendanceRecords } from './tables.ts';

export interface Roll {
  classId: string;
  date: string;
  sessionKey: string;
}

/**
 * One row for each student, by number. Once somebody has called this roll it lists those who have a record, and until the
 * day is over the others, too: who joined the class later, or was on long leave then, isn't missing there.
 */
export async function readRoll(
  db: Db,
  { account }: { account: Pick<AccountContext['account'], 'timeZone'> },
  { classId, date, sessionKey }: Roll,
) {
  const member = db
    .select({ studentId: classMemberships.studentId })
    .from(classMemberships)
    .where(isInClass(classId))
    .as('member');
  const record = db
    .select()
    .from(attendanceRecords)
    .where(
      and(
        eq(attendanceRecords.classId, classId),
        eq(attendanceRecords.date, date),
        eq(attendanceRecords.sessionKey, sessionKey),
      ),
    )
    .as('record');
  const rows = await db
    .select({
      studentId: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      gender: students.gender,
      ownTags: students.clubTags,
      clubNames,
      enrollmentStatus: students.enrollmentStatus,
      memberId: member.studentId,
      record: {
        id: record.id,
        status: record.status,
        version: record.version,
        note: record.note,
        enrollmentStatus: record.enrollmentStatus,
      },
    })
    .from(member)
    .fullJoin(record, eq(record.studentId, member.studentId))
    .innerJoin(students, eq(students.id, sql`coalesce(${member.studentId}, ${record.studentId})`));

  const wasCalled = rows.some((row) => row.record);
  const isOver = date < todayIn(account.timeZone);
  const listed = wasCalled && isOver ? rows.filter(({ record }) => record) : rows;
  return sortStudents(listed, 'STUDENT_NO', 'ASC').map(({ record, ownTags, clubNames, memberId, ...student }) => ({
    ...student,
    /** The mark stands, but nobody can change it any more. */
    hasLeft: memberId === null,
    recordId: record?.id ?? null,
    status: record?.status ?? ('UNKNOWN' as const),
    version: record?.version ?? 0,
    note: record?.note ?? null,
    enrollmentStatus: record ? record.enrollmentStatus : student.enrollmentStatus,
    clubTags: [...new Set([...clubNames, ...ownTags])],
  }));
}

/**
 * Stores the marks of one roll, all of them or none. A mark that is stored already changes nothing, so a save whose
 * answer was lost can be sent again. Rows are taken in the order of their students: in any other, two teachers who save
 * at once could wait for each other.
 */
export async function saveRoll(db: Db, { user }: AccountContext, { classId, date, sessionKey, rows }: AttendanceBatch) {
  const marks = rows.map((row) => ({ ...row, note: row.note || null }));
  const sent = sql`jsonb_to_recordset(${JSON.stringify(marks)})
    as sent ("studentId" uuid, status text, "expectedVersion" integer, note text)`;
  const joinMember = sql`left join class_memberships member
    on member.class_id = ${classId} and member.student_id = sent."studentId" and member.status = 'ACTIVE'`;
  const joinRecord = sql`left join attendance_records record on record.class_id = ${classId}
    and record.attendance_date = ${date} and record.session_key = ${sessionKey} and record.student_id = sent."studentId"`;
  const differs = sql`(record.status, record.note) is distinct from (sent.status, sent.note)`;

  await db.execute(sql`
    insert into attendance_records as stored
      (class_id, attendance_date, session_key, student_id, status, note, enrollment_status, version, recorded_by)
    select ${classId}, ${date}, ${sessionKey}, student.id, sent.status, sent.note, student.enrollment_status,
      sent."expectedVersion" + 1, ${user.id}
    from ${sent} ${joinMember} ${joinRecord}
    join students student on student.id = member.student_id
    where ${differs} and coalesce(record.version, 0) = sent."expectedVersion" and record.status is distinct from 'VOID'
    order by student.id
    on conflict (class_id, attendance_date, session_key, student_id) do update set
      status = excluded.status, note = excluded.note, version = excluded.version, recorded_by = excluded.recorded_by,
      updated_at = now()
    where stored.version = excluded.version - 1`);

  // Whatever is not stored as it was sent has been refused, here or by who was first.
  const { rows: refused } = await db.execute<{ isClosed: boolean }>(sql`
    select member.id is null or record.status = 'VOID' as "isClosed"
    from ${sent} ${joinMember} ${joinRecord} where ${differs}`);
  if (refused.some(({ isClosed }) => isClosed)) {
    conflict('有学生已不在班级，或其记录已作废，请重新加载');
  }
  if (refused.length > 0) versionConflict();
  return { count: rows.length };
}

/** The record stays, but counts no more. */
export async function voidRecord(
  db: Db,
  ctx: AccountContext,
  recordId: string,
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
) {
  const [record] = await db
    .select({ classId: attendanceRecords.classId, status: attendanceRecords.status })
    .from(attendanceRecords)
    .where(eq(attendanceRecords.id, recordId));
  if (!record) return fail(404, 'NOT_FOUND', '没有找到这条考勤记录');
  await demand(db, ctx, 'ATTENDANCE_MANAGE', record);
  if (record.status === 'VOID') conflict('这条考勤记录已经作废');
  await updateVersioned(db, attendanceRecords, recordId, expectedVersion, { status: 'VOID', updatedAt: new Date() });
  await audit(db, ctx, { action: 'ATTENDANCE_VOIDED', target: recordId, reason });
}
