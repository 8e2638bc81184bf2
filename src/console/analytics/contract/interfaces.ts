/** How long a window is, in minutes. */
export const INTERFACE_WINDOWS = { 60: '近 60 分钟', 1440: '近 24 小时', 10080: '近 7 天' } as const;
export type InterfaceWindow = 60 | 1440 | 10_080;

export const INTERFACE_ORDERS = {
  requests: '请求数',
  errors: '5xx 次数',
  latency: '平均耗时',
  slow: '慢请求数',
} as const;
export type InterfaceOrder = keyof typeof INTERFACE_ORDERS;

/** Of completed answers; durations are known of some. */
export interface InterfaceMetrics {
  requests: number | null;
  errors: number | null;
  /** In percent. */
  errorRate: number | null;
  avgDurationMs: number | null;
  maxDurationMs: number | null;
  durationSamples: number | null;
  slowRequests: number | null;
}

/** In minutes: expected, reported by somebody, reported whole, and with what each interface did. */
export interface InterfaceCoverage {
  minutes: number;
  observedMinutes: number;
  completeMinutes: number;
  interfaceMinutes: number;
}

export interface InterfaceBucket {
  since: string;
  until: string;
  /** null: nobody reported. */
  metrics: InterfaceMetrics | null;
  coverage: InterfaceCoverage;
}

export interface InterfaceDetail {
  since: string;
  /** Excluded. */
  until: string;
  generatedAt: string;
  coverage: InterfaceCoverage;
  metrics: InterfaceMetrics | null;
  series: InterfaceBucket[];
}

export interface RankedInterface {
  endpointId: string;
  endpoint: { method: string; path: string };
  metrics: InterfaceMetrics;
}

export interface InterfaceOverview extends InterfaceDetail {
  windowMinutes: number;
  stepMinutes: number;
  items: RankedInterface[];
  total: number;
  offset: number;
  limit: number;
}
