/** Abroad only what surely is: UNKNOWN may be either. */
export type RegionCategory = 'DOMESTIC' | 'OVERSEAS' | 'UNKNOWN';

/** Province known; surely abroad; neither. */
export const LOCATION_REGIONS = ['domestic', 'overseas', 'unresolved'] as const;
export type LocationRegion = (typeof LOCATION_REGIONS)[number];

export interface LocationFilter {
  province?: string;
  /** Only with a province. */
  city?: string;
  /** Only without one. */
  region?: LocationRegion;
}

export interface ProvinceUsers {
  province: string;
  users: number;
  cities: { city: string; users: number }[];
}

/** Of those who have been observed. */
export interface UserLocationOverview {
  totalUsers: number;
  domesticUsers: number;
  overseasUsers: number;
  unresolvedUsers: number;
  /** The largest first, as are their cities. */
  regions: ProvinceUsers[];
}

export interface ObservedLocation {
  /** For administrators; others read a mark in its place, the same for the same address. */
  ip: string;
  regionCategory: RegionCategory;
  province: string;
  city: string;
  source: string;
  observedAt: string;
}

export type LocationUserRow = { userId: number; displayName: string; email: string } & (
  | ObservedLocation
  | { [Name in keyof ObservedLocation]: null }
);

export interface LocationUserPage {
  users: LocationUserRow[];
  offset: number;
  limit: number;
  totalUsers: number;
  observedUsers: number;
  hasMore: boolean;
}

export interface LocationUserDetail {
  displayName: string;
  email: string;
  status: string;
  createdAt: string;
  location: ObservedLocation | null;
}
