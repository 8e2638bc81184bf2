/*
 * Lists, adds and archives the subjects of a school or personal account. Rows are chosen within
 * the account of the request, and both writing endpoints ask for SCHOOL_MANAGE. Deleting only sets
 * the status to ARCHIVED, so adding first looks for an archived row of the same name and revives
 * it under its old id instead of making a second one.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import * as z from 'zod/mini';
import { SUBJECT_IN_USE } from '#core/classes/subject-catalogue.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { inAccount, perhapsOfClass } from '#service/endpoint-options.ts';
import { fail, notFound } from '#service/fail.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { subjects } from './tables.ts';

const SUBJECTS = '/api/kelvo/v2/school-foundation/subjects';

const newSubject = z.object({
  code: trimmedText(100),
  name: trimmedText(100),
  shortName: z.nullable(trimmedText(100)),
});
const subjectRemoval = z.object({
  expectedVersion: z.int(),
  reason: trimmedText(500),
  /** Without it nothing is deleted that teachers or students have duties for. */
  evenIfUsed: z.optional(z.boolean()),
});

const shown = {
  id: subjects.id,
  code: subjects.code,
  name: subjects.name,
  shortName: subjects.shortName,
  version: subjects.version,
};

export function subjectEndpoints(api: Api) {
  api.get(SUBJECTS, perhapsOfClass, ({ db, ctx }) =>
    db
      .select(shown)
      .from(subjects)
      .where(and(eq(subjects.accountId, ctx.account.id), eq(subjects.status, 'ACTIVE')))
      .orderBy(asc(subjects.sequence), asc(subjects.name)),
  );
  api.post(SUBJECTS, { ...inAccount('SCHOOL_MANAGE'), body: newSubject }, ({ db, ctx, body }) =>
    addSubject(db, ctx.account.id, body),
  );
  api.delete(
    `${SUBJECTS}/:subjectId`,
    { ...inAccount('SCHOOL_MANAGE'), params: z.object({ subjectId: z.uuid() }), body: subjectRemoval },
    async ({ db, ctx, params: { subjectId }, body: { expectedVersion, reason, evenIfUsed } }) => {
      // The two calls further down, isInUse and updateVersioned, get the subject's id without the
      // account. This check is what ties the id to the account, so it must stay ahead of them.
      const isOwn = and(eq(subjects.id, subjectId), eq(subjects.accountId, ctx.account.id));
      if ((await db.$count(subjects, isOwn)) === 0) notFound('学科');
      if (!evenIfUsed && (await isInUse(db, subjectId))) {
        fail(
          409,
          SUBJECT_IN_USE,
          '有任教关系或科代表正在使用这个学科。删除后，已有的安排不变，新的安排不能再选这个学科。',
        );
      }
      // Lessons and grades may name it: it leaves the list, and the row stays.
      await updateVersioned(db, subjects, subjectId, expectedVersion, { status: 'ARCHIVED' });
      // Comes after the update, so an update that throws leaves no audit entry.
      await audit(db, ctx, { action: 'SUBJECT_ARCHIVED', target: subjectId, reason });
    },
  );
}

/**
 * Only present duties count: an assignment that has ended, a staff row that is not ACTIVE and a
 * revoked grant do not stand in the way.
 */
async function isInUse(db: Db, subjectId: string): Promise<boolean> {
  const { rows } = await db.execute(sql`
    select 1 where exists (select from teaching_assignments where subject_id = ${subjectId} and ended_at is null)
      or exists (select from class_staff where subject_id = ${subjectId} and status = 'ACTIVE')
      or exists (select from cadre_grants where subject_id = ${subjectId} and revoked_at is null)`);
  return rows.length > 0;
}

/**
 * New subjects stand last. One that was deleted comes back, with all that names it: it is known by its code or by its name,
 * since pages make up a code for each subject that somebody types.
 */
async function addSubject(db: Db, accountId: string, subject: z.output<typeof newSubject>) {
  const isDeletedOne = and(
    eq(subjects.accountId, accountId),
    eq(subjects.status, 'ARCHIVED'),
    eq(subjects.name, subject.name),
  );
  const [deleted] = await db
    .select({ code: subjects.code })
    .from(subjects)
    .where(isDeletedOne)
    .orderBy(asc(subjects.sequence))
    .limit(1);
  // The order of the spreads matters: the archived row's code replaces the one sent, so that the
  // insert runs into that row. With an archived 'S1' named Art, a request for 'X9' named Art is
  // written as 'S1'. Without such a row `deleted` is undefined and the code sent stands.
  const row = {
    ...subject,
    ...deleted,
    sequence: (await db.$count(subjects, eq(subjects.accountId, accountId))) + 1,
    status: 'ACTIVE',
  };
  const [made] = await db
    .insert(subjects)
    .values({ ...row, accountId })
    .onConflictDoUpdate({
      target: [subjects.accountId, subjects.code],
      set: row,
      setWhere: eq(subjects.status, 'ARCHIVED'),
    })
    .returning(shown);
  // A code held by an active row is neither inserted nor, because of setWhere, updated. Nothing is
  // returned then.
  return made ?? fail(409, 'SUBJECT_EXISTS', '已有相同代码的学科');
}
