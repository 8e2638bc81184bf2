import type { Db } from '../database/db.ts';
import { putInOutbox } from '../outbox.ts';
import { NotReached } from '../outside-request.ts';
import { nameOfSms, type SmsSettings } from '../outside-settings.ts';
import { logNoAnswer, logRefusal } from '../platforms/log-refusal.ts';
import { readSettings } from '../settings.ts';
import { sendByAliyun } from './aliyun.ts';
import { sendByGateway } from './gateway.ts';
import { type Mail, sendByMailServer } from './mail-server.ts';
import { sendByTencent } from './tencent.ts';
import { type Refusal, type TextMessage, wordsOf } from './text-message.ts';

/**
 * Why nobody can say that a message was sent. REFUSED: it certainly wasn't. SILENT: the provider has it, perhaps, and it
 * may still come. TOO_MANY: the provider's own limit for this phone.
 */
export class NotSent extends Error {
  readonly fate: 'REFUSED' | 'TOO_MANY' | 'SILENT';

  constructor(fate: NotSent['fate']) {
    super(fate);
    this.fate = fate;
  }
}

/** Answers once the provider has taken the message, or throws `NotSent`. It takes its time: `db` is no transaction. */
export async function sendText(db: Db, message: TextMessage): Promise<void> {
  const { sms } = readSettings();
  if (!sms) return putInOutbox(db, { channel: 'SMS', recipient: message.to, text: wordsOf(message) });
  // A cloud sends approved templates alone: without one for it, nobody is told.
  if (message.kind === 'FORMER_PHONE' && sms.provider !== 'GATEWAY' && !sms.notice) return;
  const secrets = [...secretsOf(sms), message.kind === 'CODE' ? message.code : undefined];
  await demandTaken(`短信（${nameOfSms(sms)}）`, sendBy(sms, message), secrets);
}

/** The same for a mail. */
export async function sendMail(db: Db, mail: Mail): Promise<void> {
  const { mail: server } = readSettings();
  if (!server) return putInOutbox(db, { channel: 'MAIL', recipient: mail.to, text: mail.text });
  await demandTaken(`邮件（${server.host}）`, sendByMailServer(server, mail), [server.password]);
}

function sendBy(sms: SmsSettings, message: TextMessage): Promise<Refusal | undefined> {
  if (sms.provider === 'ALIYUN') return sendByAliyun(sms, message);
  return sms.provider === 'TENCENT' ? sendByTencent(sms, message) : sendByGateway(sms, message);
}

/** Nobody knows which field of a gateway holds its password. */
const secretsOf = (sms: SmsSettings) =>
  sms.provider === 'GATEWAY' ? sms.form.map(([, value]) => value) : [sms.keyId, sms.secret];

async function demandTaken(provider: string, sending: Promise<Refusal | undefined>, secrets: (string | undefined)[]) {
  const refusal = await sending.catch((error) => {
    logNoAnswer(provider, error, secrets);
    throw new NotSent(error instanceof NotReached ? 'REFUSED' : 'SILENT');
  });
  if (!refusal) return;
  logRefusal(provider, refusal.code, refusal.words, secrets);
  throw new NotSent(refusal.isLimitOfPhone ? 'TOO_MANY' : 'REFUSED');
}
