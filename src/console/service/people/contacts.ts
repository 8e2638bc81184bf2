import { inArray, type SQL, sql } from 'drizzle-orm';
import { maskedEmail, maskedPhone, phoneNumber } from '#core/service/identifiers.ts';
import { loginIdentities } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';

export interface Contacts {
  phone?: string;
  email?: string;
}

/** What these people sign in with. */
export async function contactsOf(db: Db, userIds: number[]): Promise<Map<number, Contacts>> {
  const found = new Map<number, Contacts>();
  if (userIds.length === 0) return found;
  const rows = await db
    .select({ userId: loginIdentities.userId, kind: loginIdentities.kind, subject: loginIdentities.subject })
    .from(loginIdentities)
    .where(inArray(loginIdentities.userId, userIds));
  for (const { userId, kind, subject } of rows) {
    const contacts = found.get(userId) ?? {};
    if (kind === 'PHONE') contacts.phone = subject;
    if (kind === 'EMAIL') contacts.email = subject;
    found.set(userId, contacts);
  }
  return found;
}

export const masked = ({ phone, email }: Contacts = {}): Contacts => ({
  phone: phone && maskedPhone(phone),
  email: email && maskedEmail(email),
});

/** The contact that names a person in a list: that with which they registered, when they still have it. */
export const contactLabel = ({ phone, email }: Contacts, method?: string) =>
  (method === 'EMAIL' ? email || phone : phone || email) ?? '';

/** Before a phone number, as address books write it. */
const COUNTRY = /^(\+|00)86/;

const escaped = (text: string) => text.replace(/[\\%_]/g, '\\$&');

/**
 * The ids of whom a search means, by its form: digits are a user's number or a phone, the rest a name or a public code.
 * Parts of a mail address find only for who may see it whole, or it could be guessed letter by letter.
 */
export function meant(query: string, seesContacts: boolean): SQL {
  const text = query.trim().replace(/^#(?=\d)/, '');
  const phone = phoneNumber(text.replace(COUNTRY, ''));
  if (phone) return sql`(select user_id from login_identities where kind = 'PHONE' and subject = ${phone})`;
  if (/^\d{1,9}$/.test(text)) return sql`(${Number(text)})`;

  // Chinese has no capitals, and without them names are compared much faster.
  const hasCapitals = text.toLowerCase() !== text.toUpperCase();
  const named = sql`select id from users where display_name ${hasCapitals ? sql`ilike` : sql`like`} ${`%${escaped(text)}%`}`;
  if (!/[a-z]/i.test(text)) return sql`(${named})`;
  const address = text.toLowerCase();
  const isSubject = seesContacts ? sql`subject like ${`%${escaped(address)}%`}` : sql`subject = ${address}`;
  return sql`(${named} union select id from users where public_code = ${text.toUpperCase()}
    union select user_id from login_identities where kind = 'EMAIL' and ${isSubject})`;
}
