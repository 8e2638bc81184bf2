/*
 * Lists the tabs of the student page and the view it starts with; the tab type is derived from the
 * list, so a new entry widens the type by itself.
 */
import type { GrowthTrendMetric } from '../../model/trend-chart.ts';

export const PROFILE_TABS = [
  { value: 'overview', label: '概览' },
  { value: 'grades', label: '成绩' },
  { value: 'behavior', label: '行为' },
  { value: 'growth', label: '成长' },
  { value: 'family', label: '家校' },
  { value: 'archive', label: '档案' },
] as const;

export type ProfileTab = (typeof PROFILE_TABS)[number]['value'];

/** What the teacher looks at, of whichever student. */
export interface PageView {
  tab: ProfileTab;
  examId: string | null;
  metric: GrowthTrendMetric;
}

export const START_VIEW: PageView = { tab: 'overview', examId: null, metric: 'TOTAL' };
