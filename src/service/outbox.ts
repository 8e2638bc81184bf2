import { desc } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { outbox } from './tables.ts';

interface Message {
  channel: 'SMS' | 'MAIL' | 'WEBHOOK';
  recipient: string;
  text: string;
}

/** A name that somebody has chosen, for a mail to others: it stays on its line, and no program makes a link of it. */
export const nameInMail = (name: string) =>
  name.replace(/:\/\/|\s+/g, ' ').replace(/(?<=[\p{L}\p{N}-])[.．](?=\p{L})/gu, '·');

/** Stands in for a platform that this machine does not reach: the message waits on the page /dev/outbox. */
export async function putInOutbox(db: Db, message: Message) {
  await db.insert(outbox).values(message);
}

export function listOutbox(db: Db) {
  return db.select().from(outbox).orderBy(desc(outbox.id)).limit(100);
}
