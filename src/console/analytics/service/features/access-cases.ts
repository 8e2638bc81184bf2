/*
 * Lists who may call the feature routes; the usage detail carries an event name because its query
 * requires one.
 */
import type { AccessCases } from '#service/access-cases.ts';

const P = '/api/kelvo/v1/platform';

export const featureAccess: AccessCases = {
  [`GET ${P}/feature-usage`]: { for: 'OPERATORS' },
  [`GET ${P}/feature-usage/detail`]: { for: 'OPERATORS', query: '?eventName=class_created' },
  [`GET ${P}/feature-analysis`]: { for: 'OPERATORS' },
  [`GET ${P}/feature-analysis/features/:key`]: { for: 'OPERATORS' },
};
