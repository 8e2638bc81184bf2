import { and, asc, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { account, perhapsOfClass } from '#service/endpoint-options.ts';
import { fail } from '#service/fail.ts';
import { demand, goIntoClass } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { subjects } from './tables.ts';

const SUBJECTS = '/api/kelvo/v2/school-foundation/subjects';

const newSubject = z.object({
  code: trimmedText(100),
  name: trimmedText(100),
  shortName: z.nullable(trimmedText(100)),
});
const subjectRemoval = z.object({ expectedVersion: z.int(), reason: trimmedText(500) });

const shown = {
  id: subjects.id,
  code: subjects.code,
  name: subjects.name,
  shortName: subjects.shortName,
  version: subjects.version,
};

export function subjectEndpoints(api: Api) {
  api.get(SUBJECTS, perhapsOfClass, async ({ db, ctx, query }) => {
    await goIntoClass(db, ctx, query);
    return db
      .select(shown)
      .from(subjects)
      .where(and(eq(subjects.accountId, ctx.account.id), eq(subjects.status, 'ACTIVE')))
      .orderBy(asc(subjects.sequence), asc(subjects.name));
  });
  api.post(SUBJECTS, { ...account, body: newSubject }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'SCHOOL_MANAGE');
    return addSubject(db, ctx.account.id, body);
  });
  api.delete(
    `${SUBJECTS}/:subjectId`,
    { ...account, params: z.object({ subjectId: z.uuid() }), body: subjectRemoval },
    async ({ db, ctx, params: { subjectId }, body: { expectedVersion, reason } }) => {
      await demand(db, ctx, 'SCHOOL_MANAGE');
      const isOwn = and(eq(subjects.id, subjectId), eq(subjects.accountId, ctx.account.id));
      if ((await db.$count(subjects, isOwn)) === 0) fail(404, 'NOT_FOUND', '学科不存在，可能已被删除');
      // Lessons and grades may name it: it leaves the list, and the row stays.
      await updateVersioned(db, subjects, subjectId, expectedVersion, { status: 'ARCHIVED' });
      await audit(db, ctx, { action: 'SUBJECT_ARCHIVED', target: subjectId, reason });
    },
  );
}

/** New subjects stand last. One that was deleted comes back under its code. */
async function addSubject(db: Db, accountId: string, subject: z.output<typeof newSubject>) {
  const row = {
    ...subject,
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
  return made ?? fail(409, 'SUBJECT_EXISTS', '已有相同代码的学科');
}
