/*
 * Names operators as the readers of the location overview, the user list and the single user.
 */
import type { AccessCases } from '#service/access-cases.ts';

const LOCATIONS = '/api/kelvo/v1/platform/locations';

export const locationsAccess: AccessCases = {
  [`GET ${LOCATIONS}`]: { for: 'OPERATORS' },
  [`GET ${LOCATIONS}/users`]: { for: 'OPERATORS' },
  [`GET ${LOCATIONS}/users/:userId`]: { for: 'OPERATORS' },
};
