/** A percentage; null where there is nobody to count. */
export interface InvitationRate {
  value: number | null;
}

export interface InvitationOverview {
  summary: {
    effective: number;
    claimed: number;
    effectiveConversion: InvitationRate;
    activeInviters: number;
    /**
     * A mean and not a percentage, hence no `InvitationRate`; null is kept apart from an average
     * of 0.
     */
    averageEffectivePerInviter: number | null;
    firstTeachingAction: InvitationRate;
    /** `observing`: how many are still in their first 30 days. */
    thirtyDaySecondSpread: InvitationRate & { observing: number };
    /** `denominator`: who registered in the window. */
    viralRegistrationContribution: InvitationRate & { denominator: number };
    thirtyDayFirstPaid: InvitationRate;
    invitedActivation: InvitationRate;
    possibleOrganizationClusters: number;
  };
  /** One for each day, the oldest first. */
  trend: InvitationDay[];
  ranking: InviterRank[];
  /**
   * Claims whose time is unknown can't be placed on a day, so they are reported as a number beside
   * the trend.
   */
  dataCoverage: { historicalClaimsWithoutTimestamp: number };
}

/**
 * Whole counts for one day, not rates: days can be added up, percentages couldn't.
 */
export interface InvitationDay {
  date: string;
  claimed: number;
  effective: number;
  paid: number;
}

export interface InviterRank {
  userId: number;
  rank: number;
  displayName: string;
  accountLabel: string;
  code: string;
  claimed: number;
  effective: number;
  effectiveConversion: InvitationRate;
  /**
   * A count of people here, while the field of the same name in `summary` is a rate.
   */
  firstTeachingAction: number;
  activated: number;
  sharedIpInvitees: number;
  lastEffectiveAt: string | null;
}

/**
 * Not exported; other modules reach it through `InvitationLinkPage['items']`.
 */
interface InvitationLink {
  id: string;
  code: string;
  displayName: string;
  accountLabel: string;
  claimed: number;
  effective: number;
  paid: number;
  lastEffectiveAt: string | null;
  lastProvince: string;
  lastCity: string;
}

export interface InvitationLinkPage {
  items: InvitationLink[];
  total: number;
  limit: number;
  offset: number;
  hasMore: boolean;
}
