/*
 * Maps each report period to its Chinese title.
 */
import type { ReportPeriod } from '../../model/class-report.ts';

export const reportTitles: Record<ReportPeriod, string> = { DAY: '日报', WEEK: '周报', MONTH: '月报' };
