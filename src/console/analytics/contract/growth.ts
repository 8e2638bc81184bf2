import type { TrafficFigures } from './traffic.ts';

export interface GrowthDay {
  date: string;
  activeTeachers: number;
  newUsers: number;
}

/** What a day that is over came to. Amounts are in fen. */
export interface DaySummary {
  date: string;
  /** null when it was not collected whole, or is kept no longer. */
  traffic: TrafficFigures | null;
  totalUsers: number;
  newUsers: number;
  yearPaidAmountFen: number;
  paidAmountFen: number;
  paidOrders: number;
  payingUsers: number;
}

export interface PlatformGrowth {
  generatedAt: string;
  totals: { users: number; organizations: number; personalSpaces: number; classes: number; students: number };
  newUsers: { today: number; last7Days: number; last30Days: number };
  activeTeachers: { daily: number; weekly: number; monthly: number };
  daily: GrowthDay[];
  /** Yesterday, and 1, 7 and 30 days before it. */
  dailySummary: Record<'yesterday' | 'previousDay' | 'previousWeek' | 'previousMonth', DaySummary>;
}

export type GrowthSeries = 'activeTeachers' | 'newUsers';

export interface GrowthDetail {
  totalUsers: number;
  users: {
    userId: number;
    displayName: string;
    /** The contact that names her, masked. */
    email: string;
    eventCount: number;
    observedAt: string | null;
  }[];
  truncated: boolean;
}

export interface ChannelAttribution {
  windowDays: number;
  registeredUsers: number;
  attributedUsers: number;
  unknownUsers: number;
  referralAttributedUsers: number;
  channels: {
    key: string;
    label: string;
    users: number;
    registrationMethods: { method: string; users: number }[];
  }[];
  firstTouchCampaigns: { campaign: string; users: number }[];
  latestCampaignTouches: { campaign: string; channel: string; medium: string; users: number }[];
  collectionStartedAt: string | null;
  generatedAt: string;
}
