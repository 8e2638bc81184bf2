import { sql } from 'drizzle-orm';
import { DomainRegistry } from '#core/registries/domains.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import type { Db } from '#service/database/db.ts';
import type { SignedInUser } from '#service/request-context.ts';
import agentRequest from './agent-request.json' with { type: 'json' };

/**
 * Everybody whom a teacher's pages may name: students, their guardians, teachers, who is in her circles or wants to be.
 * Notices tell of all accounts, also of a school that the teacher has left. Other circles show names without their
 * beginning.
 */
export async function namesKnownTo(db: Db, user: SignedInUser): Promise<string[]> {
  const { rows } = await db.execute<{ name: string }>(sql`
    with mine as (select organization_id from organization_members where user_id = ${user.id}),
    known as (
      select id, organization_id from accounts where owner_user_id = ${user.id}
        or organization_id in (select organization_id from mine)
        or id in (select account_id from class_access where user_id = ${user.id})
    )
    select name from students, unnest(array[full_name, preferred_name, guardian_name]) as name
    where account_id in (select id from known) and length(name) > 1
    union
    select display_name from directory_entries
    where account_id in (select id from known) and length(display_name) > 1
    union
    select display_name from users where length(display_name) > 1 and id in (
      select user_id from class_access where account_id in (select id from known)
      union select user_id from organization_members where organization_id in (
        select organization_id from known union select organization_id from mine
      )
      union select guardian_user_id from guardian_links join students on students.id = student_id
        where account_id in (select id from known)
      union select ${user.id}::integer
    )
    union
    select '*' || substr(display_name, 2) from users where length(display_name) > 1 and id in (
      select user_id from organization_members m join organizations o on o.id = m.organization_id and o.kind = 'CIRCLE'
      union select creator_user_id from organizations where kind = 'CIRCLE'
    )`);
  return rows.map(({ name }) => name);
}

/** What people are called who have given no name, and what the workbench and the page's text say themselves. */
const OWN_WORDS = [
  '家长 监护人 爸爸 妈妈 老师 教师 班主任 学生 同学 用户 管理员 校长 打开 查看 返回 更多 设置 搜索 通知 请假 作业 成员',
  ...[...DomainRegistry.all, ...RouteRegistry.all].map(({ label }) => label),
  agentRequest.system,
].join('\n');

/** Puts a number in the place of every name that occurs in the text. */
export function pseudonyms(text: string, names: string[]) {
  // A school has ten thousand names: looking for each of them in a long page would hold up everybody else.
  const beginnings = new Set<string>();
  for (let at = 0; at < text.length; at++) beginnings.add(text.slice(at, at + 2));
  const isPresent = (name: string) => beginnings.has(name.slice(0, 2)) && text.includes(name);
  const isName = (name: string) => /\p{L}/u.test(name) && !new RegExp(asPattern(name)).test(OWN_WORDS);
  // Longest first: 欧阳思远 is not somebody called 欧阳思.
  const present = names.filter((name) => isPresent(name) && isName(name)).sort((a, b) => b.length - a.length);
  const anyName = new RegExp(present.map(asPattern).join('|') || '(?!)', 'g');
  return {
    hide: (words: string) => words.replace(anyName, (name) => `化名${present.indexOf(name) + 1}号`),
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
