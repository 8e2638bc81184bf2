import { and, asc, eq, getTableColumns, inArray, isNull, lt, ne, or, sql } from 'drizzle-orm';
import { DEFAULT_TABULAR_LIMITS } from '#roster/model/import/tabular-sheet.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import { takeRoomForRows } from '#service/daily-room.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import { keepNewest } from '#service/keep-newest.ts';
import type { AccountContext } from '#service/request-context.ts';
import { classAccess } from '#service/tables.ts';
import type { NewScoreImport, StagedScoreRow } from '../../contract/score-import.ts';
import { holdExam, type ReachedExam } from '../exams.ts';
import { ownDuties } from '../grade-duties.ts';
import { exams, scoreImportRows, scoreImports, scores } from '../tables.ts';
import { decideRows, type ImportFacts, type NamedClass, type RowDecision, summarize } from './decide-rows.ts';
import { writeScores } from './write-scores.ts';

/** A sheet has an import for each of its subjects, up to 14, and they are committed together; some try twice. */
const MOST_OPEN = 30;

/** A batch of rows on their way into one exam. Nothing of the scores changes before the commit. */
export async function createImport(db: Db, ctx: AccountContext, examId: string, source: NewScoreImport) {
  const exam = await holdExam(db, ctx, examId);
  if (exam.ownClasses.size === 0) fail(403, 'FORBIDDEN', `当前账号没有可以登记“${exam.subjectName}”成绩的班级`);
  const id = await insertRow(db, scoreImports, { ...source, examId, createdBy: ctx.user.id });
  const isOpen = isNull(scoreImports.committedAt);
  const own = { maker: scoreImports.createdBy, userId: ctx.user.id, isOpen, kept: MOST_OPEN };
  await keepNewest(db, scoreImports, own);
  return { id };
}

/** Only whoever began an import goes on with it. */
async function ownImport(db: Db, ctx: AccountContext, importId: string) {
  const [found] = await db
    .select({ ...getTableColumns(scoreImports), accountId: exams.accountId })
    .from(scoreImports)
    .innerJoin(exams, eq(exams.id, scoreImports.examId))
    .where(eq(scoreImports.id, importId));
  if (!found) return fail(404, 'SCORE_IMPORT_NOT_FOUND', '这次导入已过期，请重新开始导入');
  const isWithinReach = !ctx.confinedTo || ctx.confinedTo === found.accountId;
  return found.createdBy === ctx.user.id && isWithinReach
    ? found
    : fail(403, 'FORBIDDEN', '只有开始导入的人才能继续这次导入');
}

/** Adds rows, or replaces those with the same number. */
export async function stageRows(db: Db, ctx: AccountContext, importId: string, rows: StagedScoreRow[]) {
  const { committedAt } = await ownImport(db, ctx, importId);
  if (committedAt) conflict('这次导入已经完成，不能再添加成绩行');
  const staged = [...new Map(rows.map((row) => [row.rowNumber, { number: row.rowNumber, row }])).values()];
  const sent = JSON.stringify(staged);
  takeRoomForRows(ctx.user.id, sent.length);
  await db.execute(sql`
    insert into score_import_rows (import_id, row_number, content)
    select ${importId}, number, "row" from json_to_recordset(${sent}) as staged (number integer, "row" jsonb)
    on conflict (import_id, row_number) do update set content = excluded.content, action = null, errors = '{}'`);
  const { maxRowsPerSheet: most } = DEFAULT_TABULAR_LIMITS; // they may come in any number of requests
  if ((await db.$count(scoreImportRows, eq(scoreImportRows.importId, importId))) > most)
    fail(413, 'TOO_LARGE', `一次最多导入 ${most} 条成绩，请分批导入`);
}

const readRows = (db: Db, importId: string) =>
  db
    .select()
    .from(scoreImportRows)
    .where(eq(scoreImportRows.importId, importId))
    .orderBy(asc(scoreImportRows.rowNumber));

export async function listRowResults(db: Db, ctx: AccountContext, importId: string) {
  const { committedAt } = await ownImport(db, ctx, importId);
  const status = { CREATE: 'READY', UPDATE: 'READY', SKIP: 'SKIPPED', REFUSE: 'CONFLICT' };
  return (await readRows(db, importId)).map(({ rowNumber, action, errors }) => ({
    rowNumber,
    action: action ?? '',
    status: action === null ? 'STAGED' : committedAt && status[action] === 'READY' ? 'APPLIED' : status[action],
    errors,
  }));
}

/** Says what would become of each row. */
export async function precheckImport(db: Db, ctx: AccountContext, importId: string) {
  const { examId, committedAt } = await ownImport(db, ctx, importId);
  if (committedAt) conflict('这次导入已经完成，如需再次导入请重新开始');
  const exam = await holdExam(db, ctx, examId);
  const stored = await readRows(db, importId);
  const decisions = await decide(db, ctx, exam, stored);
  await storeDecisions(db, importId, stored, decisions);
  return summarize(decisions);
}

type StoredRow = typeof scoreImportRows.$inferSelect;

async function decide(db: Db, ctx: AccountContext, exam: ReachedExam, stored: StoredRow[]): Promise<RowDecision[]> {
  const rows = stored.map(({ content }) => content);
  return decideRows(rows, await readFacts(db, ctx, exam, rows));
}

async function readFacts(db: Db, ctx: AccountContext, exam: ReachedExam, rows: StagedScoreRow[]): Promise<ImportFacts> {
  const led = (await ownDuties(db, ctx)).filter(({ subjectName }) => subjectName === null);
  const named = new Set(rows.map(({ classGroupId }) => classGroupId));
  const reached = db
    .select({ id: classAccess.classId })
    .from(classAccess)
    .where(
      and(eq(classAccess.userId, ctx.user.id), ctx.confinedTo ? eq(classAccess.accountId, ctx.confinedTo) : undefined),
    );
  const known = await db
    .select({
      ...{ id: classes.id, name: classes.name, type: classes.type, status: classes.status },
      accountId: classes.accountId,
    })
    .from(classes)
    .where(and(or(eq(classes.accountId, ctx.account.id), inArray(classes.id, reached)), ne(classes.status, 'RECYCLED')))
    .for('share'); // students may enter them
  const found = known
    .filter(({ id }) => named.has(id))
    .map(
      ({ status, accountId, ...group }): NamedClass => ({
        ...group,
        isHere: accountId === ctx.account.id,
        isActive: status === 'ACTIVE',
        isOwn: exam.ownClasses.has(group.id),
        isLed: led.some(({ classId }) => classId === group.id),
      }),
    );
  const numbers = rows.map(({ identifiers }) => identifiers.schoolStudentNo);
  const listed = await db
    .select({
      id: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      classId: classes.id,
      className: classes.name,
      isArchived: sql<boolean>`${students.status} = 'ARCHIVED'`,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(
      and(
        eq(classes.accountId, ctx.account.id),
        eq(classMemberships.classType, 'CLASS'),
        ne(classMemberships.status, 'LEFT'),
        sql`(${classes.id} = any(${sql.param(found.map(({ id }) => id))}::uuid[])
          or (${students.studentNo} = any(${sql.param(numbers)}) and ${classMemberships.status} = 'ACTIVE'))`,
      ),
    );
  const onRecord = await db
    .select({ id: scores.id, studentId: scores.studentId, status: scores.status, version: scores.version })
    .from(scores)
    .where(eq(scores.examId, exam.id));
  return { fullScore: exam.fullScore, classes: found, students: listed, scores: onRecord };
}

/** Writes down what has changed since the last check. */
async function storeDecisions(db: Db, importId: string, stored: StoredRow[], decisions: RowDecision[]) {
  const changed = decisions.flatMap(({ action, errors }, index) => {
    const before = stored[index];
    const isSame = before?.action === action && before.errors.join() === errors.join();
    return isSame ? [] : { number: before?.rowNumber, action, errors };
  });
  if (changed.length === 0) return;
  await db.execute(sql`
    update score_import_rows set action = change.action, errors = change.errors
    from jsonb_to_recordset(${JSON.stringify(changed)}) as change (number integer, action text, errors text[])
    where import_id = ${importId} and row_number = change.number`);
}

/** Writes the scores that the rows allow. Each row is judged again: much may have changed since the precheck. */
export async function commitImport(db: Db, ctx: AccountContext, importId: string) {
  const { examId } = await ownImport(db, ctx, importId);
  // Two imports at once would each miss the students that the other one makes.
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(account_id::text)) from exams where id = ${examId}`);
  const { committedAt, applied, createdStudents, sourceFilename } = await ownImport(db, ctx, importId);
  if (committedAt) return { applied, createdStudents, alreadyCommitted: true };

  const exam = await holdExam(db, ctx, examId, 'ALONE');
  const stored = await readRows(db, importId);
  if (stored.length === 0) fail(409, 'SCORE_IMPORT_NOT_FOUND', '这次导入已过期，请重新开始导入');
  const decisions = await decide(db, ctx, exam, stored);
  const made = await writeScores(db, ctx, { examId, reason: `导入成绩：${sourceFilename}` }, decisions);
  await storeDecisions(db, importId, stored, decisions);
  const result = { applied: summarize(decisions).ready, createdStudents: made };
  await db
    .update(scoreImports)
    .set({ ...result, committedAt: new Date() })
    .where(eq(scoreImports.id, importId));
  await audit(db, ctx, { action: 'SCORES_IMPORTED', target: examId, details: { importId, ...result } });
  return { ...result, alreadyCommitted: false };
}

const DAY_MS = 86_400_000;

/** Sheets hold names and numbers: they go after a day. What was imported stays known by its batch. */
export async function forgetScoreSheets(db: Db) {
  const isOld = lt(scoreImports.createdAt, new Date(Date.now() - DAY_MS));
  await db.delete(scoreImports).where(and(isOld, isNull(scoreImports.committedAt)));
  const old = db.select({ id: scoreImports.id }).from(scoreImports).where(isOld);
  await db.delete(scoreImportRows).where(inArray(scoreImportRows.importId, old));
}
