/*
 * Groups recently registered teachers by the channel of their first touch, and counts the
 * campaigns of first and latest touches. One cohort expression goes into all these queries, so
 * their numbers concern the same people. The totals are summed up from the rows by channel and
 * method, not asked for again.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { ChannelAttribution } from '../../contract/growth.ts';
import { channelLabels } from '../../model/channels.ts';
import { instant } from '../days.ts';
import { lastDays } from '../windows.ts';

const UNKNOWN = 'UNKNOWN';
const MOST_CAMPAIGNS = 20;

type Row<Type> = { [Key in keyof Type]: Type[Key] };

/** How the teachers who registered within these days had first come. */
export const channelAttribution = (db: Db, windowDays: number): Promise<ChannelAttribution> =>
  keptAnswer(db, `channels ${windowDays}`, async () => {
    const generatedAt = new Date().toISOString();
    // The join with `teacher_facts` leaves out users who are not teachers. The queries below rely
    // on the alias `cohort`.
    const cohort = sql`(
      select u.id, u.registration_method from users u join teacher_facts f on f.user_id = u.id
      where u.created_at >= ${instant(lastDays(windowDays).from)}) cohort`;
    const read = async <Type>(query: SQL) => (await db.execute<Row<Type>>(query)).rows as Type[];

    // The left join keeps teachers without a first touch, under UNKNOWN. `referred` looks at all
    // touches of a person: somebody who first came by another channel and was referred later
    // counts too.
    const methods = await read<{ key: string; method: string; users: number; referred: number }>(sql`
      select coalesce(t.channel, ${UNKNOWN}) as key, registration_method as method, count(*)::int as users,
        (count(*) filter (where exists (
          select from acquisition_touches r where r.user_id = cohort.id and r.referred)))::int as referred
      from ${cohort} left join acquisition_touches t on t.user_id = cohort.id and t.touch = 'FIRST'
      group by 1, 2 order by 3 desc, 2`);
    // The rows are one for each channel and method, so a channel can appear several times and is
    // made unique first.
    const channels = [...new Set(methods.map(({ key }) => key))]
      .map((key) => {
        const registrationMethods = methods.filter((row) => row.key === key);
        return {
          key,
          label: channelLabels[key] ?? key,
          users: sum(registrationMethods, 'users'),
          registrationMethods: registrationMethods.map(({ method, users }) => ({ method, users })),
        };
      })
      .sort((one, other) => other.users - one.users);
    const registeredUsers = sum(methods, 'users');
    const unknownUsers = channels.find(({ key }) => key === UNKNOWN)?.users ?? 0;
    // Looks at all first touches, not only those of the cohort, and is null as long as there are
    // none.
    const [started] = await read<{ at: string | null }>(sql`
      select min(at) as at from acquisition_touches where touch = 'FIRST'`);
    // First touches without a campaign are left out, null ones too, as a comparison with null is
    // never true. Latest touches keep them, under an empty text.
    return {
      windowDays,
      registeredUsers,
      attributedUsers: registeredUsers - unknownUsers,
      unknownUsers,
      referralAttributedUsers: sum(methods, 'referred'),
      channels,
      firstTouchCampaigns: await read(sql`
        select campaign, count(*)::int as users
        from ${cohort} join acquisition_touches t on t.user_id = cohort.id and t.touch = 'FIRST'
        where campaign <> '' group by 1 order by 2 desc, 1 limit ${MOST_CAMPAIGNS}`),
      latestCampaignTouches: await read(sql`
        select coalesce(campaign, '') as campaign, channel, coalesce(medium, '') as medium, count(*)::int as users
        from ${cohort} join acquisition_touches t on t.user_id = cohort.id and t.touch = 'LATEST'
        group by 1, 2, 3 order by 4 desc, 1, 2, 3 limit ${MOST_CAMPAIGNS}`),
      collectionStartedAt: started?.at ? new Date(started.at).toISOString() : null,
      generatedAt,
    };
  });

const sum = <Key extends string>(rows: readonly Record<Key, number>[], key: Key) =>
  rows.reduce((total, row) => total + row[key], 0);
