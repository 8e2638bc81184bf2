import { findConsoleSession } from '#core/service/console-sessions.ts';
import type { OperatorRole } from '#core/service/operators.ts';
import { type Exchange, resolveSession } from '#core/service/sessions.ts';
import type { Db } from './database/db.ts';
import { fail, type WayOn } from './fail.ts';

export interface SignedInUser {
  id: number;
  publicId: string;
  displayName: string;
}

export interface Session {
  id: string;
  user: SignedInUser;
  confinedTo: string | null;
}

/** One role that a user holds in an account; the id is that of the row it comes from. */
export interface RoleContext {
  id: string;
  role: string;
  organizationId: string;
  scopeType: string;
  scopeId: string;
  source: string;
  className?: string;
  subjectName?: string;
  organizationUnitName?: string;
}

export interface HeldAccount {
  id: string;
  kind: 'PERSONAL' | 'ORGANIZATION';
  name: string;
  displayName: string;
  avatarUrl: string | null;
  timeZone: string;
  roles: RoleContext[];
  organization: { id: string; name: string; slug: string | null } | null;
  /** The user works in one of its classes, and is no member: the account itself is not hers. */
  isVisited?: true;
}

export interface PublicContext {
  user: SignedInUser | null;
  sessionId: string | null;
  confinedTo?: string | null;
}

export interface SessionContext {
  user: SignedInUser;
  sessionId: string;
  /**
   * The account that the session reaches alone: that of the school whose sign-on has opened it. What a school says of a
   * person holds there and nowhere else. null: she has signed in by a way of her own.
   */
  confinedTo: string | null;
  /** The account in which the page works, where it names one. */
  accountId?: string;
}

export interface AccountContext extends SessionContext {
  account: HeldAccount;
  /** The role that the page works in; null: every role that the user holds in the account. */
  role: RoleContext | null;
  /** The account of the first class that was asked for and may be reached. */
  home?: string;
}

/** A member of the operators' console who has proved in this browser who she is. */
export interface ConsoleContext extends SessionContext {
  operatorRole: OperatorRole;
  consoleSessionId: string;
}

export interface ContextOf {
  public: PublicContext;
  session: SessionContext;
  person: SessionContext;
  account: AccountContext;
  console: ConsoleContext;
}
export type Access = keyof ContextOf;
/** For what works with or without a session or an account. */
export type AnyContext = PublicContext & { account?: HeldAccount };

export async function readContext(db: Db, exchange: Exchange, access: Access): Promise<ContextOf[Access]> {
  const { request } = exchange;
  const { [ACCOUNT]: accountId = null, [ROLE]: roleId } = request.headers as Record<string, string | undefined>;
  // Somebody else may have signed in since the page was opened: it must not write into their records.
  const namesAccount = accountId && access !== 'public' && access !== 'console' && !WITHOUT_SELECTION.test(request.url);
  const isSelected = access === 'account' || namesAccount;
  const session = await resolveSession(db, exchange, isSelected ? accountId : undefined);
  if (!session || session === 'expired') {
    if (access === 'public') return { user: null, sessionId: null };
    if (session) return fail(401, 'SESSION_INVALID', '登录已过期，请重新登录');
    return fail(401, 'UNAUTHENTICATED', '请先登录');
  }
  const { user, confinedTo } = session;
  const signedIn = { user, sessionId: session.id, confinedTo };
  if (access === 'person' || access === 'console') demandOwnSignIn(signedIn);
  if (access === 'console') {
    const running = await findConsoleSession(db, request, signedIn);
    if (!running) {
      const wayOn = { href: '/workbench/admin', label: '进入平台后台' };
      return fail(403, 'CONSOLE_CLOSED', '后台授权已失效，请重新验证', { wayOn } satisfies WayOn);
    }
    return { ...signedIn, operatorRole: running.role, consoleSessionId: running.id };
  }
  if (!isSelected) return { ...signedIn, ...(confinedTo && { accountId: confinedTo }) };
  const selected = select(session, accountId, roleId);
  return { ...signedIn, accountId: selected.account.id, ...(access === 'account' && selected) };
}

/** For what is a person's own, or reaches other schools. */
export function demandOwnSignIn({ confinedTo }: Pick<SessionContext, 'confinedTo'>) {
  if (confinedTo) fail(403, 'OWN_SIGN_IN_REQUIRED', OWN_SIGN_IN_REQUIRED);
}

export const OWN_SIGN_IN_REQUIRED =
  '你是通过学校登录的，只能使用这所学校的内容。请退出后用自己的手机号或微信登录，再使用这项功能。';

const ACCOUNT = 'x-kelvo-account-context';
const ROLE = 'x-kelvo-role-context';

/**
 * Requests that work without a selected account. A page may still name the one of an earlier user there, so it is
 * ignored.
 */
const WITHOUT_SELECTION = /^\/api\/(me|logout|kelvo\/v1\/(platform|telemetry|auth|roster\/accounts))\b/;

/** The account and role that the page names; the browser starts over when the user no longer holds them. */
function select(
  { accounts, confinedTo }: Session & { accounts: HeldAccount[] },
  accountId: string | null,
  roleId: string | undefined,
) {
  const isFirst = ({ kind }: HeldAccount) => kind === 'PERSONAL' || confinedTo !== null;
  const account = accounts.find((held) => (accountId ? held.id === accountId : isFirst(held)));
  const role = roleId ? account?.roles.find(({ id }) => id === roleId) : null;
  if (!account || role === undefined) return fail(403, 'ACCOUNT_UNAVAILABLE', '当前账号或角色已失效，请重新选择');
  return { account, role };
}
