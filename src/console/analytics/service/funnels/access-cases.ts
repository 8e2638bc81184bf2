import type { AccessCases } from '#service/access-cases.ts';

export const funnelAccess: AccessCases = {};
