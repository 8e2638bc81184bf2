/*
 * Judges each kind of alert, then sends what is due and removes deliveries older than 30 days.
 * Judging a kind is one transaction, which queues the message and notes it on the rule together.
 * Sending comes after it, so a slow robot doesn't hold the rule's lock.
 */
import { eq, lt, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { forEachAlone } from '#service/jobs.ts';
import { ALERT_KINDS, type AlertKind } from '../../contract/alerts.ts';
import { type ErrorFigures, eventOf } from '../../model/alert-watch.ts';
import { formatBeijingTime } from '../../model/formats.ts';
import { errorCounts } from './error-counts.ts';
import { sendOpen } from './send.ts';
import { alertChannels, alertDeliveries, alertRules } from './tables.ts';

const MINUTE_MS = 60_000;

/** Each minute: looks at the last 5 full ones, and sends what is to be told. */
export async function watchErrors(db: Db, now = new Date()) {
  // At 10:07:42 this is 10:07:00, and the span judged runs from 10:02:00 up to, not including,
  // 10:07:00. Services that run in the same minute get the same value, so a repeated message can
  // be recognised.
  const minute = new Date(Math.floor(now.getTime() / MINUTE_MS) * MINUTE_MS);
  await forEachAlone(ALERT_KINDS, (kind) => transaction(db, (tx) => judge(tx, kind, minute)));
  await sendOpen(db);
  await db.delete(alertDeliveries).where(lt(alertDeliveries.createdAt, sql`now() - interval '30 days'`));
}

async function judge(db: Db, kind: AlertKind, minute: Date) {
  // The lock makes a second service wait and then read the alertedAt that the first one wrote. It
  // also keeps the rule from changing before the message is queued.
  const [rule] = await db.select().from(alertRules).where(eq(alertRules.kind, kind)).for('update');
  if (!rule?.enabled || !rule.channelId) return;
  const [channel] = await db.select().from(alertChannels).where(eq(alertChannels.id, rule.channelId));
  if (!channel?.enabled) return;

  const figures = await errorCounts[kind](db, new Date(minute.getTime() - 5 * MINUTE_MS), minute);
  const event = eventOf(figures, rule, minute);
  if (!event) return;
  // Another service may have told this minute already.
  const told = await db
    .insert(alertDeliveries)
    .values({
      kind,
      event,
      minute,
      channelId: channel.id,
      ruleRevision: rule.revision,
      text: textOf(kind, event, figures, minute),
    })
    .onConflictDoNothing()
    .returning({ id: alertDeliveries.id });
  // An insert that met a conflict returns no rows; alertedAt is then left to whoever inserted the
  // message.
  if (told.length === 0) return;
  // An anomaly leaves its minute on the rule and a recovery clears it. The next run hands that to
  // eventOf along with the rule.
  const alertedAt = event === 'anomaly' ? minute : null;
  await db.update(alertRules).set({ alertedAt }).where(eq(alertRules.kind, kind));
}

const names: Record<AlertKind, string> = { js: 'JS 错误', api: '接口错误' };

/** The rule, its figures and the time: never what an error said. */
function textOf(kind: AlertKind, event: 'anomaly' | 'recovered', { errors, requests }: ErrorFigures, minute: Date) {
  // 3 errors in 40 requests read as 7.5%. JS errors come without a number of requests, so their
  // message has no share, and zero requests would make the division meaningless.
  const share = requests ? `，占全部请求的 ${((errors / requests) * 100).toFixed(1)}%` : '';
  return [
    event === 'anomaly' ? `【课岚平台】${names[kind]}异常` : `【课岚平台】${names[kind]}已恢复`,
    `最近 5 分钟 ${errors} 次${share}`,
    `截至 ${formatBeijingTime(minute)}（北京时间）`,
  ].join('\n');
}
