import type { BusinessAccount } from '#core/account/accounts.ts';
import { answersOneTimeLink, isDemoId } from '#core/request/request-context.ts';
import type { AccountContext } from './account-context.ts';
import { readReturnPath } from './return-path.ts';

/** Said where another class is shown in its place. */
export const FOREIGN_CLASS = '当前账号中没有链接里的班级：可能已归档，或需要班主任邀请你加入。';

export interface ChosenAccount {
  account: BusinessAccount;
  context: AccountContext;
}

/** After a sign-in the link's address is the one remembered before it. */
function linkedClassId(): string | null {
  const { pathname, searchParams, search } = new URL(readReturnPath() ?? location.href, location.href);
  const classId = searchParams.get('classId');
  return isDemoId(classId) || answersOneTimeLink(pathname, search) ? null : classId;
}

/**
 * In a new tab the address decides which account is chosen, since a link may lead to a class of any of them.
 * `isForeign` when none has that class.
 */
export async function followClassLink(
  first: ChosenAccount,
  others: readonly BusinessAccount[],
  resolve: (account: BusinessAccount) => Promise<ChosenAccount | undefined>,
): Promise<{ chosen: ChosenAccount; isForeign: boolean }> {
  const classId = linkedClassId();
  const isIn = (one?: ChosenAccount) => one?.context.classes.some(({ id }) => id === classId);
  if (!classId || isIn(first)) return { chosen: first, isForeign: false };
  let isForeign = true;
  for (const other of others) {
    try {
      const found = await resolve(other);
      if (found && isIn(found)) return { chosen: found, isForeign: false };
    } catch {
      isForeign = false; // it may be there
    }
  }
  return { chosen: first, isForeign };
}
