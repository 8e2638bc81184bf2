import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { deliver } from '#service/messages/deliver.ts';
import { sendText } from '#service/messages/send.ts';
import { demandOwnSignIn, type SessionContext } from '#service/request-context.ts';
import { passwordOf } from './password.ts';
import type { Identity } from './registration.ts';
import { loginIdentities } from './tables.ts';

/** The subject of each way in that a user has, by its kind. */
export async function identitiesOf(db: Db, userId: number) {
  const rows = await db
    .select({ kind: loginIdentities.kind, subject: loginIdentities.subject })
    .from(loginIdentities)
    .where(eq(loginIdentities.userId, userId));
  return new Map(rows.map(({ kind, subject }) => [kind, subject]));
}

const ofKind = (userId: number, kind: string) =>
  and(eq(loginIdentities.userId, userId), eq(loginIdentities.kind, kind));

/** Gives a user a way in, in place of the one of its kind that they had. Refuses one that is another user's. */
export async function bindIdentity(db: Db, userId: number, { kind, subject }: Identity) {
  await db.delete(loginIdentities).where(ofKind(userId, kind));
  const [bound] = await db
    .insert(loginIdentities)
    .values({ userId, kind, subject })
    .onConflictDoNothing()
    .returning({ id: loginIdentities.id });
  if (!bound) refuseTaken(kind);
}

/** Moves a way to sign in from another user to this one; refused when this one already has another of the same kind. */
export async function moveIdentity(db: Db, { kind, subject }: Identity, userId: number) {
  if ((await db.$count(loginIdentities, ofKind(userId, kind))) > 0) refuseTaken(kind);
  const isMeant = and(eq(loginIdentities.kind, kind), eq(loginIdentities.subject, subject));
  await db.update(loginIdentities).set({ userId }).where(isMeant);
}

const NAMES: Record<string, string> = { PHONE: '手机号', EMAIL: '邮箱', WECHAT_WEB: '微信' };

/** Whoever signs in with a new phone before her account knows it has made an empty account. */
const AFTER_NEW_PHONE =
  '。如果那是用新手机号登录时新产生的空账号，请用该手机号登录，在“个人与账号”中删除账号资料，再回来绑定。';

function refuseTaken(kind: string) {
  const wayOn = kind === 'PHONE' ? AFTER_NEW_PHONE : '';
  return fail(409, 'IDENTITY_TAKEN', `该${NAMES[kind] ?? '登录方式'}已绑定其他账号${wayOn}`);
}

/** Ways to sign in that belong to the user, not to a school. An e-mail address needs a password as well. */
const letsIn = (kind: string, hasPassword: boolean) =>
  kind === 'PHONE' || kind === 'WECHAT_WEB' || (kind === 'EMAIL' && hasPassword);

/** Whether the user can sign in by herself, without the school's sign-on. */
export async function hasOwnSignIn(db: Db, userId: number): Promise<boolean> {
  const { passwordHash } = await passwordOf(db, userId);
  const kinds = [...(await identitiesOf(db, userId)).keys()];
  return kinds.some((kind) => letsIn(kind, passwordHash !== null));
}

type Asker = Pick<SessionContext, 'confinedTo'> & { user: { id: number } };

/** Whether the user has anything outside this account: one of her own, a class or school elsewhere, the console. */
export async function hasPlaceElsewhere(db: Db, userId: number, accountId: string): Promise<boolean> {
  const { rows } = await db.execute(sql`
    select from accounts where owner_user_id = ${userId}
    union all select from class_access where user_id = ${userId} and account_id <> ${accountId}
    union all select from console_members where user_id = ${userId}
    union all select from organization_members m
      where user_id = ${userId} and status = 'ACTIVE'
        and not exists (select from accounts a where a.organization_id = m.organization_id and a.id = ${accountId})
    limit 1`);
  return rows.length > 0;
}

/**
 * For changes that are seen outside the school, such as the name: a session of the school's sign-on may make them only
 * when the user has nothing elsewhere.
 */
export async function demandOnlyPlace(db: Db, { user, confinedTo }: Asker) {
  if (confinedTo && (await hasPlaceElsewhere(db, user.id, confinedTo))) demandOwnSignIn({ confinedTo });
}

/**
 * Whoever runs a school's sign-on can sign in as any of its staff. So in such a session a user may only add a way to
 * sign in when she has none of her own and nothing outside the school.
 */
export async function demandOwnOrFirstSignIn(db: Db, asker: Asker) {
  await demandOnlyPlace(db, asker);
  if (asker.confinedTo && (await hasOwnSignIn(db, asker.user.id))) demandOwnSignIn(asker);
}

/** Warns the owner of a phone that lets in no longer, in case somebody else has changed it. */
export async function tellFormerPhone(db: Db, phone: string | null) {
  if (phone) await deliver(sendText(db, { to: phone, kind: 'FORMER_PHONE' }), db);
}

/** Answers the phone in whose place it comes. */
export async function bindPhone(db: Db, userId: number, phone: string) {
  const before = (await identitiesOf(db, userId)).get('PHONE') ?? null;
  await bindIdentity(db, userId, { kind: 'PHONE', subject: phone });
  return before === phone ? null : before;
}

/** Answers the phone that lets in no longer. */
export async function unbindPhone(db: Db, userId: number, hasPassword: boolean) {
  const identities = await identitiesOf(db, userId);
  const others = [...identities.keys()].filter((kind) => kind !== 'PHONE');
  if (!others.some((kind) => letsIn(kind, hasPassword))) {
    fail(409, 'LAST_SIGN_IN_METHOD', '手机号是目前唯一的登录方式，请先绑定微信，或绑定邮箱并设置密码');
  }
  await db.delete(loginIdentities).where(ofKind(userId, 'PHONE'));
  return identities.get('PHONE') ?? null;
}
