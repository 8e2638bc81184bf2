import type { AccessCases } from '#service/access-cases.ts';

const P = '/api/kelvo/v1/platform';

export const peopleAccess: AccessCases = {
  [`GET ${P}/users`]: { for: 'OPERATORS' },
  [`GET ${P}/users/export`]: { for: 'OPERATOR_ADMINS', query: '?columns=userId' },
  [`GET ${P}/users/:userId`]: { for: 'OPERATORS' },
  [`POST ${P}/users/:userId/tags`]: { for: 'EDITORS', body: { name: '高意向', enabled: true } },
  [`POST ${P}/users/:userId/notes`]: { for: 'EDITORS', body: { note: '已联系' } },
  [`GET ${P}/user-tags/overview`]: { for: 'OPERATORS' },
  [`GET ${P}/user-tags/users`]: { for: 'OPERATORS', query: '?scope=tagged' },
  [`GET ${P}/invitations/overview`]: { for: 'OPERATORS' },
  [`GET ${P}/invitations/links`]: { for: 'OPERATORS' },
};
