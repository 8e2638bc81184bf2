import { createHmac } from 'node:crypto';
import type { Db } from './database/db.ts';
import { putInOutbox } from './outbox.ts';
import { postOutside } from './outside-request.ts';

/** The robot of a chat group. Whoever knows its address can write there: it stands in no log and no message. */
export interface GroupRobot {
  address: string;
  format: 'feishu' | 'wecom';
  /** With which a robot of 飞书 may want its messages signed. */
  secret?: string;
}

export class RobotRefusal extends Error {}

/** No such host exists. What is sent there lies in the outbox; `/refuse` refuses everything. */
export const STAND_IN = 'robot.test';

const messageOf = {
  feishu: (text: string) => ({ msg_type: 'text', content: { text } }),
  wecom: (text: string) => ({ msgtype: 'text', text: { content: text } }),
};

/** The key is the time with the secret; nothing is signed with it. */
export function signatureOf(secret: string, seconds: number) {
  const timestamp = String(seconds);
  return { timestamp, sign: createHmac('sha256', `${timestamp}\n${secret}`).update('').digest('base64') };
}

/**
 * Writes into the group. Rejects when the robot can't be reached or refuses; false when the answer isn't that of a chat
 * robot.
 */
export async function writeToGroup(db: Db, { address, format, secret }: GroupRobot, text: string): Promise<boolean> {
  const { hostname, pathname } = new URL(address);
  if (hostname === STAND_IN) {
    if (pathname === '/refuse') throw new RobotRefusal('the robot refused');
    await putInOutbox(db, { channel: 'WEBHOOK', recipient: address, text });
    return true;
  }
  const signature = secret && format === 'feishu' ? signatureOf(secret, Math.floor(Date.now() / 1000)) : {};
  return isAcceptance(await postOutside(address, { ...signature, ...messageOf[format](text) }));
}

/** A refusal, too, comes with status 200. */
export function isAcceptance(answer: string): boolean {
  const { code, errcode, StatusCode } = JSON.parse(answer) ?? {};
  const verdict = code ?? errcode ?? StatusCode;
  if (verdict) throw new RobotRefusal(`the robot refused with ${Number(verdict)}`);
  return verdict === 0;
}
