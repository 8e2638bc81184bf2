/*
 * Keeps two records of who holds which office in step: the chart, a versioned document for each
 * class, and the positions in the class memberships. saveChart carries a change from the chart to
 * the roster, keepChartInStep the other way. Each writer takes the lock of the class before it
 * reads, and compares what was there with what is there now, so offices that neither side changed
 * stay untouched.
 */
import { and, eq, sql } from 'drizzle-orm';
import { messageOf } from '#core/request/errors.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { listStudents } from '#roster/service/students.ts';
import { classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import { versionConflict } from '#service/versioned-update.ts';
import type { CadreArchitecture } from '../../contract/cadre-architecture.ts';
import type { CadreStore } from '../../model/cadre/cadre-store.ts';
import {
  followChart,
  followRoster,
  type OfficeHolder,
  withKnownHolders,
  withRosterOffices,
} from '../../model/cadre/offices.ts';
import { readCadreStore } from '../../model/cadre/parse-cadre-store.ts';

const CADRE_CHART = 'CADRE_CHART';
const chartOf = (classId: string) => ({ kind: CADRE_CHART, scopeId: classId });

export async function readChart(db: Db, ctx: DocumentContext, classId: string): Promise<CadreArchitecture> {
  const { version, body, updatedAt } = await getDocument<CadreStore>(db, ctx, chartOf(classId));
  // A class without a chart has version 0 and null for both store and updatedAt.
  return { classId, version, store: body, updatedAt: updatedAt && shanghaiTimeOf(updatedAt) };
}

/** Whoever changes offices, in the chart or in the roster, does it alone until the transaction ends. */
const holdOffices = (db: Db, classId: string) =>
  db.execute(sql`select pg_advisory_xact_lock(hashtext(${CADRE_CHART + classId}))`);

async function officeHolders(db: Db, classId: string): Promise<OfficeHolder[]> {
  const members = await listStudents(db, classId, 'ACTIVE');
  return members.map(({ id, classPositions = [] }) => ({ id, classPositions }));
}

async function writeOffices(db: Db, classId: string, members: OfficeHolder[]) {
  for (const { id, classPositions } of members) {
    // Replaces the whole list of positions and raises the membership version, so an edit based on
    // the former row can be told from a current one.
    await db
      .update(classMemberships)
      .set({ classPositions, version: sql`${classMemberships.version} + 1` })
      .where(and(isInClass(classId), eq(classMemberships.studentId, id)));
  }
}

/** Answers the new version. The students get and lose in the roster what this save gives and takes. */
export async function saveChart(
  db: Db,
  ctx: DocumentContext,
  classId: string,
  { expectedVersion, store: sent }: { expectedVersion: number; store?: unknown },
) {
  // Read before the lock is taken, so a malformed chart is refused without making others wait.
  const store = readSent(sent);
  // The lock ends with the transaction, so db must be one already open; otherwise it would be
  // released as soon as this statement ends. Taken after the reads, it would let two saves work
  // from the same former state.
  await holdOffices(db, classId);
  const { version, body: former } = await getDocument<CadreStore>(db, ctx, chartOf(classId));
  if (version !== expectedVersion) return versionConflict();
  const members = await officeHolders(db, classId);
  // A first chart takes over the offices the roster knows. Later ones don't, or an office just
  // taken away in the chart would come back from the roster before it is written there.
  const saved = withKnownHolders(former ? store : withRosterOffices(store, members), former, members);
  // The difference between former and saved decides what changes in the roster. Positions unknown
  // to the chart are therefore kept.
  await writeOffices(db, classId, followChart(members, former, saved));
  return putDocument(db, ctx, chartOf(classId), saved, expectedVersion);
}

function readSent(store: unknown): CadreStore {
  try {
    return readCadreStore(store, '');
  } catch (error) {
    return fail(400, 'INVALID_INPUT', messageOf(error, '班干部配置格式无效'));
  }
}

/**
 * Runs what changes offices in the roster, or who is in it; the chart of the class follows, and an older copy of it
 * can't undo that. Whoever comes back to the class holds again what the chart has kept.
 */
export async function keepChartInStep<Result>(
  db: Db,
  ctx: DocumentContext,
  classId: string,
  changeRoster: () => Promise<Result>,
): Promise<Result> {
  await holdOffices(db, classId);
  const { version, body: store } = await getDocument<CadreStore>(db, ctx, chartOf(classId));
  // With no chart there is nothing to follow; the first save will take up the offices from the
  // roster.
  if (!store) return changeRoster();
  // Has to be read before changeRoster runs, as the comparison with after is how a change is
  // noticed.
  const before = await officeHolders(db, classId);
  const result = await changeRoster();
  const after = await officeHolders(db, classId);
  const followed = followRoster(store, before, after);
  // followRoster gives back the same object when no office of the chart is affected. Nothing is
  // written then, and the version a colleague has open stays valid.
  if (followed !== store) await putDocument(db, ctx, chartOf(classId), followed, version);
  const newcomers = after.filter(({ id }) => !before.some((member) => member.id === id));
  // With null as the former chart, all that the chart assigns to a newcomer counts as given now.
  // Members who were there before are left out, since for them the roster has just led.
  await writeOffices(db, classId, followChart(newcomers, null, followed));
  return result;
}

/** The class stands on top of its chart. */
export async function renameChart(db: Db, ctx: DocumentContext, classId: string, rename: (text: string) => string) {
  await holdOffices(db, classId);
  const { version, body: store } = await getDocument<CadreStore>(db, ctx, chartOf(classId));
  const root = store?.initialNode;
  const label = root && rename(root.label);
  // Without a chart or a top node, or when the name stays the same, nothing is written and the
  // version doesn't rise.
  if (!root || label === root.label) return;
  await putDocument(db, ctx, chartOf(classId), { ...store, initialNode: { ...root, label } }, version);
}
