import { and, desc, eq, gte, lt, type SQL, sql } from 'drizzle-orm';
import { z } from 'zod';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import {
  ACTIVATION_STAGES,
  type ActivationStage,
  type ActivationStageKey,
  type ManualTag,
  type PlatformUserList,
  type PlatformUserRow,
  type UserSegment,
} from '../../contract/people.ts';
import { keptAnswer } from '../kept-answers.ts';
import { type Contacts, contactLabel, contactsOf, masked, meant } from './contacts.ts';
import { LAST_STAGE, STAGE_KEYS, teacherFacts } from './facts.ts';
import { teacherTagMarks, teacherTags } from './tables.ts';

const choice = z.string().max(64).default('ALL');
export const DirectoryFilter = z.object({
  query: z.string().trim().max(100).default(''),
  plan: choice,
  activation: choice,
  segment: choice,
});
export type DirectoryFilter = z.output<typeof DirectoryFilter>;

const nobody = sql`false`;

/** There is one plan and nobody pays, so no membership ends. */
export const SEGMENT_RULES: Record<UserSegment, SQL> = {
  AWAITING_ACTIVATION: lt(teacherFacts.stage, LAST_STAGE),
  HIGH_FREQUENCY_FREE: gte(teacherFacts.uses30d, 10),
  EXPIRING_SOON: nobody,
  INACTIVE_7D: sql`coalesce(${teacherFacts.lastUseAt}, '-infinity') < now() - interval '7 days'`,
};

/** An unknown choice finds nobody: a saved filter may be older than the service. */
function fits({ query, plan, activation, segment }: DirectoryFilter, seesContacts: boolean) {
  const isSegment = Object.hasOwn(SEGMENT_RULES, segment);
  const order = STAGE_KEYS.indexOf(activation as ActivationStageKey) + 1;
  return and(
    plan === 'ALL' || plan === 'FREE' ? undefined : nobody,
    activation === 'ALL' ? undefined : eq(teacherFacts.stage, order),
    segment === 'ALL' ? undefined : isSegment ? SEGMENT_RULES[segment as UserSegment] : nobody,
    query ? sql`${teacherFacts.userId} in ${meant(query, seesContacts)}` : undefined,
  );
}

/** The newest first. The ids of the page are found before anything is joined to them. */
async function findIds(db: Db, where: SQL | undefined, limit: number, offset = 0) {
  const rows = await db
    .select({ id: teacherFacts.userId })
    .from(teacherFacts)
    .where(where)
    .orderBy(desc(teacherFacts.userId))
    .limit(limit)
    .offset(offset);
  return rows.map(({ id }) => id);
}

export async function listUsers(
  db: Db,
  { limit, offset, ...filter }: DirectoryFilter & { limit: number; offset: number },
  seesContacts: boolean,
): Promise<PlatformUserList> {
  const where = fits(filter, seesContacts);
  const found = await findIds(db, where, limit + 1, offset);
  const ids = found.slice(0, limit);
  const hasMore = found.length > limit;
  const isEnd = !hasMore && (ids.length > 0 || offset === 0);
  const totalUsers = isEnd
    ? offset + ids.length
    : await keptAnswer(db, JSON.stringify(['users', filter, seesContacts]), () => db.$count(teacherFacts, where));
  const contacts = await contactsOf(db, ids);
  const users = (await readRows(db, ids)).map((row) => withContacts(row, masked(contacts.get(row.userId))));
  return { users, totalUsers, generatedAt: new Date().toISOString(), hasMore };
}

export const findForExport = (db: Db, filter: DirectoryFilter, most: number) =>
  findIds(db, fits(filter, true), most).then((ids) => readRows(db, ids));

type FactsRow = typeof teacherFacts.$inferSelect;

const activationStage = ({ stage, isPartial }: FactsRow, reachedAt: string): ActivationStage => {
  const key = STAGE_KEYS[stage - 1] ?? 'registered';
  return {
    key,
    label: ACTIVATION_STAGES[key],
    order: stage,
    totalStages: LAST_STAGE,
    completed: stage === LAST_STAGE,
    dataState: isPartial ? 'PARTIAL' : 'COMPLETE',
    reachedAt: new Date(reachedAt).toISOString(),
  };
};

/** In the order of the ids. */
export async function readRows(db: Db, ids: number[]) {
  if (ids.length === 0) return [];
  const tags = await tagsOf(db, ids);
  const rows = await db
    .select({ facts: teacherFacts, stageAt: sql<string>`reached_at[stage]`, user: users })
    .from(teacherFacts)
    .innerJoin(users, eq(users.id, teacherFacts.userId))
    .where(sql`${teacherFacts.userId} = any(${sql.param(ids)}::int[])`)
    .orderBy(desc(teacherFacts.userId));
  return rows.map(({ facts, stageAt, user }) => ({
    userId: user.id,
    publicCode: user.publicCode,
    displayName: user.displayName,
    registrationMethod: user.registrationMethod,
    createdAt: user.createdAt.toISOString(),
    plan: 'FREE' as const,
    membershipStatus: 'ACTIVE',
    classCount: facts.classCount,
    studentCount: facts.studentCount,
    activationStage: activationStage(facts, stageAt),
    usageEvents30d: facts.uses30d,
    manualTags: tags.get(user.id) ?? [],
    lastActiveAt: facts.lastActiveAt?.toISOString() ?? null,
  }));
}

export function withContacts<Row extends { registrationMethod: PlatformUserRow['registrationMethod'] }>(
  row: Row,
  contacts: Contacts,
) {
  return { ...row, registrationLabel: contactLabel(contacts, row.registrationMethod), email: contacts.email ?? '' };
}

async function tagsOf(db: Db, ids: number[]) {
  const rows = await db
    .select({ userId: teacherTagMarks.userId, id: teacherTags.id, name: teacherTags.name })
    .from(teacherTagMarks)
    .innerJoin(teacherTags, eq(teacherTags.id, teacherTagMarks.tagId))
    .where(sql`${teacherTagMarks.userId} = any(${sql.param(ids)}::int[])`)
    .orderBy(teacherTagMarks.markedAt);
  const tags = new Map<number, ManualTag[]>();
  for (const { userId, ...tag } of rows) tags.set(userId, [...(tags.get(userId) ?? []), tag]);
  return tags;
}
