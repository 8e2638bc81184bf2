/*
 * Lists the console's audit events page by page, with the actor's name and the total. Other
 * actions in the same table are left out by their prefix.
 */
import { desc, eq, inArray, sql } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { auditEvents } from '#service/tables.ts';
import type { ConsoleAuditEventList } from '../../contract/management.ts';

/** Written out, as the index of these rows has it. */
const isOfConsole = sql`${auditEvents.action} like 'platform.%'`;

/** The newest first. What `details` hold beside the result, as the filter of an export, stays in the database. */
export async function listAuditEvents(
  db: Db,
  { limit, offset }: { limit: number; offset: number },
): Promise<ConsoleAuditEventList> {
  // Not awaited: it becomes a subquery that picks the ids of the page, so the join and the wide
  // columns are needed for those rows alone.
  const page = db
    .select({ id: auditEvents.id })
    .from(auditEvents)
    .where(isOfConsole)
    .orderBy(desc(auditEvents.id))
    .limit(limit)
    .offset(offset);
  // The order is repeated because `in` doesn't keep that of the subquery. The left join keeps
  // events whose user is missing; they come out with id 0 and an empty name.
  const events = await db
    .select({
      id: auditEvents.id,
      actorUserId: auditEvents.userId,
      actorName: users.displayName,
      action: auditEvents.action,
      target: auditEvents.target,
      createdAt: auditEvents.at,
      reason: auditEvents.reason,
      details: auditEvents.details,
    })
    .from(auditEvents)
    .leftJoin(users, eq(users.id, auditEvents.userId))
    .where(inArray(auditEvents.id, page))
    .orderBy(desc(auditEvents.id));
  return {
    events: events.map(({ details, reason, ...event }) => {
      // Details may be null. Of their content only `result` is passed on, and absent values leave
      // no key in the metadata.
      const { result } = (details ?? {}) as { result?: 'success' | 'failure' };
      return {
        ...event,
        actorUserId: event.actorUserId ?? 0,
        actorName: event.actorName ?? '',
        createdAt: event.createdAt.toISOString(),
        metadata: { ...(result && { result }), ...(reason && { reason }) },
      };
    }),
    total: await db.$count(auditEvents, isOfConsole),
  };
}
