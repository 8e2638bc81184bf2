/*
 * Names the readers of the two interface routes; the detail case carries the endpointId that its
 * query requires.
 */
import type { AccessCases } from '#service/access-cases.ts';

const INTERFACES = '/api/kelvo/v1/platform/interfaces';

export const interfaceAccess: AccessCases = {
  [`GET ${INTERFACES}/overview`]: { for: 'OPERATORS' },
  [`GET ${INTERFACES}/detail`]: { for: 'OPERATORS', query: '?endpointId=GET%20/api/me' },
};
