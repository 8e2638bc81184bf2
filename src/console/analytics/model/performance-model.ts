/*
 * Describes the performance metrics that can be charted and the tabs that group them. Each metric
 * carries the function that reads its value from a summary, so a view needs only the key of a
 * metric. Keys and tabs are typed from the objects themselves, which makes a tab with an unknown
 * metric a type error. Null stands for what was not measured.
 */
import { beijingToday, formatMetricNumber } from '../../model/formats.ts';
import type { EntryTimings, PerformanceSummary } from '../contract/performance.ts';

/**
 * A fixed length is enough for a day, as Beijing's clock does not change with the seasons.
 */
const DAY_MS = 86_400_000;
/**
 * Today included, which is why one less is subtracted: on 30 March the first day is 1 March.
 */
const SELECTABLE_DAYS = 30;

/** The days that can be chosen, with today. */
export const performanceDateRange = (now = Date.now()) => ({
  min: beijingToday(now - (SELECTABLE_DAYS - 1) * DAY_MS),
  max: beijingToday(now),
});

export interface PerformanceMetric {
  label: string;
  unit: '份' | 'ms' | '条';
  /**
   * Null where nothing was measured, so a real 0 can still be shown as 0.
   */
  value: (summary: PerformanceSummary) => number | null;
}

/** Where no browser could measure, there is nothing, whatever else is said. */
const measured = (entries: EntryTimings, value: number | null) => (entries.samples > 0 ? value : null);

/**
 * Counts and totals of resources and long tasks go through `measured`, since they are plain 0 even
 * without a sample. Averages and maxima can be null themselves and are passed on as they come.
 */
export const performanceMetricCatalogue = {
  samples: { label: '观察样本数', unit: '份', value: ({ samples }) => samples },
  ttfb: { label: '导航首字节 TTFB', unit: 'ms', value: ({ ttfb }) => ttfb.avgMs },
  domReady: { label: 'DOM 就绪时间', unit: 'ms', value: ({ domReady }) => domReady.avgMs },
  load: { label: '页面 load 时间', unit: 'ms', value: ({ load }) => load.avgMs },
  fcp: { label: '首次内容绘制 FCP', unit: 'ms', value: ({ fcp }) => fcp.avgMs },
  resources: { label: '资源条目数', unit: '条', value: ({ resources }) => measured(resources, resources.count) },
  resourceAvg: { label: '资源平均耗时', unit: 'ms', value: ({ resources }) => resources.avgMs },
  resourceMax: { label: '资源最大耗时', unit: 'ms', value: ({ resources }) => resources.maxMs },
  resourceTotal: { label: '资源总耗时', unit: 'ms', value: ({ resources }) => measured(resources, resources.totalMs) },
  longTasks: { label: '长任务条目数', unit: '条', value: ({ longTasks }) => measured(longTasks, longTasks.count) },
  longAvg: { label: '长任务平均耗时', unit: 'ms', value: ({ longTasks }) => longTasks.avgMs },
  longMax: { label: '最长任务耗时', unit: 'ms', value: ({ longTasks }) => longTasks.maxMs },
  longTotal: { label: '长任务总耗时', unit: 'ms', value: ({ longTasks }) => measured(longTasks, longTasks.totalMs) },
} satisfies Record<string, PerformanceMetric>;

/**
 * Taken from the catalogue, so a metric that is renamed or removed there shows up as a type error
 * wherever its old key is listed.
 */
export type PerformanceMetricKey = keyof typeof performanceMetricCatalogue;

/** Those of which it is told how many windows measured them. */
export const TIMINGS = ['ttfb', 'domReady', 'load', 'fcp'] as const;

/** Each tab with its metrics; the first one is charted at the start. */
export const performanceTabMetrics = {
  report: ['samples', 'ttfb', 'load', 'fcp'],
  startup: ['ttfb', 'domReady', 'load', 'fcp'],
  network: ['resources', 'resourceAvg', 'resourceMax', 'resourceTotal'],
  runtime: ['longTasks', 'longAvg', 'longMax', 'longTotal'],
  experience: ['fcp'],
} as const satisfies Record<string, readonly PerformanceMetricKey[]>;

export type PerformanceTab = keyof typeof performanceTabMetrics;

/**
 * The Record asks for a label for each tab, so a new tab does not compile without one.
 */
export const PERFORMANCE_TAB_LABELS: Record<PerformanceTab, string> = {
  report: '性能报告',
  startup: '启动性能',
  network: '网络性能',
  runtime: '运行性能',
  experience: '体验性能',
};

/**
 * Accepts unchecked text and falls back to the report tab for null or an unknown name.
 * `Object.hasOwn` looks at own keys only; `in` would accept "constructor" as a tab.
 */
export const performanceTabOf = (text: string | null): PerformanceTab =>
  text !== null && Object.hasOwn(performanceTabMetrics, text) ? (text as PerformanceTab) : 'report';

/** Counts stand without a unit. */
export const withMilliseconds = (value: number | null, unit: PerformanceMetric['unit'] = 'ms') =>
  formatMetricNumber(value) + (unit === 'ms' && value !== null ? ' ms' : '');
