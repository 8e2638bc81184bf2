/*
 * Shows one chosen hour of traffic in a sheet: its state, its totals and a ranking of its pages.
 * The selection belongs to the caller and passes through to HourSheet, which gets the function
 * that reads an hour and hands the detail back to be drawn. Turning a page goes the same way
 * round, through the callback that HourSheet supplies.
 */
import { formatBeijingTime, formatHourRange } from '../../../model/formats.ts';
import { fetchTrafficHourDetail } from '../../client/traffic-api.ts';
import type { TrafficHourDetail, TrafficHourStatus } from '../../contract/traffic.ts';
import { type HourSelection, HourSheet } from '../../parts/HourSheet.tsx';
import { PageSteps } from '../../parts/PageSteps.tsx';
import { PageRankingTable } from './PageRankingTable.tsx';
import { TrafficTotalsStrip } from './TrafficTotalsStrip.tsx';

const states: Record<TrafficHourStatus, string> = {
  in_progress: '进行中',
  unavailable: '尚未采集',
  complete: '已结束',
};

export function HourDetailSheet(chosen: {
  selection: HourSelection | null;
  onSelect: (selection: HourSelection | null) => void;
}) {
  return (
    <HourSheet
      {...chosen}
      fetchDetail={fetchTrafficHourDetail}
      subject="访问明细"
      description="北京时间所选小时 · 仅展示汇总和页面排行，不包含访客身份或访问轨迹。"
    >
      {(detail, showPages) => <HourDetail detail={detail} onPage={showPages} />}
    </HourSheet>
  );
}

function HourDetail({ detail, onPage }: { detail: TrafficHourDetail; onPage: (offset: number) => void }) {
  const { hour, status, generatedAt, totals, pages, offset, limit, total } = detail;
  // An hour under way counts as collected, since its figures so far are real. An unavailable one
  // gets dashes and its own empty text, so that missing data is not taken for zero visits.
  const isCollected = status !== 'unavailable';
  // The page number comes from the offset: with a limit of 20, offset 0 is page 1 and offset 40 is
  // page 3.
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-3 text-note">
        {formatHourRange(hour)} · {states[status]} · 更新于 {formatBeijingTime(generatedAt)}
      </p>
      <TrafficTotalsStrip totals={totals} isCollected={isCollected} />
      <PageRankingTable
        pages={pages}
        emptyLabel={isCollected ? '该小时暂无页面访问记录。' : '所选时段尚未开始采集。'}
      />
      <PageSteps label="页面排行分页" offset={offset} limit={limit} total={total} onChange={onPage}>
        第 {Math.floor(offset / limit) + 1} 页 · {total} 个页面
      </PageSteps>
    </div>
  );
}
