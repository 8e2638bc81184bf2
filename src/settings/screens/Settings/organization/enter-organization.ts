import { listBusinessAccounts } from '#core/account/accounts.ts';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { chooseContext, isRequestContextCurrent, readRequestContext } from '#core/request/request-context.ts';

/** Moves its founder into a new school. The page is loaded afresh, so that everything belongs to the new account. */
export async function enterOrganization(organizationId: string): Promise<void> {
  const context = readRequestContext();
  const listed = await listBusinessAccounts();
  if (!isRequestContextCurrent(context) || !mayLeavePage({ byReload: true })) return;
  const account =
    listed.kind === 'ready' ? listed.accounts.find(({ organization }) => organization?.id === organizationId) : null;
  if (account) chooseContext({ accountId: account.id, roleContextId: null, classContextId: null });
  location.replace(account ? '/workbench/school/overview' : '/workbench/');
}
