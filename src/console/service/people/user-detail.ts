/*
 * Gathers what the console shows of one teacher: her row, figures and segments, latest events,
 * contacts and notes. The facts are renewed before they are read, and an unknown user ends in a
 * 404 before any contact is fetched. Contacts come masked or whole by the operator's rights, and a
 * look at whole ones is audited.
 */
import { and, desc, eq, gte, sql } from 'drizzle-orm';
import { usageEvents } from '#core/service/telemetry-tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import { auditEvents } from '#service/tables.ts';
import type { PlatformUserDetail, UserSegment } from '../../contract/people.ts';
import { rightsOf } from '../../model/rights.ts';
import { contactsOf, masked } from './contacts.ts';
import { readRows, SEGMENT_RULES, withContacts } from './directory.ts';
import { isUse, renewFacts, STAGE_KEYS, teacherFacts } from './facts.ts';
import { listNotes } from './notes.ts';

const RECENT_EVENTS = 20;
/**
 * One more than the index, to compare with the stage's order: at index 2, an order of 3 or above
 * counts as imported.
 */
const IMPORTED = STAGE_KEYS.indexOf('student_import_succeeded') + 1;

/** All that the console knows of a teacher; of her students it knows the number. */
export async function readUser(db: Db, ctx: ConsoleContext, userId: number): Promise<PlatformUserDetail> {
  // Must come before the facts are read below, or the figures would be those of an earlier
  // renewal.
  await renewFacts(db, [userId]);
  const [row] = await readRows(db, [userId]);
  if (!row) return fail(404, 'NOT_FOUND', '没有找到这位用户，可能已注销');
  // Each segment rule becomes a column that the database works out, and comes back under its own
  // key, by which ruleSegments picks it up.
  const [facts] = await db
    .select({ uses: sql<number>`${teacherFacts.usesBefore} + ${teacherFacts.uses30d}`, ...SEGMENT_RULES })
    .from(teacherFacts)
    .where(eq(teacherFacts.userId, userId));
  const recent = await db
    .select({ at: usageEvents.at, eventName: usageEvents.eventName, route: usageEvents.route })
    .from(usageEvents)
    .where(and(eq(usageEvents.userId, userId), isUse))
    .orderBy(desc(usageEvents.at))
    .limit(RECENT_EVENTS);

  // Without a row of facts the uses are 0 and no segment matches.
  return {
    ...withContacts(row, await readContacts(db, ctx, userId)),
    usageEvents: facts?.uses ?? 0,
    importedRoster: row.studentCount > 0 || row.activationStage.order >= IMPORTED,
    membershipExpiresAt: null,
    profileCompletedAt: null,
    pointsBalance: null,
    ruleSegments: (Object.keys(SEGMENT_RULES) as UserSegment[]).map((key) => ({ key, matched: Boolean(facts?.[key]) })),
    notes: await listNotes(db, userId),
    recentEvents: recent.map(({ at, ...event }) => ({ ...event, occurredAt: at.toISOString() })),
    orders: [],
  };
}

/** Whole for who works with teachers, which is noted once a day. */
async function readContacts(db: Db, ctx: ConsoleContext, userId: number) {
  const contacts = (await contactsOf(db, [userId])).get(userId) ?? {};
  if (!rightsOf(ctx.operatorRole).canAnnotateUsers) return masked(contacts);
  if (contacts.phone || contacts.email) await noteLook(db, ctx, String(userId));
  return contacts;
}

async function noteLook(db: Db, ctx: ConsoleContext, target: string) {
  const action = 'platform.users.contact';
  // Midnight in Shanghai: at 17:00 UTC, already 01:00 of the next day there, this gives 16:00 UTC.
  const today = sql`date_trunc('day', now(), 'Asia/Shanghai')`;
  // Counted for this operator and this teacher, so her second look in a day adds nothing, while a
  // colleague's first one does.
  const noted = await db.$count(
    auditEvents,
    and(
      sql`${auditEvents.action} = 'platform.users.contact'`,
      eq(auditEvents.userId, ctx.user.id),
      eq(auditEvents.target, target),
      gte(auditEvents.at, today),
    ),
  );
  if (noted === 0) await audit(db, ctx, { action, target });
}
