/*
 * Reads and changes alert channels, rules and deliveries over one client. Reads cast the answer to
 * its contract type without checking it. Changes to channels and rules share write and need a
 * proof token; the test message goes out without one.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type {
  AlertDeliveryList,
  AlertKind,
  AlertProvider,
  AlertRuleFields,
  AlertSettings,
} from '../contract/alerts.ts';

const ALERTS = '/api/kelvo/v1/platform/alerts';
const request = createDataClient('消息管理暂不可用');

export async function fetchAlertSettings(signal?: AbortSignal): Promise<AlertSettings> {
  return (await request(`${ALERTS}/channels`, { signal })) as AlertSettings;
}

export async function listAlertDeliveries(offset: number, signal?: AbortSignal): Promise<AlertDeliveryList> {
  return (await request(`${ALERTS}/deliveries?offset=${offset}`, { signal })) as AlertDeliveryList;
}

/**
 * The proof travels as a header, so the body holds nothing but the fields.
 */
const write = (method: 'POST' | 'PATCH' | 'PUT', path: string, fields: object, proofToken: string) =>
  request(ALERTS + path, {
    method,
    headers: { 'X-Platform-Action-Proof': proofToken },
    body: JSON.stringify(fields),
  });

/** The address comes with what belongs to it, or stays as it is. */
export interface AlertChannelFields {
  name: string;
  provider?: AlertProvider;
  url?: string;
  signingSecret?: string;
}

export function createAlertChannel(fields: AlertChannelFields, proofToken: string) {
  return write('POST', '/channels', fields, proofToken);
}

/**
 * Takes either the channel's fields or just the enabled switch. The id is escaped, so a slash in
 * it stays within its part of the path.
 */
export function updateAlertChannel(id: string, fields: AlertChannelFields | { enabled: boolean }, proofToken: string) {
  return write('PATCH', `/channels/${encodeURIComponent(id)}`, fields, proofToken);
}

/** Whether the robot took the message. */
export async function testAlertChannel(id: string): Promise<boolean> {
  const answer = await request(`${ALERTS}/channels/${encodeURIComponent(id)}/test`, { method: 'POST', body: '{}' });
  // Anything but a literal true counts as not taken, a missing ok too. A failed request rejects
  // instead of giving false.
  return (answer as { ok?: boolean }).ok === true;
}

export function updateAlertRule(kind: AlertKind, fields: AlertRuleFields, proofToken: string) {
  return write('PUT', `/rules/${kind}`, fields, proofToken);
}
