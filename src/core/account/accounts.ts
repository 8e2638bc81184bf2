/*
 * Fetches the business accounts of the signed-in user and accepts the list whole or not at all.
 * The outer answer is checked first; then `checkAccounts` tests the rows, looks for duplicates and
 * sorts. Failures come back as an `unavailable` value with a message to show, except an aborted
 * request, which is thrown.
 */
import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { isAbortError } from '#core/request/errors.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';

const notBlank = z.string().check(z.regex(/\S/));
/**
 * Only the empty string is refused; unlike `notBlank`, this lets spaces pass.
 */
const id = z.string().check(z.minLength(1));

/**
 * `role` may be any text, but an unknown `scopeType` or `source` fails the role, with it the
 * account, and so the whole list.
 */
const roleContext = z.object({
  id: z.string(),
  role: z.string(),
  organizationId: z.string(),
  scopeType: z.enum(['ORGANIZATION', 'CLASS', 'ORGANIZATION_UNIT']),
  scopeId: z.string(),
  source: z.enum(['ROLE_BINDING', 'TEACHING_ASSIGNMENT', 'ORGANIZATION_UNIT_AUTHORIZATION']),
});

const accountFields = {
  id,
  name: notBlank,
  displayName: notBlank,
  avatarUrl: z.nullable(z.string()),
  timeZone: notBlank,
  roles: z.array(roleContext),
};

/**
 * `kind` decides about `organization`: a personal account must have null there, an organisation's
 * account an id and a name.
 */
const businessAccount = z.discriminatedUnion('kind', [
  z.object({ ...accountFields, kind: z.literal('PERSONAL'), organization: z.null() }),
  z.object({ ...accountFields, kind: z.literal('ORGANIZATION'), organization: z.object({ id, name: notBlank }) }),
]);

export type RoleContext = z.infer<typeof roleContext>;
export type BusinessAccount = z.infer<typeof businessAccount>;

export type AccountListResult =
  { kind: 'ready'; accounts: BusinessAccount[] } | { kind: 'unavailable'; message: string };

const unavailable = (message: string): AccountListResult => ({ kind: 'unavailable', message });

/**
 * The accounts of the signed-in user, the personal one first. The request names no account, so it goes on when another
 * one is chosen.
 */
export async function listBusinessAccounts(signal?: AbortSignal): Promise<AccountListResult> {
  try {
    const response = await rawFetch('/api/kelvo/v1/roster/accounts', {
      method: 'GET',
      credentials: 'include',
      cache: 'no-store',
      headers: { Accept: 'application/json' },
      signal,
    });
    const body = await readJson(response);
    // Whatever isn't a record becomes an empty one, so the checks below can read its fields
    // without throwing and end in `unavailable`.
    const answer = isRecord(body) ? body : {};
    const data = isRecord(answer.data) ? answer.data : {};
    // The version must match exactly: '1.0.1' would be refused like '2.0.0'.
    if (!response.ok || answer.ok !== true || data.contractVersion !== '1.0.0' || !Array.isArray(data.accounts)) {
      const message = isRecord(answer.error) ? answer.error.message : null;
      return unavailable(typeof message === 'string' && message ? message : '暂时无法读取账号');
    }
    return checkAccounts(data.accounts);
  } catch (error) {
    // An abort isn't a failed connection, so the caller gets the error itself and has no message
    // to show.
    if (isAbortError(error)) throw error;
    return unavailable('暂时无法连接账号服务');
  }
}

function checkAccounts(rows: unknown[]): AccountListResult {
  // One account of a wrong form makes the whole list invalid. Valid ones keep the fields that the schema doesn't name.
  const isAccount = (row: unknown): row is BusinessAccount => z.safeParse(businessAccount, row).success;
  if (!rows.every(isAccount)) return unavailable('账号服务返回的数据格式无效');

  const ids = new Set(rows.map((account) => account.id));
  // Personal accounts add nothing here, as `flatMap` drops the empty array. Accounts 2 and 3 of
  // one organisation pass the check on ids but fail the second one, with 1 < 2.
  const organizationIds = rows.flatMap((account) => account.organization?.id ?? []);
  if (ids.size < rows.length || new Set(organizationIds).size < organizationIds.length) {
    return unavailable('账号服务返回了重复的账号');
  }
  const nameOf = (account: BusinessAccount) => account.organization?.name ?? account.name;
  // Sorts a copy and leaves `rows` in order. A personal account against an organisation gives 0 -
  // 1 = -1 and goes first; equal kinds give 0, and the names decide.
  const accounts = [...rows].sort(
    (a, b) =>
      Number(a.kind === 'ORGANIZATION') - Number(b.kind === 'ORGANIZATION') ||
      nameOf(a).localeCompare(nameOf(b), 'zh-CN'),
  );
  return { kind: 'ready', accounts };
}
