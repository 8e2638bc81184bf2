/**
 * Shapes and choices shared by whoever serves and whoever shows errors. Errors appear in two
 * forms: as groups with counts, in the summary and the day pages, and as single entries in the
 * log. Times and dates travel as strings.
 */
export const ERROR_WINDOWS = [1, 7, 30] as const;
/**
 * The log can look back 90 days, further than the summary's longest choice of 30.
 */
export const LOG_WINDOWS = [1, 7, 30, 90] as const;

export interface ErrorTotals {
  events: number;
  affectedUsers: number;
  unresolved: number;
}

/** All errors with one message on one page; `route` null: on no known page, which is a group of its own. */
export interface ErrorGroup {
  message: string;
  route: string | null;
  events: number;
  affectedUsers: number;
  unresolved: boolean;
  lastSeenAt: string;
}

export interface ErrorSummary {
  /** Calendar days with today. */
  windowDays: number;
  generatedAt: string;
  totals: ErrorTotals;
  daily: { date: string; events: number }[];
  top: ErrorGroup[];
}

/**
 * Has no message or route of its own, so whoever asks must remember which group it is about.
 */
export interface ErrorGroupDetail {
  /**
   * Both times are nullable, unlike `lastSeenAt` in a listed group.
   */
  totals: ErrorTotals & { firstSeenAt: string | null; lastSeenAt: string | null };
  daily: { date: string; events: number }[];
  browsers: { browser: string; events: number }[];
  recent: { occurredAt: string; browser: string; unresolved: boolean }[];
}

export interface ErrorDayPage {
  totals: ErrorTotals;
  total: number;
  offset: number;
  limit: number;
  items: ErrorGroup[];
}

/**
 * The keys are what filters carry, the values are labels to show. A new key widens
 * `ErrorLogResolution` by itself.
 */
export const LOG_RESOLUTIONS = { ALL: '全部状态', UNRESOLVED: '未处理', RESOLVED: '已处理' } as const;
export type ErrorLogResolution = keyof typeof LOG_RESOLUTIONS;

export interface ErrorLogFilters {
  days: number;
  resolution: ErrorLogResolution;
  offset: number;
  /**
   * Route and message are optional; leaving one out means no restriction by it.
   */
  route?: string;
  message?: string;
}

export interface ErrorLogEntry {
  id: number;
  occurredAt: string;
  route: string;
  message: string;
  browser: string;
  unresolved: boolean;
}

export interface ErrorLogPage {
  items: ErrorLogEntry[];
  total: number;
  offset: number;
  limit: number;
  windowDays: number;
  timeZone: string;
  generatedAt: string;
}
