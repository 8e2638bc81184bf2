import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import { normalizeStudentName, normalizeStudentNo } from '#roster/model/import/cell-values.ts';
import type { Db } from '#service/database/db.ts';
import { TOTAL_ITEM } from '../../contract/exams.ts';
import { isWritten, type RowDecision } from './decide-rows.ts';

/**
 * Carries out what was decided, with a handful of statements however long the sheet is: the rows travel as JSON. Answers
 * how many students were made.
 */
export async function writeScores(
  db: Db,
  ctx: { account: { id: string }; user: { id: number } },
  { examId, reason }: { examId: string; reason: string },
  decisions: readonly RowDecision[],
): Promise<number> {
  const written = decisions.filter(isWritten).map(({ row, className, record, studentId }) => ({
    id: record?.id ?? randomUUID(),
    studentId: studentId ?? randomUUID(),
    isNewStudent: !studentId,
    studentNo: normalizeStudentNo(row.identifiers.schoolStudentNo),
    fullName: normalizeStudentName(row.fullName),
    classId: row.classGroupId,
    className,
    status: row.scoreStatus,
    raw: row.scores.raw,
    version: record?.version ?? 0,
  }));
  const newcomers = written.filter(({ isNewStudent }) => isNewStudent);
  if (newcomers.length > 0) {
    const listed = JSON.stringify(newcomers);
    await db.execute(sql`
      insert into students (id, account_id, student_no, full_name, enrollment_status, status)
      select "studentId", ${ctx.account.id}, "studentNo", "fullName", 'ATTENDING', 'PROVISIONAL'
      from json_to_recordset(${listed}) as newcomer ("studentId" uuid, "studentNo" text, "fullName" text)`);
    await db.execute(sql`
      insert into class_memberships (class_id, class_type, student_id)
      select "classId", 'CLASS', "studentId"
      from json_to_recordset(${listed}) as newcomer ("studentId" uuid, "classId" uuid)`);
  }

  const rows = sql`json_to_recordset(${JSON.stringify(written)}) as written (
    id uuid, "studentId" uuid, "classId" uuid, "className" text, status text, raw double precision, version integer)`;
  await db.execute(sql`
    insert into scores (id, exam_id, student_id, class_id, class_name, status, raw_score)
    select id, ${examId}, "studentId", "classId", "className", status, raw from ${rows}
    on conflict (exam_id, student_id) do update set
      status = excluded.status, raw_score = excluded.raw_score, version = scores.version + 1, updated_at = now()`);
  // The school office tells one number: it is the score of the one item of an exam that is scored as a whole.
  await db.execute(sql`
    insert into score_items (score_id, code, score)
    select id, ${TOTAL_ITEM}, raw from ${rows}
    where raw is not null and array(select code from exam_items where exam_id = ${examId}) = array[${TOTAL_ITEM}]`);
  await db.execute(sql`
    insert into score_revisions (score_id, version_before, version_after, state_before, state_after, reason, revised_by)
    select id, version, version + 1, case when version > 0 then jsonb_build_object('status', 'MISSING') end,
      jsonb_build_object('status', status, 'rawScore', raw), ${reason}, ${ctx.user.id}
    from ${rows}`);
  return newcomers.length;
}
