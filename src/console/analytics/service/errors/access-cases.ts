/*
 * Lists who may call the error routes; the detail case carries a message because that route
 * requires one.
 */
import type { AccessCases } from '#service/access-cases.ts';

const ERRORS = '/api/kelvo/v1/platform/errors';

export const errorAccess: AccessCases = {
  [`GET ${ERRORS}`]: { for: 'OPERATORS' },
  [`GET ${ERRORS}/detail`]: { for: 'OPERATORS', query: '?message=x' },
  [`GET ${ERRORS}/days/:date`]: { for: 'OPERATORS' },
  [`GET ${ERRORS}/logs`]: { for: 'OPERATORS' },
};
