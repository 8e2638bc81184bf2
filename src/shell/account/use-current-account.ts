import { useSelectedAccountId } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { useInvitationAccess } from './use-invitation-access.ts';

/** What guests and demo builds see in place of one. */
export const SAMPLE_ACCOUNT = { id: 'preview-personal', kind: 'PERSONAL', name: '示例老师' } as const;

/** The account chosen, else the teacher's own. */
export const pickCurrent = <Account extends { id: string; kind: string }>(
  accounts: readonly Account[],
  selectedId: string | null,
): Account | undefined =>
  accounts.find(({ id }) => id === selectedId) ?? accounts.find(({ kind }) => kind === 'PERSONAL') ?? accounts[0];

/** The account in which the user works, as the frame shows it. */
export function useCurrentAccount() {
  const { session, availableAccounts, schoolContext } = useSession();
  const selectedId = useSelectedAccountId();
  const mayInvite = useInvitationAccess();
  const current = session ? pickCurrent(availableAccounts, selectedId) : SAMPLE_ACCOUNT;
  return {
    accountId: current?.id,
    workspaceName: current?.name ?? schoolContext?.organization.name ?? '当前账号',
    canInviteTeachers: isDemoBuild || mayInvite || Boolean(schoolContext?.capabilities?.includes('school.manage')),
  };
}
