/*
 * Sends what waits in the deliveries table, and tests channels by the same path. takeNext leases a
 * row by marking it 'sending' and counting the attempt; the row is then cancelled, or delivered
 * and settled as sent, failed or due again. The attempt number is the holder's ticket: later
 * updates match only while the row still has it. A test inserts its own row already leased and, on
 * success, records the revision that passed.
 */
import { and, asc, eq, inArray, lte, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { RobotRefusal, writeToGroup } from '#service/group-robot.ts';
import { UnexpectedStatus, UnsafeAddress } from '#service/outside-request.ts';
import type { AlertDeliveryReason } from '../../contract/alerts.ts';
import { formatBeijingTime } from '../../model/formats.ts';
import { findChannel } from './channels.ts';
import { isOfficial, openCredentials } from './credentials.ts';
import { alertChannels, alertDeliveries, alertRules } from './tables.ts';

const MOST_ATTEMPTS = 3;
/** Longer than any sending takes: then the service that took it is gone. */
const LEASE = sql`now() + interval '2 minutes'`;

type Channel = typeof alertChannels.$inferSelect;
type Delivery = typeof alertDeliveries.$inferSelect;

/**
 * A SyntaxError is what parsing an answer that isn't JSON throws. Whatever fits none of these
 * classes falls to the last reason.
 */
function reasonOf(error: unknown): AlertDeliveryReason {
  if (error instanceof UnsafeAddress) return 'unsafe_address';
  if (error instanceof UnexpectedStatus) return 'http_rejected';
  if (error instanceof RobotRefusal) return 'provider_rejected';
  if (error instanceof SyntaxError) return 'invalid_response';
  return 'network_or_configuration_error';
}

/** Why it did not arrive, or null. The error itself names the address: it goes no further. */
async function deliver(db: Db, channel: Channel, text: string): Promise<AlertDeliveryReason | null> {
  const credentials = await openCredentials(channel);
  if (!credentials) return 'credential_unavailable';
  const { address, secret } = credentials;
  // Checked at each sending too, so a stored address that doesn't fit the official list gets no
  // message.
  if (!isOfficial(channel.provider, address)) return 'unsafe_address';
  try {
    const isAccepted = await writeToGroup(db, { address, secret, format: channel.provider }, text);
    return isAccepted ? null : 'invalid_response';
  } catch (error) {
    return reasonOf(error);
  }
}

/**
 * Suppose a lease runs out at attempts 1 and another service takes the row, making it 2. The late
 * update of the first then matches nothing and can't overwrite the result of the second.
 */
const ofDelivery = ({ id, attempts }: Pick<Delivery, 'id' | 'attempts'>) =>
  and(eq(alertDeliveries.id, id), eq(alertDeliveries.attempts, attempts), eq(alertDeliveries.status, 'sending'));

async function settle(db: Db, delivery: Delivery, reason: AlertDeliveryReason | null) {
  if (!reason) {
    await db
      .update(alertDeliveries)
      .set({ status: 'sent', reason: null, sentAt: new Date() })
      .where(ofDelivery(delivery));
    return;
  }
  // An alert that fails at attempts 1 or 2 is pending again, due in a minute; at 3 it has failed
  // for good. A test has a single attempt.
  const isOver = delivery.kind === 'test' || delivery.attempts >= MOST_ATTEMPTS;
  await db
    .update(alertDeliveries)
    .set({ status: isOver ? 'failed' : 'pending', reason, dueAt: sql`now() + interval '1 minute'` })
    .where(ofDelivery(delivery));
}

/** Writes once to the channel as it is now. A robot that answers has passed for this address, and for no later one. */
export async function testChannel(db: Db, id: string): Promise<{ ok: boolean }> {
  const channel = await findChannel(db, id);
  const text = `【课岚平台】消息渠道“${channel.name}”连接测试\n${formatBeijingTime(new Date())}（北京时间）`;
  // Inserted as 'sending', so takeNext leaves it alone while the lease lasts. If the service dies
  // meanwhile, sendOpen later marks it as lost.
  const [delivery] = await db
    .insert(alertDeliveries)
    .values({ kind: 'test', event: 'test', channelId: id, text, status: 'sending', attempts: 1, dueAt: LEASE })
    .returning();
  const reason = await deliver(db, channel, text);
  await settle(db, delivery as Delivery, reason);
  if (reason) return { ok: false };
  // If the robot was replaced during the test, say from revision 4 to 5, this matches no row and 5
  // stays untested.
  await db
    .update(alertChannels)
    .set({ testedRevision: channel.revision })
    .where(and(eq(alertChannels.id, id), eq(alertChannels.revision, channel.revision)));
  return { ok: true };
}

/** Takes the next that is due, also from a service that died over it. */
async function takeNext(db: Db) {
  // A row in 'sending' is due when its lease has run out, so one condition finds both new and
  // abandoned work. skipLocked lets several services take different rows without waiting for each
  // other.
  const next = db
    .select({ id: alertDeliveries.id })
    .from(alertDeliveries)
    .where(and(inArray(alertDeliveries.status, ['pending', 'sending']), lte(alertDeliveries.dueAt, sql`now()`)))
    .orderBy(asc(alertDeliveries.id))
    .limit(1)
    .for('update', { skipLocked: true });
  // Choosing and marking are one statement, so the lock holds until the row is marked. With
  // nothing due the subquery is null, no id equals it, and taken is undefined.
  const [taken] = await db
    .update(alertDeliveries)
    .set({ status: 'sending', attempts: sql`${alertDeliveries.attempts} + 1`, dueAt: LEASE })
    .where(eq(alertDeliveries.id, sql`(${next})`))
    .returning();
  return taken;
}

/** Why it is no longer wanted, or null. */
async function whyNot(db: Db, { kind, ruleRevision }: Delivery, channel: Channel | undefined) {
  if (!channel?.enabled) return 'channel_disabled';
  // The cast just satisfies the column's type. A kind without a rule finds no row and ends as
  // 'rule_changed', as does an alert written under an earlier revision.
  const [rule] = await db
    .select()
    .from(alertRules)
    .where(eq(alertRules.kind, kind as 'js'));
  return rule?.enabled && rule.revision === ruleRevision ? null : 'rule_changed';
}

export async function sendOpen(db: Db) {
  // Goes on until nothing is due. A failed alert is put off by a minute, so it isn't taken again
  // straight away.
  for (let taken = await takeNext(db); taken; taken = await takeNext(db)) {
    // Taking has already counted this attempt: an alert with 4 was lost during its third sending,
    // a test with 2 during its only one. The row is set back to 3 or 1, the attempts that were
    // begun.
    if (taken.attempts > (taken.kind === 'test' ? 1 : MOST_ATTEMPTS)) {
      const lost = { status: 'failed', reason: 'lease_expired', attempts: taken.attempts - 1 } as const;
      await db.update(alertDeliveries).set(lost).where(ofDelivery(taken));
      continue;
    }
    const [channel] = await db.select().from(alertChannels).where(eq(alertChannels.id, taken.channelId));
    const reason = await whyNot(db, taken, channel);
    if (reason) await db.update(alertDeliveries).set({ status: 'cancelled', reason }).where(ofDelivery(taken));
    else await settle(db, taken, await deliver(db, channel as Channel, taken.text));
  }
}
