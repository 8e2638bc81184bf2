/*
 * Answers one page of invitation links, ranked by what each user's referrals did within the last
 * so many days. A single query picks the active users who have an invite code and joins their
 * referral counts. The contacts and places are then looked up for the users shown alone. The
 * window decides the numbers and the order but not who is listed, so somebody who invited nobody
 * appears with zeros.
 */
import { and, eq, isNotNull, sql } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { placesOfInvited } from '../../analytics/service/locations/locations.ts';
import type { InvitationLinkPage } from '../../contract/referrals.ts';
import { keptAnswer } from '../kept-answers.ts';
import { contactLabel, contactsOf, masked, meant } from './contacts.ts';
import { windowStart } from './invitation-overview.ts';

interface Row extends Record<string, unknown> {
  userId: number;
  displayName: string;
  code: string;
  claimed: number;
  effective: number;
  paid: number;
  lastEffectiveAt: string | null;
}

/** Everybody's own link, those first that brought most colleagues in the window. */
export async function invitationLinks(
  db: Db,
  { days, query, limit, offset }: { days: number; query: string; limit: number; offset: number },
): Promise<InvitationLinkPage> {
  const since = windowStart(days);
  // A code is compared in upper case, so 'ab12' finds 'AB12'. An empty query leaves this
  // undefined, and `and` drops undefined conditions.
  const isFound = query
    ? sql`(${users.id} in ${meant(query, false)} or ${users.inviteCode} = ${query.toUpperCase()})`
    : undefined;
  const where = and(eq(users.status, 'ACTIVE'), isNotNull(users.inviteCode), isFound);
  // Referrals are grouped before the join, so each user stays one row. `last` has no window
  // filter, so the last effective date may be older than the window. The id settles ties, without
  // which rows could move between pages.
  const { rows } = await db.execute<Row>(sql`
    select ${users.id} as "userId", ${users.displayName} as "displayName", ${users.inviteCode} as code,
      coalesce(brought.claimed, 0) as claimed, coalesce(brought.effective, 0) as effective,
      coalesce(brought.paid, 0) as paid, to_json(brought.last) as "lastEffectiveAt"
    from users left join (
      select inviter_user_id, count(*) filter (where created_at >= ${since})::int as claimed,
        count(*) filter (where bound_at >= ${since})::int as effective,
        count(*) filter (where first_paid_at >= ${since})::int as paid, max(bound_at) as last
      from referrals group by inviter_user_id
    ) brought on brought.inviter_user_id = ${users.id}
    where ${where}
    order by effective desc, claimed desc, ${users.id} desc limit ${limit + 1} offset ${offset}`);
  const shown = rows.slice(0, limit);
  const shownIds = shown.map(({ userId }) => userId);
  const contacts = await contactsOf(db, shownIds);
  const places = await placesOfInvited(db, shownIds);
  // The total is counted only when the page can't tell it. With offset 100, limit 50 and 20 rows
  // found it is 120. A further row, or an empty page behind the end, needs the count, whose key
  // leaves out the days because they don't change who matches.
  return {
    items: shown.map(({ userId, ...row }) => ({
      ...row,
      id: String(userId),
      accountLabel: contactLabel(masked(contacts.get(userId))),
      lastProvince: places.get(userId)?.province ?? '',
      lastCity: places.get(userId)?.city ?? '',
    })),
    total:
      rows.length <= limit && (rows.length > 0 || offset === 0)
        ? offset + rows.length
        : await keptAnswer(db, `links ${query}`, () => db.$count(users, where)),
    limit,
    offset,
    hasMore: rows.length > limit,
  };
}
