import { and, asc, desc, eq, notInArray, sql } from 'drizzle-orm';
import { endConsoleSessions } from '#core/service/console-sessions.ts';
import { isAdministrator, isLastAdministrator } from '#core/service/operators.ts';
import { consoleMembers, users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { ConsoleRole } from '../../contract/access.ts';
import type { ConsoleMemberList } from '../../contract/management.ts';
import { contactsOf, masked, meant } from '../people/contacts.ts';

interface Search {
  query: string;
  limit: number;
  offset: number;
}

const isSearched = (query: string) => (query.trim() ? sql`${users.id} in ${meant(query, true)}` : undefined);

const person = { userId: users.id, displayName: users.displayName, avatarUrl: users.avatarUrl };

type Person = { userId: number; displayName: string; avatarUrl: string | null };

/** Adds phone and e-mail, masked: they only serve to tell people apart. */
async function withContacts<Row extends Person>(db: Db, rows: Row[]) {
  const contacts = await contactsOf(
    db,
    rows.map(({ userId }) => userId),
  );
  return rows.map((row) => {
    const { phone = '', email = '' } = masked(contacts.get(row.userId));
    return { ...row, avatarUrl: row.avatarUrl ?? '', accountLabel: phone, email };
  });
}

export async function listMembers(db: Db, { query, limit, offset }: Search): Promise<ConsoleMemberList> {
  const rows = await db
    .select({ ...person, role: consoleMembers.role, status: consoleMembers.status })
    .from(consoleMembers)
    .innerJoin(users, eq(users.id, consoleMembers.userId))
    .where(isSearched(query))
    .orderBy(asc(consoleMembers.createdAt), asc(users.id));
  const isOnlyOne = (await db.$count(consoleMembers, isAdministrator)) === 1;
  const members = (await withContacts(db, rows.slice(offset, offset + limit))).map((member) => ({
    ...member,
    protected: isOnlyOne && member.role === 'admin' && member.status === 'active',
  }));
  return { members, total: rows.length };
}

/** Teachers whom nobody has let into the console yet. */
const isCandidate = (db: Db) =>
  and(
    eq(users.kind, 'TEACHER'),
    eq(users.status, 'ACTIVE'),
    notInArray(users.id, db.select({ userId: consoleMembers.userId }).from(consoleMembers)),
  );

export async function listCandidates(db: Db, { query, limit, offset }: Search): Promise<ConsoleMemberList> {
  const isFound = and(isCandidate(db), isSearched(query));
  const rows = await db.select(person).from(users).where(isFound).orderBy(desc(users.id)).limit(limit).offset(offset);
  const members = (await withContacts(db, rows)).map((row) => ({ ...row, protected: false, status: 'active' }));
  return { members, total: await db.$count(users, isFound) };
}

export async function addMember(db: Db, { userId, role }: { userId: number; role: ConsoleRole }) {
  const [candidate] = await db
    .select(person)
    .from(users)
    .where(and(eq(users.id, userId), isCandidate(db)));
  if (!candidate) fail(409, 'NOT_A_CANDIDATE', '该账号已在后台，或已不能加入，请刷新后重试');
  const added = await db.insert(consoleMembers).values({ userId, role }).onConflictDoNothing().returning();
  if (added.length === 0) fail(409, 'NOT_A_CANDIDATE', '该账号已在后台，请刷新后重试');
}

const refuseLast = () => fail(409, 'LAST_ADMIN', '后台至少需要一位管理员，请先添加另一位管理员');
const refuseUnknown = () => fail(404, 'NOT_FOUND', '该账号已不在后台成员中');

export async function changeRole(db: Db, { userId, role }: { userId: number; role: ConsoleRole }) {
  if (role !== 'admin' && (await isLastAdministrator(db, userId))) refuseLast();
  const changed = await db.update(consoleMembers).set({ role }).where(eq(consoleMembers.userId, userId)).returning();
  if (changed.length === 0) refuseUnknown();
}

/** Her teaching account stays as it is. */
export async function removeMember(db: Db, userId: number) {
  if (await isLastAdministrator(db, userId)) refuseLast();
  const removed = await db.delete(consoleMembers).where(eq(consoleMembers.userId, userId)).returning();
  if (removed.length === 0) refuseUnknown();
  await endConsoleSessions(db, userId);
}
