import { and, eq, inArray, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { sortStudents } from '#roster/model/student-order.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { versionConflict } from '#service/versioned-update.ts';
import {
  ASSIGNMENT_STATES,
  type AssignmentState,
  type AssignmentStateResult,
  type ReviewTarget,
  type SubmissionPayload,
  type TaskSubmission,
} from '../../contract/checkin.ts';
import { claimPicture } from './pictures.ts';
import { assignmentStatus, isAsked, ofTaskAndStudent } from './student-states.ts';
import { assignmentStates, checkinSubmissions, checkinTasks, type TaskRow } from './tables.ts';
import { refuseState, statusOf } from './tasks.ts';

/** A row for each student who is asked, by number; or that of one student, asked or not. */
export async function listSubmissions(db: Db, taskId: string, studentId?: string): Promise<TaskSubmission[]> {
  const rows = await db
    .select({
      studentId: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      enrollmentType: students.enrollmentType,
      submission: checkinSubmissions,
      state: assignmentStates,
      assignmentStatus,
    })
    .from(checkinTasks)
    .innerJoin(classMemberships, eq(classMemberships.classId, checkinTasks.classId))
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .leftJoin(checkinSubmissions, ofTaskAndStudent(checkinSubmissions))
    .leftJoin(assignmentStates, ofTaskAndStudent(assignmentStates))
    .where(
      and(
        eq(checkinTasks.id, taskId),
        isAsked(checkinTasks.classId),
        studentId ? eq(students.id, studentId) : undefined,
      ),
    );
  return sortStudents(rows, 'STUDENT_NO', 'ASC').map(({ submission, state, ...row }) => ({
    taskId,
    studentId: row.studentId,
    student: { name: row.fullName, studentNo: row.studentNo, enrollmentType: row.enrollmentType },
    status: submission?.status ?? 'PENDING',
    submittedAt: submission && submission.status !== 'VOID' ? shanghaiTimeOf(submission.submittedAt) : null,
    payload: submission?.payload ?? null,
    feedback: submission?.feedback ?? null,
    version: submission?.version ?? 0,
    assignmentStatus: row.assignmentStatus ?? undefined,
    assignmentVersion: state?.version ?? 0,
    remark: state?.remark ?? null,
  }));
}

/** The row of a student who is asked; who has left the class, or is suspended, has none. */
export async function readSubmission(db: Db, taskId: string, studentId: string): Promise<TaskSubmission> {
  const [row] = await listSubmissions(db, taskId, studentId);
  return row ?? fail(404, 'STUDENT_NOT_FOUND', '学生已不在这个班级的名单中，请刷新后重试');
}

interface StudentRow {
  taskId: string;
  studentId: string;
  expectedVersion: number;
}

async function readExpected(db: Db, { taskId, studentId, expectedVersion }: StudentRow): Promise<TaskSubmission> {
  const present = await readSubmission(db, taskId, studentId);
  return present.version === expectedVersion ? present : versionConflict();
}

type StoredTable = typeof checkinSubmissions | typeof assignmentStates;

/** Writes what is kept of one student. Of two who write the first time at once, or who saw the same version, one wins. */
async function store<Table extends StoredTable>(
  db: Db,
  table: Table,
  { taskId, studentId, expectedVersion }: StudentRow,
  fields: Omit<Table['$inferInsert'], 'taskId' | 'studentId' | 'version'>,
): Promise<Table['$inferSelect']> {
  const change = { ...fields, updatedAt: new Date() };
  const [stored] = await db
    .insert(table as StoredTable)
    .values({ ...change, taskId, studentId } as never)
    .onConflictDoUpdate({
      target: [table.taskId, table.studentId],
      set: { ...change, version: sql`${table.version} + 1` },
      setWhere: eq(table.version, expectedVersion),
    })
    .returning();
  return stored?.version === expectedVersion + 1 ? stored : versionConflict();
}

/** Takes one of these marks away: the student stands as was handed in. */
async function dropMark(db: Db, { taskId, studentId }: StudentRow, marks: readonly AssignmentState[]) {
  const isOfRow = and(eq(assignmentStates.taskId, taskId), eq(assignmentStates.studentId, studentId));
  await db
    .update(assignmentStates)
    .set({ status: null })
    .where(and(isOfRow, inArray(assignmentStates.status, marks)));
}

/** A picture or text belongs to a task that asks for it; a chain check-in brings the student's place along. */
async function answerOf(db: Db, { mode }: TaskRow, payload: SubmissionPayload, { taskId, studentId }: StudentRow) {
  if (mode === 'TEXT' && !payload.text) fail(400, 'INVALID_INPUT', '请填写学生提交的文字内容。');
  if (mode === 'IMAGE' && !payload.assetRef) fail(400, 'INVALID_INPUT', '请选择学生提交的图片');
  const { text, assetRef, ...place } = payload;
  return {
    payload: { ...place, ...(mode === 'TEXT' && { text }), ...(mode === 'IMAGE' && { assetRef }) },
    pictureId: mode === 'IMAGE' && assetRef ? await claimPicture(db, assetRef, taskId, studentId) : null,
  };
}

/** Enters what a student has done, by the student's own hand or the teacher's. */
export async function recordSubmission(
  db: Db,
  task: TaskRow,
  row: StudentRow,
  payload: SubmissionPayload,
  isLate = false,
): Promise<TaskSubmission> {
  if (statusOf(task) !== 'IN_PROGRESS') refuseState();
  const present = await readExpected(db, row);
  if (present.status === 'APPROVED') conflict('这份提交已审核，不能再修改');
  await store(db, checkinSubmissions, row, {
    ...(await answerOf(db, task, payload, row)),
    status: 'SUBMITTED',
    submittedAt: new Date(),
    isLate,
    feedback: null,
  });
  // Marked before anything was there, as "not recorded" or "missing", the student stands as is handed in from then on.
  const isFirst = present.status === 'PENDING' || present.status === 'VOID';
  if (task.taskType === 'ASSIGNMENT') await dropMark(db, row, isFirst ? ['UNRECORDED', 'MISSING'] : ['UNRECORDED']);
  return readSubmission(db, task.id, row.studentId);
}

/** Takes a submission back, or judges it. What was handed in stays; a mark that says otherwise was made before. */
async function changeSubmission(
  db: Db,
  task: TaskRow,
  row: StudentRow,
  change: Pick<typeof checkinSubmissions.$inferInsert, 'status' | 'feedback'>,
): Promise<TaskSubmission> {
  if (task.lifecycleStatus !== 'PUBLISHED') refuseState();
  const { status, payload } = await readExpected(db, row);
  if (status !== 'SUBMITTED') conflict('这份提交的状态已变化，请刷新后重试');
  await store(db, checkinSubmissions, row, { payload: payload ?? {}, ...change });
  await dropMark(db, row, change.status === 'APPROVED' ? ['UNRECORDED', 'MISSING'] : ASSIGNMENT_STATES);
  return readSubmission(db, task.id, row.studentId);
}

export async function voidSubmission(db: Db, ctx: AccountContext, task: TaskRow, row: StudentRow, reason: string) {
  const voided = await changeSubmission(db, task, row, { status: 'VOID' });
  await audit(db, ctx, { action: 'SUBMISSION_VOIDED', target: row.studentId, reason, details: { taskId: task.id } });
  return voided;
}

export const judgeSubmission = (
  db: Db,
  task: TaskRow,
  row: StudentRow,
  { targetStatus, feedback = null }: { targetStatus: ReviewTarget; feedback?: string | null },
) => {
  if (targetStatus === 'REVISION_REQUIRED' && !feedback) fail(400, 'INVALID_INPUT', '请填写订正建议');
  return changeSubmission(db, task, row, { status: targetStatus, feedback });
};

/** What the teacher has on record of a student. Without a state it is a note alone, and the student stands as before. */
export async function noteState(
  db: Db,
  task: TaskRow,
  row: StudentRow,
  { targetStatus, remark }: { targetStatus?: AssignmentState; remark?: string | null },
): Promise<Partial<AssignmentStateResult>> {
  if (task.lifecycleStatus !== 'PUBLISHED') refuseState();
  if (task.isChain && targetStatus) conflict('打卡只统计学生的确认，请刷新后重试');
  await readSubmission(db, task.id, row.studentId);
  const noted = { remark: remark || null, ...(targetStatus && { status: targetStatus }) };
  await store(db, assignmentStates, row, noted);
  const saved = await readSubmission(db, task.id, row.studentId);
  return { version: saved.assignmentVersion, status: saved.assignmentStatus, remark: saved.remark };
}
