/** Browser visitors, visits and page views. */
export type TrafficMetric = 'uv' | 'visits' | 'pv';

export type TrafficFigures = Record<TrafficMetric, number>;

export type TrafficHourStatus = 'complete' | 'in_progress' | 'unavailable';

export interface TrafficComparison {
  /** Over the same part of that day; null when too little was collected. */
  metrics: TrafficFigures | null;
  reason: 'same_period' | 'insufficient_history';
}

export interface TrafficHour {
  hour: number;
  status: TrafficHourStatus;
  metrics: TrafficFigures | null;
}

export interface TrafficPage {
  pageId: string;
  pv: number;
  uv: number;
}

export interface TrafficOverview {
  date: string;
  timeZone: string;
  generatedAt: string;
  /** When the first page view came that was ever received. */
  collectionStartedAt: string | null;
  totals: TrafficFigures;
  comparisons: { yesterday: TrafficComparison; lastWeek: TrafficComparison };
  hourly: TrafficHour[];
  pages: TrafficPage[];
}

export interface TrafficHourDetail {
  date: string;
  hour: number;
  status: TrafficHourStatus;
  generatedAt: string;
  totals: TrafficFigures;
  pages: TrafficPage[];
  offset: number;
  limit: number;
  total: number;
}
