import { useCallback } from 'react';
import { formatBeijingTime } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { fetchPerformanceHourDetail } from '../../client/performance-api.ts';
import { formatHourLabel, type PerformanceMetricKey, type PerformanceTab } from '../../model/performance-model.ts';
import { PerformanceFigures, SampleLine } from './PerformanceFigures.tsx';
import { PerformancePageRanking } from './PerformancePageRanking.tsx';

export interface HourSelection {
  date: string;
  hour: number;
  offset: number;
}

export function PerformanceHourSheet({
  selection,
  onSelect,
  tab,
  metric,
}: {
  selection: HourSelection | null;
  onSelect: (selection: HourSelection | null) => void;
  tab: PerformanceTab;
  metric: PerformanceMetricKey;
}) {
  const { date = '', hour = 0, offset = 0 } = selection ?? {};
  const load = useCallback(
    (signal: AbortSignal) => fetchPerformanceHourDetail(date, hour, offset, signal),
    [date, hour, offset],
  );
  return (
    <DetailSheet
      open={selection !== null}
      onOpenChange={(open) => open || onSelect(null)}
      title={`${date} ${formatHourLabel(hour)} 性能明细`}
      description="北京时间所选小时。只展示测量汇总与登记页面，不含原始样本和个人资料。"
      load={load}
      requestKey={`${date}:${hour}:${offset}`}
    >
      {(detail) => (
        <div className="flex flex-col gap-4">
          <div>
            <p className="text-ink-3 text-note">
              {formatHourLabel(detail.hour)}–{formatHourLabel(detail.hour + 1)} · 更新于{' '}
              {formatBeijingTime(detail.generatedAt)}
            </p>
            <SampleLine summary={detail.summary} />
          </div>
          <PerformanceFigures summary={detail.summary} tab={tab} />
          <PerformancePageRanking
            ranking={detail}
            metric={metric}
            onPage={(next) => onSelect({ date, hour, offset: next })}
          />
        </div>
      )}
    </DetailSheet>
  );
}
