/*
 * Keeps a robot's address and secret sealed, and decides which addresses a provider's robot may
 * have. Sealing and opening both name a place made from the channel's id, so they must be given
 * the id of the same row. The address is checked when it is entered and again, through isOfficial,
 * before each sending.
 */
import { parseUrl } from '#core/parse-url.ts';
import { fail } from '#service/fail.ts';
import { STAND_IN } from '#service/group-robot.ts';
import { seal, unseal } from '#service/sealed.ts';
import { type AlertProvider, ROBOT_ADDRESSES } from '../../contract/alerts.ts';

export interface Credentials {
  address: string;
  secret?: string;
}

const isStandIn = (address: string) => address.startsWith(`https://${STAND_IN}/`);

export function isOfficial(provider: AlertProvider, address: string): boolean {
  // What doesn't parse is not official. The provider's prefix is compared with the parsed href,
  // not with the text as typed.
  const url = parseUrl(address);
  return url !== null && (isStandIn(address) || url.href.startsWith(ROBOT_ADDRESSES[provider]));
}

/** The stand-in is for whoever tries the console on the machine that it runs on. */
export function demandOfficial(provider: AlertProvider, address: string, isOnThisMachine: boolean) {
  if (!isOfficial(provider, address) || (isStandIn(address) && !isOnThisMachine)) {
    fail(400, 'ADDRESS_INVALID', '请填写所选平台的官方机器人 HTTPS 地址');
  }
}

const placeOf = (channelId: string) => `alert_channels ${channelId}`;

export const sealCredentials = (channelId: string, credentials: Credentials) =>
  seal(JSON.stringify(credentials), placeOf(channelId));

/** null when this service's key doesn't open them. */
export async function openCredentials(channel: { id: string; credentials: string }): Promise<Credentials | null> {
  // A failed opening becomes null, while broken JSON after a successful one still throws.
  const opened = await unseal(channel.credentials, placeOf(channel.id)).catch(() => null);
  return opened === null ? null : (JSON.parse(opened) as Credentials);
}
