import { eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { heldAccounts } from './accounts.ts';
import { termOf, todayIn } from './catalogue.ts';
import { maskedPhone } from './identifiers.ts';
import { closeSession } from './sessions.ts';
import { loginIdentities, users } from './tables.ts';

async function signedInUser(db: Db, userId: number) {
  const [row] = await db
    .select({
      id: users.id,
      publicId: users.publicId,
      publicCode: users.publicCode,
      displayName: users.displayName,
      avatarUrl: users.avatarUrl,
      gender: users.gender,
      defaultSubject: users.defaultSubject,
      profileVersion: users.profileVersion,
      email: sql<string | null>`max(${loginIdentities.subject}) filter (where ${loginIdentities.kind} = 'EMAIL')`,
      phone: sql<string | null>`max(${loginIdentities.subject}) filter (where ${loginIdentities.kind} = 'PHONE')`,
    })
    .from(users)
    .leftJoin(loginIdentities, eq(loginIdentities.userId, users.id))
    .where(eq(users.id, userId))
    .groupBy(users.id);
  if (!row) return fail(401, 'SESSION_INVALID', '登录已过期，请重新登录');
  const { email, phone, ...user } = row;
  return { ...user, email: email ?? '', accountLabel: phone ? maskedPhone(phone) : (email ?? user.publicCode) };
}

export function sessionEndpoints(api: Api) {
  api.get('/api/me', { access: 'session', raw: true }, async ({ db, ctx }) => ({
    ok: true,
    user: await signedInUser(db, ctx.user.id),
  }));

  api.post('/api/logout', { access: 'public' }, ({ db, request, reply }) => closeSession(db, request, reply));

  api.get('/api/kelvo/v1/roster/accounts', { access: 'session' }, async ({ db, ctx }) => ({
    contractVersion: '1.0.0',
    accounts: await heldAccounts(db, ctx.user.id),
  }));

  api.get('/api/kelvo/v2/school-foundation/context', { access: 'account' }, async ({ db, ctx: { account } }) => {
    const now = await termOf(db, account.id, todayIn(account.timeZone));
    return {
      organization: account.organization,
      roleContexts: account.roles,
      defaultRoleContextId: account.roles[0]?.id ?? null,
      capabilities: account.roles.some(({ role }) => role === 'ORG_ADMIN') ? ['school.manage'] : [],
      activeAcademicYear: now && { name: now.year.name },
      activeTerm: now && { name: now.term.name },
    };
  });
}
