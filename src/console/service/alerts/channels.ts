/*
 * Stores the robots that alerts go to, and guards when one may be used. A channel carries a
 * revision, which rises with each new robot, and the revision that last passed a test; enabling it
 * compares the two. Credentials are sealed to the channel's id before they reach the table.
 * Switching a channel off or giving it another robot also cancels its waiting deliveries through
 * cancelOpen, which a change of a rule uses too.
 */
import { randomUUID } from 'node:crypto';
import { and, asc, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail, notFound } from '#service/fail.ts';
import { seal } from '#service/sealed.ts';
import {
  ALERT_KINDS,
  type AlertDeliveryReason,
  type AlertProvider,
  type AlertSettings,
  isTested,
} from '../../contract/alerts.ts';
import { type Credentials, openCredentials, sealCredentials } from './credentials.ts';
import { alertChannels, alertDeliveries, alertRules } from './tables.ts';

/** Whether what is sealed can be opened here, and more sealed. */
async function hasWorkingKey(db: Db) {
  // A trial whose result is thrown away. A rejection becomes false, so the settings can still be
  // read when sealing doesn't work.
  const canSeal = await seal('', 'alert_channels').then(
    () => true,
    () => false,
  );
  const channels = await db.select().from(alertChannels);
  // One channel that doesn't open makes the whole answer false. With no channels, the trial alone
  // decides.
  return canSeal && (await Promise.all(channels.map(openCredentials))).every(Boolean);
}

export const readRuntime = async (db: Db) => ({
  automationEnabled: true,
  credentialsConfigured: await hasWorkingKey(db),
});

export async function readSettings(db: Db): Promise<AlertSettings> {
  const channels = await db
    .select({
      id: alertChannels.id,
      name: alertChannels.name,
      provider: alertChannels.provider,
      enabled: alertChannels.enabled,
      revision: alertChannels.revision,
      tested_revision: alertChannels.testedRevision,
    })
    .from(alertChannels)
    .orderBy(asc(alertChannels.createdAt), alertChannels.id);
  const rules = await db
    .select({
      kind: alertRules.kind,
      enabled: alertRules.enabled,
      threshold: alertRules.threshold,
      error_rate: alertRules.errorRate,
      channel_id: alertRules.channelId,
    })
    .from(alertRules);
  // The query asks for no order, so rows may come back differently after an update; the list
  // follows ALERT_KINDS instead.
  rules.sort((a, b) => ALERT_KINDS.indexOf(a.kind) - ALERT_KINDS.indexOf(b.kind));
  return { channels, rules, runtime: await readRuntime(db) };
}

interface Robot extends Credentials {
  provider: AlertProvider;
}

export async function createChannel(db: Db, name: string, { provider, ...credentials }: Robot) {
  // Made here, not by the table, because the credentials are sealed to this id before the row
  // exists.
  const id = randomUUID();
  await db.insert(alertChannels).values({ id, name, provider, credentials: await sealCredentials(id, credentials) });
}

export async function findChannel(db: Db, id: string) {
  const [channel] = await db.select().from(alertChannels).where(eq(alertChannels.id, id));
  return channel ?? notFound('消息渠道');
}

const ofChannel = (id: string) => eq(alertChannels.id, id);

/** Another address is another robot: it is tested and enabled anew. */
export async function changeChannel(db: Db, id: string, { name, robot }: { name?: string; robot?: Robot }) {
  await findChannel(db, id);
  if (name !== undefined) await db.update(alertChannels).set({ name }).where(ofChannel(id));
  // A new name alone keeps the revision, the test and the switch as they are.
  if (!robot) return;
  const { provider, ...credentials } = robot;
  // With revision 3 tested, a new robot makes it 4 while testedRevision stays 3, so the channel
  // counts as untested until 4 passes. Adding in SQL keeps two changes at once from ending on the
  // same number.
  await db
    .update(alertChannels)
    .set({
      provider,
      credentials: await sealCredentials(id, credentials),
      enabled: false,
      revision: sql`${alertChannels.revision} + 1`,
    })
    .where(ofChannel(id));
  await cancelOpen(db, { channelId: id }, 'channel_disabled');
}

export async function switchChannel(db: Db, id: string, enabled: boolean) {
  // Within a transaction the lock keeps the robot from being replaced between the check of its
  // test and the switch.
  const [channel] = await db.select().from(alertChannels).where(ofChannel(id)).for('update');
  if (!channel) return notFound('消息渠道');
  if (enabled && !isTested({ revision: channel.revision, tested_revision: channel.testedRevision })) {
    fail(409, 'CHANNEL_NOT_TESTED', '请先测试连接，通过后再启用渠道');
  }
  await db.update(alertChannels).set({ enabled }).where(ofChannel(id));
  if (!enabled) await cancelOpen(db, { channelId: id }, 'channel_disabled');
}

/** What waits to be sent is no longer wanted. What is on its way can't be called back. */
export async function cancelOpen(
  db: Db,
  { channelId, kind }: { channelId?: string; kind?: 'js' | 'api' },
  reason: AlertDeliveryReason,
) {
  // A condition that is undefined drops out of and(): a channelId alone cancels its deliveries of
  // every kind, a kind alone those of every channel, and neither would cancel all that is pending.
  await db
    .update(alertDeliveries)
    .set({ status: 'cancelled', reason })
    .where(
      and(
        eq(alertDeliveries.status, 'pending'),
        channelId ? eq(alertDeliveries.channelId, channelId) : undefined,
        kind ? eq(alertDeliveries.kind, kind) : undefined,
      ),
    );
}
