/*
 * Joins the access cases of the analytics areas into one object for the service's access checks.
 * Each area keeps its own cases beside its code.
 */
import type { AccessCases } from '#service/access-cases.ts';
import { behaviorAccess } from './behavior/access-cases.ts';
import { errorAccess } from './errors/access-cases.ts';
import { featureAccess } from './features/access-cases.ts';
import { funnelAccess } from './funnels/access-cases.ts';
import { growthAccess } from './growth/access-cases.ts';
import { interfaceAccess } from './interfaces/access-cases.ts';
import { locationsAccess } from './locations/access-cases.ts';
import { performanceAccess } from './performance/access-cases.ts';
import { revenueAccess } from './revenue/access-cases.ts';
import { trafficAccess } from './traffic/access-cases.ts';
import { visualBehaviorAccess } from './visual-behavior/access-cases.ts';

/**
 * A new area must be spread in here to be part of the whole. If two areas used the same key, the
 * later one would silently win.
 */
export const analyticsAccess: AccessCases = {
  ...trafficAccess,
  ...growthAccess,
  ...revenueAccess,
  ...locationsAccess,
  ...featureAccess,
  ...behaviorAccess,
  ...funnelAccess,
  ...errorAccess,
  ...interfaceAccess,
  ...performanceAccess,
  ...visualBehaviorAccess,
};
