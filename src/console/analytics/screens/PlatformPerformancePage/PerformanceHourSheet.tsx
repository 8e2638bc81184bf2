/*
 * Fills the shared hour sheet with performance data: time, samples, figures and page ranking, all
 * from one fetched detail. Selection is passed straight through from the caller, while tab and
 * metric decide which figures and which ranking column appear.
 */
import { formatBeijingTime, formatHourRange } from '../../../model/formats.ts';
import { fetchPerformanceHourDetail } from '../../client/performance-api.ts';
import type { PerformanceMetricKey, PerformanceTab } from '../../model/performance-model.ts';
import { type HourSelection, HourSheet } from '../../parts/HourSheet.tsx';
import { PerformanceFigures, SampleLine } from './PerformanceFigures.tsx';
import { PerformancePageRanking } from './PerformancePageRanking.tsx';

export function PerformanceHourSheet({
  tab,
  metric,
  ...chosen
}: {
  selection: HourSelection | null;
  onSelect: (selection: HourSelection | null) => void;
  tab: PerformanceTab;
  metric: PerformanceMetricKey;
}) {
  // The rest pattern carries the selection and its setter on unchanged. The hour sheet supplies
  // showPages, which takes the offset of the wanted page, so this ranking pages within the hour
  // and leaves the offset of the ranking behind it alone.
  return (
    <HourSheet
      {...chosen}
      fetchDetail={fetchPerformanceHourDetail}
      subject="性能明细"
      description="北京时间所选小时。只展示测量汇总与登记页面，不含原始样本和个人资料。"
    >
      {(detail, showPages) => (
        <div className="flex flex-col gap-4">
          <div>
            <p className="text-ink-3 text-note">
              {formatHourRange(detail.hour)} · 更新于 {formatBeijingTime(detail.generatedAt)}
            </p>
            <SampleLine summary={detail.summary} />
          </div>
          <PerformanceFigures summary={detail.summary} tab={tab} />
          <PerformancePageRanking ranking={detail} metric={metric} onPage={showPages} />
        </div>
      )}
    </HourSheet>
  );
}
