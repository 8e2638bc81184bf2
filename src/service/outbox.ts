import { desc } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { outbox } from './tables.ts';

interface Message {
  channel: 'SMS' | 'MAIL' | 'WEBHOOK';
  recipient: string;
  text: string;
}

/** Stands in for whatever isn't connected: the message waits on the page /dev/outbox. */
export async function putInOutbox(db: Db, message: Message) {
  await db.insert(outbox).values(message);
}

export function listOutbox(db: Db) {
  return db.select().from(outbox).orderBy(desc(outbox.id)).limit(100);
}
