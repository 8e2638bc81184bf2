import type { Db } from './database/db.ts';
import { putInOutbox } from './outbox.ts';
import { postOutside } from './outside-request.ts';

/** The robot of a chat group. Whoever knows its address can write there: it stands in no log and no message. */
export interface GroupRobot {
  address: string;
  format: 'feishu' | 'wecom';
}

/** No such host exists. What is sent there lies in the outbox; `/refuse` refuses everything. */
const STAND_IN = 'robot.test';

const messageOf = {
  feishu: (text: string) => ({ msg_type: 'text', content: { text } }),
  wecom: (text: string) => ({ msgtype: 'text', text: { content: text } }),
};

/** Writes into the group. Rejects when the robot can't be reached or refuses. */
export async function writeToGroup(db: Db, { address, format }: GroupRobot, text: string) {
  const { hostname, pathname } = new URL(address);
  if (hostname === STAND_IN) {
    if (pathname === '/refuse') throw new Error('the robot refused');
    return putInOutbox(db, { channel: 'WEBHOOK', recipient: address, text });
  }
  // A refusal, too, comes with status 200.
  const { code, errcode } = JSON.parse(await postOutside(address, messageOf[format](text)));
  const refusal = code || errcode;
  if (refusal) throw new Error(`the robot refused with ${Number(refusal)}`);
}
