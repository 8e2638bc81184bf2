import { isRecord } from '#core/is-record.ts';
import { type PreferenceOwner, readPreference } from '#core/service/preferences.ts';
import type { Db } from '#service/database/db.ts';
import { seal, unseal } from '#service/sealed.ts';
import { type NotificationWebhookConfig, normalizeWebhookConfig } from '../preferences/model/notifications.ts';

export const WEBHOOK = 'personal.notifications.webhook';

const placeOf = (userId: number) => `preferences ${userId} ${WEBHOOK}`;

/** Whoever knows the address of a group's robot can write there: it lies sealed. */
export async function sealWebhook(userId: number, config: unknown): Promise<unknown> {
  return isRecord(config) ? { ...config, url: await seal(String(config.url), placeOf(userId)) } : config;
}

export async function unsealWebhook(userId: number, stored: unknown): Promise<unknown> {
  if (!isRecord(stored) || typeof stored.url !== 'string' || stored.url.startsWith('https://')) return stored;
  const url = await unseal(stored.url, placeOf(userId));
  return url && { ...stored, url };
}

/** The group that a teacher wants to be told. */
export async function readWebhook(db: Db, owner: PreferenceOwner): Promise<NotificationWebhookConfig | undefined> {
  return normalizeWebhookConfig(await unsealWebhook(owner.user.id, await readPreference(db, owner, WEBHOOK)));
}
