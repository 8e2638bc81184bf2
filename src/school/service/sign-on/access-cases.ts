/*
 * Lists the access cases for the endpoints of school sign-on and directory synchronisation, and
 * makes the rows that their paths refer to. The table gives each route the body and headers it is
 * called with, while signOnIds inserts a provider, a source and a run. The same provider fields
 * serve both the request that creates one and the row inserted directly.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { directorySyncRuns, directorySyncSources } from '../directory-sync/tables.ts';
import { callbackUrl } from './providers.ts';
import { ssoProviders } from './tables.ts';

const SSO = '/api/kelvo/v1/school-sso';
const SYNC = '/api/kelvo/v1/school-directory-sync';

/**
 * An entity tag in HTTP includes its quotes, so they are part of the value. Only the two cases
 * that change a provider or apply a run send it.
 */
const headers = { 'if-match': '"1"' };
const reason = '测试权限';
const provider = {
  name: '钉钉',
  protocol: 'OAUTH2',
  providerKind: 'DINGTALK',
  tenantId: 'qinghe',
  agentId: null,
  issuerUrl: 'https://login.example.cn/qinghe',
  clientId: 'kelan',
  scopes: [],
} as const;

/** Signing in through the school, and the directory that comes from the same platforms. */
export const signOnAccess: AccessCases = {
  [`GET ${SSO}/providers`]: { for: 'SCHOOL', inEveryRole: true },
  [`POST ${SSO}/providers`]: {
    for: 'SCHOOL',
    inEveryRole: true,
    body: { ...provider, clientSecret: 'secret', redirectUri: callbackUrl(), status: 'DRAFT' },
  },
  [`PATCH ${SSO}/providers/:providerId`]: {
    for: 'SCHOOL',
    inEveryRole: true,
    headers,
    body: { status: 'DISABLED', reason },
  },
  [`GET ${SYNC}/sources`]: { for: 'SCHOOL', inEveryRole: true },
  [`PUT ${SYNC}/sources/:providerId`]: {
    for: 'SCHOOL',
    inEveryRole: true,
    body: { schedule: 'MANUAL', status: 'DISABLED', directorySecret: null, reason },
  },
  [`POST ${SYNC}/sources/:sourceId/preview`]: { for: 'SCHOOL', inEveryRole: true },
  [`GET ${SYNC}/runs`]: { for: 'SCHOOL', inEveryRole: true },
  [`POST ${SYNC}/runs/:runId/apply`]: {
    for: 'SCHOOL',
    inEveryRole: true,
    headers,
    body: { confirmDeactivation: false, reason },
  },
};

/** A provider with its synchronisation and one run of that. */
export async function signOnIds(db: Db, { accountId }: MadeClass) {
  // The order is fixed by the ids: the source needs that of the provider, and the run that of the
  // source. The spread provider is readonly through as const, so scopes is given again as a fresh
  // array.
  const providerId = await insertRow(db, ssoProviders, {
    ...provider,
    accountId,
    scopes: [],
    clientSecret: 'sealed',
    status: 'ACTIVE',
  });
  const sourceId = await insertRow(db, directorySyncSources, { providerId, schedule: 'MANUAL', status: 'ACTIVE' });
  // The run counts nothing, so every number of its summary is zero.
  const summary = { created: 0, updated: 0, inactivated: 0, conflicts: 0, departments: 0, members: 0 };
  // Without as const the two words would widen to string in this variable and no longer fit the
  // columns' types.
  const run = { sourceId, trigger: 'MANUAL' as const, status: 'FAILED' as const, summary };
  return { providerId, sourceId, runId: await insertRow(db, directorySyncRuns, run) };
}
