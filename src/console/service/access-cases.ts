import { randomUUID } from 'node:crypto';
import type { AccessCases } from '#service/access-cases.ts';

const P = '/api/kelvo/v1/platform';

const proofToken = 'never given';
const binding = {
  challengeId: randomUUID(),
  verificationToken: 'never given',
  action: 'platform.members.add',
  target: '1',
};

/** What is not there: with a right one is answered so. */
export const consoleIds = async () => ({ grantId: randomUUID() });

export const consoleAccess: AccessCases = {
  [`GET ${P}/access`]: { for: 'OPERATORS', opensConsole: true },
  [`POST ${P}/reauth/bind`]: { for: 'OPERATORS', opensConsole: true, body: binding },
  [`POST ${P}/security/grant`]: { for: 'OPERATORS', opensConsole: true, body: { proofToken } },
  [`GET ${P}/security`]: { for: 'OPERATOR_ADMINS' },
  [`PATCH ${P}/security`]: { for: 'OPERATOR_ADMINS', body: { sessionHours: 4, proofToken } },
  [`GET ${P}/security/sessions`]: { for: 'OPERATOR_ADMINS' },
  [`GET ${P}/security/audit`]: { for: 'OPERATOR_ADMINS' },
  [`DELETE ${P}/security/sessions/:grantId`]: { for: 'OPERATOR_ADMINS', body: { proofToken } },
};
