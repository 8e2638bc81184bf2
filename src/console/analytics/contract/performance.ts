/** Over the windows in which it could be measured. null: it could in none, which is not the same as 0. */
export interface Timing {
  avgMs: number | null;
  samples: number;
  maxMs: number | null;
}

/** Averages are by entry, not by window. */
export interface EntryTimings extends Timing {
  count: number | null;
  totalMs: number | null;
}

/** Windows of at most 10 seconds in which a browser was watched. */
export interface PerformanceSummary {
  samples: number;
  completeSamples: number;
  truncatedSamples: number;
  observedMs: number;
  ttfb: Timing;
  domReady: Timing;
  load: Timing;
  fcp: Timing;
  resources: EntryTimings;
  longTasks: EntryTimings;
}

export interface PerformancePageRanking {
  pages: { pageId: string; summary: PerformanceSummary }[];
  total: number;
  offset: number;
  limit: number;
}

export interface PerformanceOverview extends PerformancePageRanking {
  date: string;
  timeZone: string;
  generatedAt: string;
  collectionStartedAt: string | null;
  summary: PerformanceSummary;
  /** All 24; null: nothing was measured. */
  hours: { hour: number; summary: PerformanceSummary | null }[];
}

export interface PerformanceHourDetail extends PerformancePageRanking {
  date: string;
  hour: number;
  generatedAt: string;
  summary: PerformanceSummary;
}
