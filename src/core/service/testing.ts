import type { Db } from '#service/database/db.ts';
import { registerTeacher } from './registration.ts';
import { foundSchool, joinSchool } from './schools.ts';
import { createSession, SESSION_COOKIE } from './sessions.ts';

let made = 0;

/** A registered teacher, signed in: send `cookie` with a request to act as them. `accountId` is the personal account. */
export async function buildTeacher(db: Db, { displayName = '林晓' } = {}) {
  made += 1;
  const phone = `139${String(made).padStart(8, '0')}`;
  const identity = { kind: 'PHONE', subject: phone };
  const { userId, accountId } = await registerTeacher(db, { identity, displayName, method: 'PHONE' });
  const { token } = await createSession(db, userId, {});
  return { userId, phone, accountId, cookie: `${SESSION_COOKIE}=${token}` };
}

export type BuiltTeacher = Awaited<ReturnType<typeof buildTeacher>>;

/** A school run by `admin`, with further teachers. */
export async function buildSchool(
  db: Db,
  { admin, teachers = [], name = '实验学校' }: { admin: BuiltTeacher; teachers?: BuiltTeacher[]; name?: string },
) {
  const school = await foundSchool(db, { name, creatorUserId: admin.userId });
  for (const { userId } of teachers) await joinSchool(db, school, userId);
  return school;
}
