/*
 * Says for each club route who may call it and with what body, and makes the rows that the
 * placeholders in the paths stand for. The names returned by `clubIds`, `clubId` and `advisorId`,
 * are the ones written after the colons, so a placeholder renamed in a path has to be renamed
 * there too.
 */
import { sql } from 'drizzle-orm';
import { classes, classMemberships, classStaff } from '#roster/service/tables.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';

const CLUBS = '/api/kelvo/v1/clubs';
const CLUB = `${CLUBS}/:clubId`;
const body = { expectedVersion: 1, reason: '测试权限' };
/**
 * A membership starts at version 1 and a change raises it, so 1 fits a row that was just inserted.
 */
const membership = { expectedMembershipVersion: 1, reason: '测试权限' };

export const clubAccess: AccessCases = {
  [`GET ${CLUBS}`]: { for: 'ANYONE' },
  [`POST ${CLUBS}`]: { for: 'ANYONE', body: { name: '新社团', code: null } },
  [`POST ${CLUB}/archive`]: { for: 'LEADERS', body },
  [`POST ${CLUB}/restore`]: { for: 'LEADERS', body },
  [`GET ${CLUB}/students`]: { for: 'TEACHERS' },
  [`POST ${CLUB}/students`]: { for: 'LEADERS', body: { studentId: ':studentId', reason: '测试权限' } },
  [`POST ${CLUB}/students/:studentId/archive`]: { for: 'LEADERS', body: membership },
  [`POST ${CLUB}/students/:studentId/restore`]: { for: 'LEADERS', body: membership },
  [`GET ${CLUB}/staff`]: { for: 'TEACHERS' },
  [`POST ${CLUB}/staff`]: { for: 'LEADERS', body: { userId: 1, role: 'CLUB_ADVISOR' } },
  [`POST ${CLUB}/staff/:advisorId/archive`]: { for: 'LEADERS', body },
};

/** A club with the student and the teachers of the class. */
export async function clubIds(db: Db, { accountId, classId, studentId }: MadeClass) {
  const clubId = await insertRow(db, classes, { accountId, type: 'CLUB', name: '合唱团', code: '2026-合唱团' });
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });
  // The club gets the class's teachers with the same roles. Rows with an end date are left out,
  // even if it lies ahead.
  await db.execute(sql`
    insert into ${classStaff} (class_id, user_id, role, duty, joined_account_id)
    select ${clubId}, user_id, role, duty, joined_account_id from ${classStaff}
    where class_id = ${classId} and status = 'ACTIVE' and valid_until is null`);
  // Needs a copied MEMBER row: a class with only its owner would leave `advisorId` undefined.
  const [advisor] = await db
    .select({ id: classStaff.id })
    .from(classStaff)
    .where(sql`class_id = ${clubId} and role = 'MEMBER'`);
  return { clubId, advisorId: advisor?.id as string };
}
