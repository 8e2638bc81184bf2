import { and, desc, eq, inArray, notInArray, or, type SQL, sql } from 'drizzle-orm';
import { todayIn } from '#core/service/catalogue.ts';
import { users } from '#core/service/tables.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { demandInClass } from '#roster/service/in-class.ts';
import { namesInClasses } from '#roster/service/students.ts';
import { students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can, demand } from '#service/rights.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type {
  FollowupEvent,
  FollowupStatus,
  FollowupStudent,
  FollowupStudentsChange,
  FollowupTransitionBody,
  NewFollowup,
  StudentFollowup,
} from '../../contract/followups.ts';
import { dottedDate } from '../../model/followups.ts';
import { type EventPayload, type EventType, followupEvents, followupStudents, followups } from './tables.ts';

type FollowupRow = typeof followups.$inferSelect;

/**
 * The follow-ups of a class that the asker may see, for whatever reads them. Refuses who may not work with them; a private
 * one is its creator's alone: for others it does not exist.
 */
export async function visibleFollowups(db: Db, ctx: AccountContext, classId: string) {
  await demand(db, ctx, 'FOLLOWUP_MANAGE', { classId });
  return and(eq(followups.classId, classId), or(eq(followups.isShared, true), eq(followups.createdBy, ctx.user.id)));
}

/** Its creator changes it, and a shared one the leaders of the class too. */
const mayEdit = ({ user }: AccountContext, { createdBy, isShared }: FollowupRow, leads: boolean) =>
  createdBy === user.id || (isShared && leads);

const leadsClass = (db: Db, ctx: AccountContext, classId: string) => can(db, ctx, 'CLASS_WORK_MANAGE', { classId });

export async function listFollowups(db: Db, ctx: AccountContext, classId: string, status?: FollowupStatus) {
  const isVisible = await visibleFollowups(db, ctx, classId);
  return readFollowups(db, ctx, classId, and(status && eq(followups.status, status), isVisible));
}

async function readFollowups(db: Db, ctx: AccountContext, classId: string, where?: SQL): Promise<StudentFollowup[]> {
  const linked = sql<FollowupStudent[]>`(
    select json_agg(json_build_object(
      'studentId', student.id, 'fullName', student.full_name, 'studentNo', student.student_no) order by position)
    from followup_students link join students student on student.id = link.student_id
    where link.followup_id = followups.id)`;
  const rows = await db
    .select({ row: followups, students: linked })
    .from(followups)
    .where(and(eq(followups.classId, classId), where))
    .orderBy(desc(followups.updatedAt), followups.id);
  if (rows.length === 0) return [];
  const leads = await leadsClass(db, ctx, classId);
  const names = await namesInClasses(db, [classId], 'LAST_DIGITS');
  const called = ({ fullName, ...student }: FollowupStudent) => ({
    ...student,
    fullName: names.get(student.studentId) ?? fullName,
  });
  return rows.map(({ row, students: [main, ...others] }) => ({
    ...called(main as FollowupStudent),
    id: row.id,
    status: row.status,
    description: row.description,
    tag: row.tag,
    dueDate: row.dueDate,
    remindOnDue: row.dueDate !== null,
    sharedWithClass: row.isShared,
    canEdit: mayEdit(ctx, row, leads),
    version: row.version,
    studentIds: [main, ...others].map((student) => student?.studentId as string),
    students: [main as FollowupStudent, ...others].map(called),
    createdAt: row.createdAt.toISOString(),
    updatedAt: row.updatedAt.toISOString(),
    closedAt: row.closedAt?.toISOString() ?? null,
  }));
}

async function readFollowup(db: Db, ctx: AccountContext, { id, classId }: Pick<FollowupRow, 'id' | 'classId'>) {
  return (await readFollowups(db, ctx, classId, eq(followups.id, id)))[0];
}

/** The follow-up for somebody who may see it. */
async function findFollowup(db: Db, ctx: AccountContext, id: string): Promise<FollowupRow> {
  const [row] = await db.select().from(followups).where(eq(followups.id, id));
  const missing = () => notFound('事项');
  if (!row) return missing();
  await demand(db, ctx, 'FOLLOWUP_MANAGE', { classId: row.classId });
  return row.isShared || row.createdBy === ctx.user.id ? row : missing();
}

/** Newest first. */
export async function listEvents(db: Db, ctx: AccountContext, id: string): Promise<FollowupEvent[]> {
  await findFollowup(db, ctx, id);
  const rows = await db
    .select({ event: followupEvents, actor: users.displayName })
    .from(followupEvents)
    .leftJoin(users, eq(users.id, followupEvents.actorId))
    .where(eq(followupEvents.followupId, id))
    .orderBy(desc(followupEvents.id));
  const mentioned = rows.flatMap(({ event }) => [...(event.payload?.added ?? []), ...(event.payload?.removed ?? [])]);
  const names = await namesOf(db, mentioned);
  return rows.map(({ event, actor }) => ({
    id: String(event.id),
    eventType: event.type,
    createdAt: shanghaiTimeOf(event.createdAt),
    actorDisplayName: actor ?? '系统',
    ...(event.payload && { payload: inWords(event.payload, names) }),
  }));
}

async function namesOf(db: Db, studentIds: string[]): Promise<Map<string, string>> {
  if (studentIds.length === 0) return new Map();
  const rows = await db
    .select({ id: students.id, name: students.fullName })
    .from(students)
    .where(inArray(students.id, studentIds));
  return new Map(rows.map(({ id, name }) => [id, name]));
}

function inWords({ added, removed, ...texts }: EventPayload, names: Map<string, string>) {
  const changes = { 新增: added, 移除: removed };
  const note = Object.entries(changes)
    .filter(([, ids]) => ids?.length)
    .map(([word, ids]) => `${word}：${ids?.map((id) => names.get(id) ?? '已删除的学生').join('、')}`)
    .join('；');
  return note ? { ...texts, note } : texts;
}

const addEvent = (db: Db, ctx: AccountContext, followupId: string, type: EventType, payload?: EventPayload) =>
  db.insert(followupEvents).values({ followupId, type, payload, actorId: ctx.user.id });

/** Links these students in their order. Who was linked before keeps the date since when, and gets her new place. */
async function linkStudents(db: Db, followupId: string, studentIds: string[]) {
  await db
    .insert(followupStudents)
    .values(studentIds.map((studentId, position) => ({ followupId, studentId, position })))
    .onConflictDoUpdate({
      target: [followupStudents.followupId, followupStudents.studentId],
      set: { position: sql`excluded.position` },
    });
}

export async function createFollowup(db: Db, ctx: AccountContext, { studentIds, ...draft }: NewFollowup) {
  const { classId, description, tag, dueDate, sharedWithClass: isShared } = draft;
  await demandInClass(db, classId, studentIds);
  const id = await insertRow(db, followups, { classId, description, tag, dueDate, isShared, createdBy: ctx.user.id });
  await linkStudents(db, id, studentIds);
  await addEvent(db, ctx, id, 'CREATED');
  return readFollowup(db, ctx, { id, classId });
}

/** The follow-up for somebody who may change it, as long as it is what they saw. */
async function openForChange(db: Db, ctx: AccountContext, id: string, expectedVersion: number) {
  const row = await findFollowup(db, ctx, id);
  if (!mayEdit(ctx, row, await leadsClass(db, ctx, row.classId))) fail(403, 'FORBIDDEN', '只有创建者可以修改这件事项');
  return row.version === expectedVersion ? row : versionConflict();
}

async function save(db: Db, ctx: AccountContext, { id, version }: FollowupRow, change: Partial<FollowupRow>) {
  return readFollowup(db, ctx, await updateVersioned(db, followups, id, version, { ...change, updatedAt: new Date() }));
}

export async function moveFollowup(db: Db, ctx: AccountContext, id: string, body: FollowupTransitionBody) {
  const row = await openForChange(db, ctx, id, body.expectedVersion);
  if (row.status === body.targetStatus) conflict(row.status === 'DONE' ? '事项已经完成' : '事项正在进行中');
  if (body.targetStatus === 'DONE') {
    await addEvent(db, ctx, id, 'COMPLETED', { summary: body.summary });
    return save(db, ctx, row, { status: 'DONE', closedAt: new Date() });
  }
  await addEvent(db, ctx, id, 'REOPENED', { reason: body.reopenReason });
  const isAhead = row.dueDate !== null && row.dueDate >= todayIn(ctx.account.timeZone);
  const dueDate = body.dueDate ?? (isAhead ? row.dueDate : null);
  const reopened = { status: 'IN_PROGRESS', closedAt: null } as const;
  if (dueDate === row.dueDate) return save(db, ctx, row, reopened);
  if (row.dueDate) await addEvent(db, ctx, id, 'REMINDER_INVALIDATED', { note: `原定 ${dottedDate(row.dueDate)}` });
  return save(db, ctx, row, { ...reopened, dueDate, reminded: null });
}

export async function addNote(
  db: Db,
  ctx: AccountContext,
  id: string,
  { expectedVersion, note }: { expectedVersion: number; note: string },
) {
  const row = await openForChange(db, ctx, id, expectedVersion);
  if (row.status === 'DONE') conflict('事项已经完成，请先重新打开');
  await addEvent(db, ctx, id, 'NOTE', { note });
  return save(db, ctx, row, {});
}

export async function changeStudents(
  db: Db,
  ctx: AccountContext,
  id: string,
  { expectedVersion, studentIds }: FollowupStudentsChange,
) {
  const row = await openForChange(db, ctx, id, expectedVersion);
  if (row.status === 'DONE') conflict('事项已经完成，请先重新打开');
  const linked = await db
    .select({ studentId: followupStudents.studentId })
    .from(followupStudents)
    .where(eq(followupStudents.followupId, id));
  const before = linked.map(({ studentId }) => studentId);
  const added = studentIds.filter((studentId) => !before.includes(studentId));
  const removed = before.filter((studentId) => !studentIds.includes(studentId));
  await demandInClass(db, row.classId, added); // who has left the class since may stay linked
  await linkStudents(db, id, studentIds);
  await db
    .delete(followupStudents)
    .where(and(eq(followupStudents.followupId, id), notInArray(followupStudents.studentId, studentIds)));
  await addEvent(db, ctx, id, 'MEMBERS_UPDATED', { added, removed });
  return save(db, ctx, row, {});
}
