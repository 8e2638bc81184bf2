/*
 * Decides who sees a task collection and what the user is to it, and reads collections as a list
 * or whole. `isSeen` builds the condition that the list, the single read and `openCollection` all
 * put into their query, so an invisible collection looks the same as an absent one: a 404.
 * `standingsIn` turns the row's account and maker into standings, from which `collectionActions`
 * derives what is allowed. Only `openCollection` locks the row; changes start from it.
 */
import { and, asc, desc, eq, exists, or, type SQL, sql } from 'drizzle-orm';
import { keepsFile } from '#roster/service/student-rights.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can, isTaught, reachOf } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import type { TaskCollectionKind } from '../../contract/task-collections.ts';
import { taskCollectionEntries, taskCollectionParticipants, taskCollections } from '../tables.ts';
import { collectionActions, type Standing } from './collection-steps.ts';

/**
 * Their maker sees them, the school's administrators, and who teaches in the class that keeps the file of one of the
 * students: anybody can found a club and take them in.
 */
async function isSeen(db: Db, ctx: AccountContext): Promise<SQL | undefined> {
  const mayApprove = await can(db, ctx, 'SCHOOL_MANAGE');
  // Can't run by itself: it names the outer row's `taskCollections.id`, so it works only inside
  // `exists` in a query on that table.
  const taught = db
    .select({ one: sql`1` })
    .from(taskCollectionParticipants)
    .innerJoin(classMemberships, eq(classMemberships.studentId, taskCollectionParticipants.studentId))
    .innerJoin(classAccess, eq(classAccess.classId, classMemberships.classId))
    .where(
      and(
        eq(taskCollectionParticipants.collectionId, taskCollections.id),
        eq(classMemberships.status, 'ACTIVE'),
        keepsFile,
        isTaught,
        reachOf(ctx),
      ),
    );
  // An administrator sees all of the account's collections, others there only what they made, as
  // `and` leaves out an undefined condition. The second way doesn't compare the collection's
  // account, so `standingsIn` has to.
  return or(
    and(
      eq(taskCollections.accountId, ctx.account.id),
      mayApprove ? undefined : eq(taskCollections.createdBy, ctx.user.id),
    ),
    exists(taught),
  );
}

/**
 * The raw counts name `task_collections` themselves, so this can be selected only from that table
 * without an alias. Postgres counts in bigint, which drivers may hand over as a string; hence
 * `Number`.
 */
const summary = {
  id: taskCollections.id,
  kind: taskCollections.kind,
  title: taskCollections.title,
  status: taskCollections.status,
  phase: taskCollections.phase,
  updatedAt: taskCollections.updatedAt,
  participantCount: sql<number>`(select count(*) from task_collection_participants participant
    where participant.collection_id = task_collections.id)`.mapWith(Number),
  recordCount: sql<number>`(select count(*) from task_collection_entries entry
    where entry.collection_id = task_collections.id and entry.type = 'RECORD')`.mapWith(Number),
};

export async function listCollections(
  db: Db,
  ctx: AccountContext,
  { kind, limit, offset }: { kind?: TaskCollectionKind | undefined; limit: number; offset: number },
) {
  // Equal times are told apart by id, so that a row doesn't turn up on two pages or on none while
  // nothing changes.
  return db
    .select(summary)
    .from(taskCollections)
    .where(and(kind && eq(taskCollections.kind, kind), await isSeen(db, ctx)))
    .orderBy(desc(taskCollections.updatedAt), asc(taskCollections.id))
    .limit(limit)
    .offset(offset);
}

const notFound = () => fail(404, 'NOT_FOUND', '项目不存在，或不在你的可见范围');

/** The collection, held until the transaction ends, and what the user is to it. */
export async function openCollection(db: Db, ctx: AccountContext, id: string) {
  const [collection] = await db
    .select()
    .from(taskCollections)
    .where(and(eq(taskCollections.id, id), await isSeen(db, ctx)))
    .for('update');
  if (!collection) return notFound();
  return { collection, standings: await standingsIn(db, ctx, collection) };
}

async function standingsIn(
  db: Db,
  ctx: AccountContext,
  { accountId, createdBy }: { accountId: string; createdBy: number },
): Promise<Standing[]> {
  // This comes first, because neither the maker nor an administrator of the current account has a
  // say over another account's collection.
  if (accountId !== ctx.account.id) return ['SEE'];
  if (await can(db, ctx, 'SCHOOL_MANAGE')) return ['SEE', 'LEAD', 'APPROVE'];
  return createdBy === ctx.user.id ? ['SEE', 'LEAD'] : ['SEE'];
}

/** With everybody who takes part and all that was added, the newest first. */
export async function readCollection(db: Db, ctx: AccountContext, id: string) {
  const { accountId, createdBy, version, description, category } = taskCollections;
  const [found] = await db
    .select({ ...summary, version, description, category, owner: { accountId, createdBy } })
    .from(taskCollections)
    .where(and(eq(taskCollections.id, id), await isSeen(db, ctx)));
  if (!found) return notFound();
  // `owner` is needed only for the standings and stays out of the answer.
  const { owner, ...collection } = found;
  const entries = await db
    .select()
    .from(taskCollectionEntries)
    .where(eq(taskCollectionEntries.collectionId, id))
    .orderBy(desc(taskCollectionEntries.createdAt), desc(taskCollectionEntries.id));
  const participants = await db
    .select({
      id: taskCollectionParticipants.id,
      studentId: students.id,
      fullName: students.fullName,
      studentNo: students.studentNo,
    })
    .from(taskCollectionParticipants)
    .innerJoin(students, eq(students.id, taskCollectionParticipants.studentId))
    .where(eq(taskCollectionParticipants.collectionId, id))
    .orderBy(asc(students.studentNo), asc(students.fullName), asc(taskCollectionParticipants.id));
  // One query fetched all entries; filtering them keeps the order, newest first.
  const titled = (type: 'DOCUMENT' | 'OUTCOME') =>
    entries
      .filter((entry) => entry.type === type)
      .map((entry) => ({ id: entry.id, title: entry.text, kind: entry.kind, status: entry.status }));
  const [documents, outcomes] = [titled('DOCUMENT'), titled('OUTCOME')];
  // For a DRAFT its maker is allowed SUBMIT_REVIEW, ARCHIVE and MANAGE_PARTICIPANTS; a teacher
  // with SEE alone gets an empty list, as entries wait until it is running.
  return {
    ...collection,
    documentCount: documents.length,
    outcomeCount: outcomes.length,
    allowedActions: collectionActions(collection.status, await standingsIn(db, ctx, owner)),
    records: entries
      .filter(({ type }) => type === 'RECORD')
      .map((entry) => ({ id: entry.id, phase: entry.phase, recordedAt: entry.createdAt, content: entry.text })),
    documents,
    outcomes,
    participants,
  };
}
