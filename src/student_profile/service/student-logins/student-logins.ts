/*
 * Makes, resets and checks the logins of students. A login consists of a user, a login identity
 * holding the alias, and a row here tying the user to the student; loginRows joins them for both
 * the teacher's view and the sign-in. Issuing sets a temporary password and the flag that it must
 * be changed. Signing in with it clears the hash, so it can't be used again, and the caller has to
 * see to it that a new password is set.
 */
import { randomInt } from 'node:crypto';
import { hash } from '@node-rs/argon2';
import { and, eq, inArray } from 'drizzle-orm';
import { integer, pgTable, uuid } from 'drizzle-orm/pg-core';
import type { Asker } from '#core/service/asker.ts';
import { passwordMatches } from '#core/service/password.ts';
import { drawCode } from '#core/service/registration.ts';
import { endSessions } from '#core/service/sessions.ts';
import { loginIdentities, users } from '#core/service/tables.ts';
import { countSignIn } from '#core/service/wrong-passwords.ts';
import { students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { transaction } from '#service/database/transaction.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import type { IssuedStudentCredential, StudentCredentialState } from '../../contract/student-credentials.ts';

const STUDENT_ALIAS = 'STUDENT_ALIAS';

/**
 * The student is the primary key, so a student has at most one login.
 */
const studentLogins = pgTable('student_logins', {
  studentId: uuid('student_id').primaryKey(),
  userId: integer('user_id').notNull(),
});

/** Students who can sign in, each with the user and the alias for it. */
const loginRows = (db: Db) =>
  db
    .select({
      userId: users.id,
      alias: loginIdentities.subject,
      passwordHash: users.passwordHash,
      mustChangePassword: users.mustChangePassword,
      fullName: students.fullName,
      isArchived: eq(students.status, 'ARCHIVED').mapWith(Boolean),
    })
    .from(studentLogins)
    .innerJoin(students, eq(students.id, studentLogins.studentId))
    .innerJoin(users, eq(users.id, studentLogins.userId))
    .innerJoin(loginIdentities, and(eq(loginIdentities.userId, users.id), eq(loginIdentities.kind, STUDENT_ALIAS)))
    .$dynamic();

/**
 * The flag and the hash together tell the state. Both set means a temporary password is waiting;
 * the flag without a hash means it has been used but no own password chosen yet. A student without
 * a login gets null and false.
 */
export async function loginState(db: Db, studentId: string): Promise<StudentCredentialState> {
  const [login] = await loginRows(db).where(eq(studentLogins.studentId, studentId));
  return {
    loginAlias: login?.alias ?? null,
    temporaryPasswordAvailable: Boolean(login?.mustChangePassword && login.passwordHash),
  };
}

/** Gives the student a login or resets it: the old password and everything opened with it are worthless from now on. */
export async function issueLogin(db: Db, ctx: AccountContext, studentId: string): Promise<IssuedStudentCredential> {
  const temporaryPassword = drawCode();
  // Argon2 is slow on purpose, so the hash is made before the transaction and the student's row
  // isn't locked meanwhile.
  const passwordHash = await hash(temporaryPassword);
  return transaction(db, async (tx) => {
    // The lock makes two issues for the same student wait for each other. Without it both could
    // find no login and both try to make one.
    const [student] = await tx.select().from(students).where(eq(students.id, studentId)).for('update');
    if (!student) return fail(404, 'STUDENT_NOT_FOUND', '没有找到这名学生，可能已被删除');
    if (student.status === 'ARCHIVED') conflict('学生已归档，不能签发登录凭证');
    const [present] = await loginRows(tx).where(eq(studentLogins.studentId, studentId));
    const { userId, alias } = present ?? (await makeLogin(tx, student));
    await tx.update(users).set({ passwordHash, mustChangePassword: true }).where(eq(users.id, userId));
    // A new password alone would leave sessions open that began with the old one.
    await endSessions(tx, userId);
    await audit(tx, ctx, { action: 'STUDENT_LOGIN_ISSUED', target: studentId });
    // The plain password leaves here once. Only its hash is stored, so it can't be shown again
    // later.
    return { loginAlias: alias, temporaryPassword };
  });
}

async function makeLogin(db: Db, { id: studentId, fullName }: typeof students.$inferSelect) {
  const userId = await insertRow(db, users, {
    kind: 'STUDENT',
    displayName: fullName,
    publicCode: drawCode(),
    registrationMethod: 'OTHER',
  });
  await db.insert(studentLogins).values({ studentId, userId });
  // Draws until an alias is free. A taken one inserts nothing and returns no row, so the loop goes
  // round again. The number is padded to eight digits: 4213 gives stu00004213.
  for (;;) {
    const alias = `stu${String(randomInt(1e8)).padStart(8, '0')}`;
    const identity = { userId, kind: STUDENT_ALIAS, subject: alias };
    const drawn = await db.insert(loginIdentities).values(identity).onConflictDoNothing().returning();
    if (drawn.length > 0) return { userId, alias };
  }
}

/**
 * Keeps the user's display name in step with the student. For a student without a login the
 * subquery is empty and nothing is updated.
 */
export async function renameLogin(db: Db, studentId: string, displayName: string) {
  const ofStudent = db
    .select({ id: studentLogins.userId })
    .from(studentLogins)
    .where(eq(studentLogins.studentId, studentId));
  await db.update(users).set({ displayName }).where(inArray(users.id, ofStudent));
}

/** The student behind alias and password. A temporary password works this once: then an own one has to be chosen. */
export async function studentOfPassword(db: Db, alias: string, password: string, asker: Asker) {
  // Aliases are stored in lower case, so " STU00004213 " finds stu00004213.
  const identity = { kind: STUDENT_ALIAS, subject: alias.trim().toLowerCase() };
  // The attempt is counted before the password is looked at, and wasRight is called only after it
  // has matched.
  const wasRight = await countSignIn(db, identity, asker);
  const [login] = await loginRows(db).where(eq(loginIdentities.subject, identity.subject));
  const isRight = await passwordMatches(login?.passwordHash, password);
  // An unknown alias, a used temporary password and a wrong one get the same answer, so it doesn't
  // tell which aliases exist.
  if (!login?.passwordHash || !isRight) return fail(401, 'CREDENTIALS_WRONG', '账号或密码不正确');
  await wasRight();
  // Comes after the password check, so only someone who knows the password learns that the account
  // rests. It comes before the clearing below, so a temporary password isn't spent on a refused
  // sign-in.
  if (login.isArchived) fail(403, 'ACCOUNT_RESTING', '账号已停用，请联系班主任');
  const { userId, fullName, mustChangePassword } = login;
  if (mustChangePassword) {
    // The old hash in the condition lets one of two simultaneous sign-ins win: the second finds
    // the hash gone, updates no row and is refused.
    const used = await db
      .update(users)
      .set({ passwordHash: null })
      .where(and(eq(users.id, userId), eq(users.passwordHash, login.passwordHash)))
      .returning({ id: users.id });
    if (used.length === 0) fail(401, 'CREDENTIALS_WRONG', '账号或密码不正确');
  }
  return { userId, fullName, mustChangePassword };
}
