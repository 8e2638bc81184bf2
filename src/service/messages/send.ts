import type { Db } from '../database/db.ts';
import { putInOutbox } from '../outbox.ts';

/** The two texts that phones get; clouds know them as templates. */
export type TextMessage = { to: string; kind: 'CODE'; code: string } | { to: string; kind: 'FORMER_PHONE' };

export interface Mail {
  to: string;
  subject: string;
  text: string;
}

/**
 * Why nobody can say that a message was sent. SILENT: the provider has it, perhaps, and it may still come. TOO_MANY: the
 * provider's own limit for this phone.
 */
export class NotSent extends Error {
  readonly fate: 'REFUSED' | 'TOO_MANY' | 'SILENT';

  constructor(fate: NotSent['fate']) {
    super(fate);
    this.fate = fate;
  }
}

const wordsOf = (message: TextMessage) =>
  message.kind === 'CODE'
    ? `课岚网验证码 ${message.code}，5 分钟内有效，不要告诉他人。`
    : '你的课岚网账号不再使用这个手机号登录。如果不是你本人操作，请尽快修改密码并联系管理员。';

/** Answers once the provider has taken the message, or throws `NotSent`. It takes its time: `db` is no transaction. */
export async function sendText(db: Db, message: TextMessage): Promise<void> {
  await putInOutbox(db, { channel: 'SMS', recipient: message.to, text: wordsOf(message) });
}

/** The same for a mail. */
export async function sendMail(db: Db, { to, text }: Mail): Promise<void> {
  await putInOutbox(db, { channel: 'MAIL', recipient: to, text });
}
