/*
 * Replaces an alert rule's settings after checking that its channel can be used. A change clears
 * alertedAt, so the rule starts without an open anomaly, and cancels what still waits under the
 * old settings.
 */
import { eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AlertKind, AlertRuleFields } from '../../contract/alerts.ts';
import { cancelOpen, readRuntime } from './channels.ts';
import { alertChannels, alertRules } from './tables.ts';

export async function changeRule(db: Db, kind: AlertKind, fields: AlertRuleFields) {
  // Within a transaction the lock keeps the channel from being switched off or changed between
  // these checks and the update.
  const [channel] = fields.channelId
    ? await db.select().from(alertChannels).where(eq(alertChannels.id, fields.channelId)).for('update')
    : [];
  if (fields.channelId && !channel) fail(409, 'CHANNEL_NOT_FOUND', '所选消息渠道已不存在，请重新选择');
  if (fields.enabled) {
    if (!channel?.enabled || channel.testedRevision !== channel.revision) {
      fail(409, 'CHANNEL_NOT_READY', '请先选择已测试并启用的消息渠道');
    }
    if (!(await readRuntime(db)).credentialsConfigured) fail(409, 'RUNTIME_NOT_READY', '自动告警运行环境尚未就绪');
  }
  // The new revision also outdates deliveries that cancelOpen doesn't reach: whyNot compares it
  // before sending.
  await db
    .update(alertRules)
    .set({ ...fields, revision: sql`${alertRules.revision} + 1`, alertedAt: null })
    .where(eq(alertRules.kind, kind));
  await cancelOpen(db, { kind }, 'rule_changed');
}
