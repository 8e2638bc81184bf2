/*
 * Serves what a page needs about its session: the user, their profile, their accounts, the school
 * context and logging out. Except for logging out, the handlers take the user or account from the
 * checked context and not from the request.
 */
import type { Api } from '#service/endpoint.ts';
import { can } from '#service/rights.ts';
import { heldAccounts } from './accounts.ts';
import { termOf, todayIn } from './catalogue.ts';
import { demandOnlyPlace } from './identities.ts';
import { ProfileChange, saveProfile, signedInUser } from './profile.ts';
import { closeSession } from './sessions.ts';

export function sessionEndpoints(api: Api) {
  api.get('/api/me', { access: 'session', raw: true }, async ({ db, ctx }) => ({
    ok: true,
    user: await signedInUser(db, ctx),
  }));

  // The large limit lets a picture through as a data: address; saveProfile then leaves it out
  // instead of the whole save failing.
  api.patch(
    '/api/me/profile',
    { access: 'session', body: ProfileChange, bodyLimit: 3 * 1024 * 1024 },
    async ({ db, ctx, body }) => {
      await demandOnlyPlace(db, ctx); // her name is the same everywhere
      return saveProfile(db, ctx.user.id, body);
    },
  );

  api.post('/api/logout', { access: 'public', evenIfDiskIsFull: true }, ({ db, request, reply }) =>
    closeSession(db, request, reply),
  );

  api.get('/api/kelvo/v1/roster/accounts', { access: 'session' }, async ({ db, ctx }) => ({
    contractVersion: '1.0.0',
    accounts: await heldAccounts(db, ctx),
  }));

  api.get('/api/kelvo/v2/school-foundation/context', { access: 'account' }, async ({ db, ctx }) => {
    const { account } = ctx;
    // Today is taken in the account's time zone, since around midnight the date can differ from
    // the server's. Without a term both active fields stay empty.
    const now = await termOf(db, account.id, todayIn(account.timeZone));
    return {
      organization: account.organization,
      roleContexts: account.roles,
      defaultRoleContextId: account.roles[0]?.id ?? null,
      capabilities:
        account.organization && (await can(db, ctx, 'SCHOOL_MANAGE'))
          ? ['school.manage', 'school.teaching_assignment.manage']
          : [],
      activeAcademicYear: now && { name: now.year.name },
      activeTerm: now && { name: now.term.name },
    };
  });
}
