import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { SignedInUser } from '#service/request-context.ts';

/**
 * Everybody whom a teacher's pages may name: students, their guardians, teachers. Notices tell of all accounts, also of
 * a school that the teacher has left.
 */
export async function namesKnownTo(db: Db, user: SignedInUser): Promise<string[]> {
  const { rows } = await db.execute<{ name: string }>(sql`
    with known as (
      select id, organization_id from accounts where owner_user_id = ${user.id}
        or organization_id in (select organization_id from organization_members where user_id = ${user.id})
        or id in (select account_id from class_access where user_id = ${user.id})
    )
    select name from students, unnest(array[full_name, preferred_name, guardian_name]) as name
    where account_id in (select id from known) and length(name) > 1
    union
    select display_name from users where length(display_name) > 1 and id in (
      select user_id from class_access where account_id in (select id from known)
      union select user_id from organization_members where organization_id in (select organization_id from known)
      union select guardian_user_id from guardian_links join students on students.id = student_id
        where account_id in (select id from known)
      union select ${user.id}::integer
    )`);
  return rows.map(({ name }) => name);
}

/** Puts a number in the place of every name that occurs in `texts`. */
export function pseudonyms(texts: string[], names: string[]) {
  // A school has ten thousand names: looking for each of them in a long page would hold up everybody else.
  const beginnings = new Set<string>();
  for (const text of texts) for (let at = 0; at < text.length; at++) beginnings.add(text.slice(at, at + 2));
  const isPresent = (name: string) => beginnings.has(name.slice(0, 2)) && texts.some((text) => text.includes(name));
  // Longest first: 欧阳思远 is not somebody called 欧阳思.
  const present = names.filter(isPresent).sort((a, b) => b.length - a.length);
  const anyName = new RegExp(present.map(asPattern).join('|') || '(?!)', 'g');
  return {
    hide: (text: string) => text.replace(anyName, (name) => `化名${present.indexOf(name) + 1}号`),
    /** `json` is text inside of which quotes and the like must stay escaped. */
    revealInJson: (json: string) =>
      json.replace(/化名(\d+)号/g, (pseudonym, number) =>
        JSON.stringify(present[number - 1] ?? pseudonym).slice(1, -1),
      ),
  };
}

/** Latin names count as whole words only: Li is not part of Link. */
function asPattern(name: string): string {
  const escaped = name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return /^\w.*\w$/.test(name) ? `\\b${escaped}\\b` : escaped;
}
