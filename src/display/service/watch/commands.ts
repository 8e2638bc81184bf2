import { and, asc, eq, gt, inArray, isNull, sql } from 'drizzle-orm';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { SHOUT_MAX_LENGTH, shoutPresentations, type WatchActionReceipt } from '../../contract/watch.ts';
import { findDisplayInForce } from '../displays/displays.ts';
import { commands, displays } from '../tables.ts';

const SHOUTS_A_DAY = 50;

const nothing = z.strictObject({});
const confirmed = z.strictObject({ confirmed: z.literal(true) });
const shout = z.strictObject({
  content: trimmedText(SHOUT_MAX_LENGTH),
  presentation: z.enum(shoutPresentations),
});

export const watchCommand = z.discriminatedUnion('action', [
  z.object({ action: z.literal('SHOUT'), payload: shout }),
  z.object({ action: z.enum(['LIVE_FRAME', 'LOCK', 'UNLOCK']), payload: nothing }),
  z.object({ action: z.enum(['WINDOWS_LOCK', 'SHUTDOWN', 'RESTART', 'EXIT_APP']), payload: confirmed }),
]);

/** A computer that comes back later must not restart in the middle of another lesson. */
export const isFresh = () => gt(commands.givenAt, sql`now() - interval '2 minutes'`);
const isWaiting = () => and(isNull(commands.takenAt), isFresh());

/** How many there are for a display, as a column of the query that reads it. */
export const waitingCommands = (db: Db) => db.$count(commands, and(eq(commands.displayId, displays.id), isWaiting()));

/** The messages of a day are counted from those that were sent. */
export async function shoutQuota(db: Db, displayId: string) {
  const today = sql`date_trunc('day', now() at time zone 'Asia/Shanghai') at time zone 'Asia/Shanghai'`;
  const areOfToday = and(eq(commands.displayId, displayId), eq(commands.action, 'SHOUT'), gt(commands.givenAt, today));
  const used = await db.$count(commands, areOfToday);
  return { used, limit: SHOUTS_A_DAY, unlimited: false, available: used < SHOUTS_A_DAY };
}

export async function giveCommand(
  db: Db,
  ctx: AccountContext,
  displayId: string,
  { action, payload }: z.output<typeof watchCommand>,
): Promise<WatchActionReceipt> {
  await findDisplayInForce(db, ctx, displayId);
  // One at a time for each display, or two could share the last message of the day.
  await db.select({ id: displays.id }).from(displays).where(eq(displays.id, displayId)).for('update');
  if (action === 'SHOUT') {
    if (!(await shoutQuota(db, displayId)).available)
      fail(409, 'QUOTA_EXCEEDED', `今天的 ${SHOUTS_A_DAY} 次喊话已用完，明天可以继续`);
  } else {
    const isSame = and(eq(commands.displayId, displayId), eq(commands.action, action), isNull(commands.takenAt));
    await db.delete(commands).where(isSame);
  }
  const commandId = await insertRow(db, commands, { displayId, action, payload, givenBy: ctx.user.id });
  await audit(db, ctx, { action: `DISPLAY_${action}`, target: displayId });
  return { ok: true, commandId };
}

/**
 * Hands every command out once, in the order in which they were given: a restart whose answer gets lost is not done,
 * rather than done twice. The lock stays with the display, however often its page is opened.
 */
export async function takeCommands(db: Db, displayId: string) {
  const waiting = await db
    .select({ id: commands.id, action: commands.action, payload: commands.payload })
    .from(commands)
    .where(and(eq(commands.displayId, displayId), isWaiting()))
    .orderBy(asc(commands.givenAt))
    .for('update');
  if (waiting.length === 0) return [];
  const ids = waiting.map(({ id }) => id);
  await db.update(commands).set({ takenAt: new Date() }).where(inArray(commands.id, ids));
  const lock = waiting.findLast(({ action }) => action === 'LOCK' || action === 'UNLOCK');
  if (lock) {
    const isLocked = lock.action === 'LOCK';
    await db.update(displays).set({ isLocked }).where(eq(displays.id, displayId));
  }
  return waiting;
}
