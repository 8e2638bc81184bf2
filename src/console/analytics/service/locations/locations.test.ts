/*
 * Tests the way from stored sessions to what an operator reads about locations. The setup gives
 * four teachers sessions with addresses, renews the facts and then runs the locating once; the
 * tests for the overview, list, filters and masking read that one result. Invitations and the
 * address of a live session are tested on top of it.
 */
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { inviteProfile, referrals } from '#core/service/referrals.ts';
import { sessions } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, openBrowser } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { renewAllFacts } from '../../../service/people/facts.ts';
import { invitationLinks } from '../../../service/people/invitation-links.ts';
import { type BuiltOperator, buildOperator } from '../../../service/testing.ts';
import type { LocationUserPage } from '../../contract/locations.ts';
import { locateTeachers } from './locate-teachers.ts';
import { placeOf } from './place-of.ts';

const service = runTestService();
const LOCATIONS = '/api/kelvo/v1/platform/locations';
let admin: BuiltOperator;
let viewer: BuiltOperator;
let moved: BuiltTeacher;
let desks: BuiltTeacher[];

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);

/**
 * Reads through the real routes with the operator's cookie, so rights and query checks take part
 * as well.
 */
async function read<Answer>(operator: BuiltOperator, path = '') {
  const { body } = await openBrowser(service.origin, operator.cookie)('GET', LOCATIONS + path);
  return body.data as Answer;
}

beforeAll(async () => {
  const { db } = service;
  admin = await buildOperator(db);
  viewer = await buildOperator(db, 'viewer');
  // Built after both operators and before the other teachers; the pages below rely on this order
  // of user numbers.
  moved = await buildTeacher(db, { displayName: '顾晚舟' });
  desks = [await buildTeacher(db), await buildTeacher(db), await buildTeacher(db)];
  // The sessions expire at once, which does not matter here: locating asks when a session was last
  // seen, not whether it still holds. The token hash joins user and address to keep the sessions
  // apart.
  const seen = async ({ userId }: { userId: number }, ip: string, minutes: number) => {
    const lastSeenAt = minutesAgo(minutes);
    await db
      .insert(sessions)
      .values({ userId, ip, lastSeenAt, tokenHash: `${userId} ${ip}`, deviceName: '', expiresAt: new Date() });
  };
  const [one, other, abroad] = desks as [BuiltTeacher, BuiltTeacher, BuiltTeacher];
  await seen(moved, '202.106.0.20', 90);
  // An IPv4 address in IPv6 form; it must come out as plain 120.24.78.68. It is newer than the one
  // before, and the private one after it must not replace it.
  await seen(moved, '::ffff:120.24.78.68', 60);
  await seen(moved, '192.168.1.7', 30); // at school
  await seen(one, '202.98.224.68', 50);
  await seen(other, '202.98.224.68', 40);
  await seen(abroad, '8.8.8.8', 40);
  // The list and the overview start from or join the teacher facts, so without this step they
  // would find nobody.
  await renewAllFacts(db);
  await locateTeachers(db);
});

// Looked up directly, without the database. What is not known is an empty text and not null: a
// province may come without a city, and an address may have neither and be UNKNOWN.
test.each([
  ['202.106.0.20', 'DOMESTIC', '北京市', '北京市'],
  ['2409:8a00::1', 'DOMESTIC', '北京市', '北京市'],
  ['110.157.0.1', 'DOMESTIC', '新疆维吾尔自治区', '塔城地区'],
  ['168.95.1.1', 'DOMESTIC', '台湾省', ''],
  ['8.8.8.8', 'OVERSEAS', '', ''],
  ['2001:4860:4860::8888', 'UNKNOWN', '', ''],
])('%s belongs to %s %s %s', (address, regionCategory, province, city) => {
  expect(placeOf(address)).toEqual({ regionCategory, province, city });
});

// The teacher who moved counts once, at the later of her two public addresses. Two share one
// address, one is abroad: 3 + 1 = 4.
test('each teacher stands at her latest public address, and who was never seen stays in the list', async () => {
  expect(await read(viewer)).toEqual({
    totalUsers: 4,
    domesticUsers: 3,
    overseasUsers: 1,
    unresolvedUsers: 0,
    regions: [
      { province: '西藏自治区', users: 2, cities: [{ city: '拉萨市', users: 2 }] },
      { province: '广东省', users: 1, cities: [{ city: '深圳市', users: 1 }] },
    ],
  });
  const page = await read<LocationUserPage>(admin, '/users?limit=3');
  // Six people are listed, but only four have a location. The two operators have the lowest
  // numbers and were never seen, so they open the first page with null.
  expect(page).toMatchObject({ totalUsers: 6, observedUsers: 4, hasMore: true });
  expect(page.users.map(({ ip }) => ip)).toEqual([null, null, '120.24.78.68']);
  const rest = await read<LocationUserPage>(admin, '/users?limit=3&offset=3');
  expect(rest.hasMore).toBe(false);
  expect(rest.users.map(({ userId }) => userId)).toEqual(desks.map(({ userId }) => userId));
});

// The third case shows that a province outweighs the region: the teacher there is not overseas and
// is found all the same. Nobody is unresolved, as those never seen do not match that filter.
test.each([
  ['?province=西藏自治区', 2],
  ['?province=西藏自治区&city=那曲市', 0],
  ['?province=广东省&region=overseas', 1],
  ['?region=overseas', 1],
  ['?region=domestic', 3],
  ['?region=unresolved', 0],
])('the filter %s finds %i', async (filter, found) => {
  const page = await read<LocationUserPage>(viewer, `/users${filter}`);
  expect([page.users.length, page.totalUsers]).toEqual([found, found]);
});

test('only administrators read an address; others see who shares one', async () => {
  const [one, other] = (await read<LocationUserPage>(viewer, '/users?province=西藏自治区')).users;
  // The viewer gets a mark of eight hex digits instead of the address. It is equal for equal
  // addresses, so sharing can still be seen.
  expect(one?.ip).toMatch(/^已隐藏 [0-9a-f]{8}$/);
  expect(other?.ip).toBe(one?.ip);
  const path = `/users/${moved.userId}`;
  // The whole answer is searched, so the address may not slip out through another field either.
  expect(JSON.stringify(await read(viewer, path))).not.toContain('120.24');
  expect(await read(admin, path)).toMatchObject({ displayName: '顾晚舟', location: { ip: '120.24.78.68' } });
});

test('an invitation tells where the latest colleague who came by it is', async () => {
  const { db } = service;
  await inviteProfile(db, admin.userId); // gives her a code
  // The teacher who moved came one minute ago and the other two minutes ago, so the place of the
  // first is expected while both count as claimed.
  await db.insert(referrals).values(
    [moved, desks[0] as BuiltTeacher].map(({ userId }, index) => ({
      refereeUserId: userId,
      inviterUserId: admin.userId,
      createdAt: minutesAgo(index + 1),
      rewardDays: 0,
    })),
  );
  const { items } = await invitationLinks(db, { days: 7, query: '', limit: 50, offset: 0 });
  expect(items).toMatchObject([{ claimed: 2, lastProvince: '广东省', lastCity: '深圳市' }]);
});

test('a session takes on the address from which it is used', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const own = eq(sessions.userId, teacher.userId);
  await db
    .update(sessions)
    .set({ lastSeenAt: minutesAgo(2), ip: '120.24.78.68' })
    .where(own);
  // The test calls from the machine itself, so the stored address must change to 127.0.0.1.
  await openBrowser(service.origin, teacher.cookie)('GET', '/api/me');
  expect((await db.select().from(sessions).where(own))[0]?.ip).toBe('127.0.0.1');
});
