import { and, eq, inArray } from 'drizzle-orm';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, inNoAccount, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import { classAccess, documents } from '#service/tables.ts';
import type { PeriodDefinition } from '../contract.ts';
import { normalizePersonalTimetableEntry, type PersonalTimetableEntry } from '../model/personal-entry.ts';
import type { Places } from '../model/renumbering.ts';
import type { ReachedClasses } from './course-schools.ts';
import { homeAccounts, timetableClasses } from './tables.ts';

const KIND = 'PERSONAL_TIMETABLE';
const MOST_COURSES = 1_000;
const placeOf = (userId: number) => ({ kind: KIND, scopeId: String(userId) });

type Reader = Pick<DocumentContext, 'user'> & { confinedTo?: string | null };

/** A course as it is kept. One that was entered in a session of a school's own sign-on belongs to that school. */
type KeptCourse = PersonalTimetableEntry & { accountId?: string };

/** What was entered elsewhere stays out of a session that a school's sign-on has opened. */
async function withinReach(db: Db, { user, confinedTo }: Reader, entries: KeptCourse[]) {
  if (!confinedTo) return { reached: entries, others: [] };
  const accountOf = await courseAccounts(db, [{ userId: user.id, entries }]);
  const isReached = (entry: KeptCourse) => accountOf(user.id, entry) === confinedTo;
  return { reached: entries.filter(isReached), others: entries.filter((entry) => !isReached(entry)) };
}

/** A teacher has one, whatever account they work in. A class that she still has bears its present name. */
export async function getPersonalTimetable(db: Db, reader: Reader, classesNow: ReachedClasses) {
  const { user } = reader;
  const { version, body } = await getDocument<KeptCourse[]>(db, inNoAccount({ user }), placeOf(user.id));
  const { reached } = await withinReach(db, reader, body ?? []);
  const ownNames = await namesOfOwnClasses(db, user.id, reached);
  const entries = reached.map((entry) => {
    const name = classesNow.get(entry.classGroupId ?? '')?.name ?? ownNames.get(entry.timetableClassId ?? '');
    return name ? { ...entry, classNameSnapshot: name } : entry;
  });
  return { version, entries };
}

async function namesOfOwnClasses(db: Db, userId: number, entries: readonly KeptCourse[]) {
  if (!entries.some(({ timetableClassId }) => timetableClassId)) return new Map<string, string>();
  const rows = await db
    .select({ id: timetableClasses.id, name: timetableClasses.displayName })
    .from(timetableClasses)
    .where(eq(timetableClasses.ownerUserId, userId));
  return new Map(rows.map(({ id, name }) => [id, name]));
}

export async function savePersonalTimetable(
  db: Db,
  reader: Reader,
  sent: readonly unknown[],
  expectedVersion?: number,
) {
  if (sent.length > MOST_COURSES) {
    fail(400, 'INVALID_INPUT', `个人课表最多保存 ${MOST_COURSES} 条课程，请先删除不再需要的课程`);
  }
  const entries = sent.flatMap((entry) => normalizePersonalTimetableEntry(entry) ?? []);
  if (entries.length < sent.length) fail(400, 'INVALID_INPUT', '至少一条课程不符合要求，请检查类型、日期和时间。');
  if (new Set(entries.map(({ id }) => id)).size < entries.length) {
    fail(400, 'INVALID_INPUT', '每条课程必须使用不同 id。');
  }
  const { user, confinedTo } = reader;
  const { body } = await getDocument<KeptCourse[]>(db, inNoAccount({ user }), placeOf(user.id));
  const { others } = await withinReach(db, reader, body ?? []);
  const enteredIn = new Map(body?.map(({ id, accountId }) => [id, accountId]));
  const kept = entries.map((entry): KeptCourse => {
    const accountId = confinedTo ?? enteredIn.get(entry.id);
    return accountId ? { ...entry, accountId } : entry;
  });
  const version = await putDocument(db, inNoAccount({ user }), placeOf(user.id), [...others, ...kept], expectedVersion);
  return { version, entries };
}

export interface TeacherCourses {
  userId: number;
  entries: KeptCourse[];
}

/** Tells by whose lesson times and term a course goes: those of its class, else those of the teacher's school. */
export async function courseAccounts(db: Db, timetables: readonly TeacherCourses[]) {
  const classIds = new Set(
    timetables.flatMap(({ entries }) => entries.flatMap(({ classGroupId }) => classGroupId ?? [])),
  );
  const ofClasses = await db
    .select({ id: classes.id, accountId: classes.accountId })
    .from(classes)
    .where(inArray(classes.id, [...classIds]));
  const userIds = timetables.map(({ userId }) => userId);
  const homes = await db.select().from(homeAccounts).where(inArray(homeAccounts.userId, userIds));
  const ofClass = new Map(ofClasses.map(({ id, accountId }) => [id, accountId]));
  const homeOf = new Map(homes.map(({ userId, accountId }) => [userId, accountId]));
  return (userId: number, { classGroupId, accountId }: Pick<KeptCourse, 'classGroupId' | 'accountId'>) =>
    ofClass.get(classGroupId ?? '') ?? accountId ?? homeOf.get(userId);
}

interface HeldCourses extends TeacherCourses {
  /** Those that go by the account's periods. */
  ofAccount: ReadonlySet<KeptCourse>;
}

/** The timetables of all who may have courses in the account, held until the transaction ends. */
export async function holdPersonalTimetables(db: Db, accountId: string): Promise<HeldCourses[]> {
  const teaching = await db
    .selectDistinct({ userId: classAccess.userId })
    .from(classAccess)
    .where(eq(classAccess.accountId, accountId));
  const atHome = await db.select().from(homeAccounts).where(eq(homeAccounts.accountId, accountId));
  const userIds = new Set([...teaching, ...atHome].map(({ userId }) => String(userId)));
  const rows = await db
    .select({ userId: documents.scopeId, entries: documents.body })
    .from(documents)
    .where(and(eq(documents.kind, KIND), inArray(documents.scopeId, [...userIds])))
    .for('update');
  const timetables = rows.map(({ userId, entries }) => ({ userId: Number(userId), entries: entries as KeptCourse[] }));
  const accountOf = await courseAccounts(db, timetables);
  return timetables.map(({ userId, entries }) => {
    const ofAccount = entries.filter((entry) => entry.periodNo && accountOf(userId, entry) === accountId);
    return { userId, entries, ofAccount: new Set(ofAccount) };
  });
}

export async function movePersonalCourses(
  db: Db,
  ctx: DocumentContext,
  timetables: readonly HeldCourses[],
  places: Places,
  before: readonly PeriodDefinition[],
) {
  for (const { userId, entries, ofAccount } of timetables) {
    const moved = entries.map((entry) => (ofAccount.has(entry) ? movedEntry(entry, places, before) : entry));
    if (moved.every((entry, index) => entry === entries[index])) continue;
    await putDocument(db, inNoAccount(ctx), placeOf(userId), moved);
  }
}

/** A course whose period is gone keeps its time as its own. */
function movedEntry(entry: KeptCourse, places: Places, before: readonly PeriodDefinition[]): KeptCourse {
  const periodNo = places.get(entry.periodNo ?? 0);
  if (periodNo) return periodNo === entry.periodNo ? entry : { ...entry, periodNo };
  const gone = before.find((period) => period.periodNo === entry.periodNo);
  return gone ? { ...entry, periodNo: null, startTime: `${gone.startTime}:00`, endTime: `${gone.endTime}:00` } : entry;
}
