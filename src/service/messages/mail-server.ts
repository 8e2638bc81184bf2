import { Readable } from 'node:stream';
import MailComposer from 'nodemailer/lib/mail-composer';
import SMTPConnection from 'nodemailer/lib/smtp-connection';
import { NotReached } from '../outside-request.ts';
import type { MailSettings } from '../outside-settings.ts';
import type { Refusal } from './text-message.ts';

export interface Mail {
  to: string;
  subject: string;
  text: string;
}

const TIMEOUT_MS = 10_000;

interface SmtpError extends Error {
  responseCode?: number;
}

export async function sendByMailServer(server: MailSettings, mail: Mail): Promise<Refusal | undefined> {
  const { host, port, secure, from, user, password } = server;
  const message = await new MailComposer({ from, ...mail }).compile().build();
  const connection = new SMTPConnection({
    ...{ host, port, secure, socketTimeout: TIMEOUT_MS },
    requireTLS: !secure && password !== undefined,
    // Where plain text would do as well, a certificate that the school made itself is better than none.
    tls: secure || password !== undefined ? {} : { rejectUnauthorized: false },
  });
  let isHandedOver = false;
  /** Read once the server has said that it wants the message: from then on it may have it. */
  async function* content() {
    isHandedOver = true;
    yield message;
  }

  let timer: NodeJS.Timeout | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      const then = (next: () => void) => (error?: Error | null) => (error ? reject(error) : next());
      const send = () => connection.send({ from: from.address, to: mail.to }, Readable.from(content()), then(resolve));
      const signIn = () => connection.login({ credentials: { user, pass: password } }, then(send));
      timer = setTimeout(() => reject(new DOMException('no answer within 10 seconds', 'AbortError')), TIMEOUT_MS);
      connection.on('error', reject);
      connection.connect(then(password === undefined ? send : signIn));
    });
    connection.quit();
  } catch (error) {
    connection.close();
    const { responseCode, message } = error as SmtpError;
    if (responseCode) return { code: responseCode, words: message.replace(`${responseCode} `, '') };
    throw isHandedOver ? error : new NotReached(message, { cause: error });
  } finally {
    clearTimeout(timer);
  }
}
