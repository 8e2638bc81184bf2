import type { AccessCases } from '#service/access-cases.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ORGANIZATIONS = '/api/kelvo/v2/org';

export const schoolAccess: AccessCases = {
  [`GET ${FOUNDATION}/catalog`]: { for: 'ANYONE' },
  // Every member of a school knows its classes by name.
  [`GET ${FOUNDATION}/classes`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${ORGANIZATIONS}/organizations`]: {
    for: 'ANYONE',
    body: { name: '新学校', slug: 'founded-by-:visitorId' },
  },
  [`GET ${ORGANIZATIONS}/regions`]: { for: 'ANYONE', query: '?level=province' },
  [`GET ${ORGANIZATIONS}/schools`]: { for: 'ANYONE', query: `?province=${encodeURIComponent('浙江省')}&keyword=xx` },
};
