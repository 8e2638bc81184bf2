import type { Db } from './database/db.ts';
import type { AnyContext } from './request-context.ts';
import { auditEvents } from './tables.ts';

/** Keeps who did what, in the transaction of the deed. Private values never belong in `details`. */
export async function audit(
  db: Db,
  ctx: AnyContext,
  event: { action: string; target: string; reason?: string; details?: Record<string, unknown> },
) {
  await db.insert(auditEvents).values({ ...event, accountId: ctx.account?.id, userId: ctx.user?.id });
}
