/*
 * Polls the interface overview for a time window, order and offset, and shows coverage, figures,
 * trend and ranking from that one reading. What is asked for lives in one state object that also
 * forms the polling key; what is selected lives apart and feeds the detail sheet. The trend metric
 * is shared by page and sheet, so switching it in one switches it in the other.
 */
import { useState } from 'react';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { formatBeijingTime } from '../../../model/formats.ts';
import { useKeptFocus } from '../../../parts/use-kept-focus.ts';
import { NamedStateView } from '../../../parts/widgets/NamedStateView.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { fetchInterfaceOverview } from '../../client/interfaces-api.ts';
import { INTERFACE_WINDOWS, type InterfaceOrder, type InterfaceWindow } from '../../contract/interfaces.ts';
import type { InterfaceTrendMetric } from '../../model/interface-texts.ts';
import { RefreshButton } from '../../parts/RefreshButton.tsx';
import { usePolledState } from '../../parts/use-polled-state.ts';
import { InterfaceDetailSheet, type InterfaceSelection, selectInterface } from './InterfaceDetailSheet.tsx';
import { CoverageLine, InterfaceFigures } from './InterfaceFigures.tsx';
import { InterfaceRanking } from './InterfaceRanking.tsx';
import { InterfaceTrendChart, TrendMetricSwitch } from './InterfaceTrendChart.tsx';

/**
 * Object.entries yields string keys, so the minutes are turned back into numbers; a string would
 * not equal the number held as windowMinutes.
 */
const WINDOWS = Object.entries(INTERFACE_WINDOWS).map(([minutes, label]) => ({
  value: Number(minutes) as InterfaceWindow,
  label,
}));

/** How the service answers: how much, how fast and how often not at all. */
export default function PlatformInterfacesPage() {
  // The request parameters are kept together so that one update changes them in step. The page
  // starts with 60 minutes, ordered by requests, at offset 0.
  const [asked, setAsked] = useState({
    windowMinutes: 60 as InterfaceWindow,
    order: 'requests' as InterfaceOrder,
    offset: 0,
  });
  // Kept out of the request, because each bucket already carries its metrics and a switch only
  // redraws from the reading at hand.
  const [metric, setMetric] = useState<InterfaceTrendMetric>('requests');
  // Null while nothing is picked. A time bucket and a ranked interface share this one slot, so
  // picking one replaces the other, and only a bucket is passed on to the trend as its selected
  // end.
  const [selection, setSelection] = useState<InterfaceSelection | null>(null);
  // The serialised request serves as the key: an equal request gives the same string even when the
  // object is new, while a changed window, order or offset gives another. A reset drops the
  // selection, since it was made from the earlier reading.
  const { state, isRefreshing, refresh } = usePolledState(
    (signal) => fetchInterfaceOverview(asked, signal),
    JSON.stringify(asked),
    { fallback: '接口监控暂不可用', onReset: () => setSelection(null) },
  );

  const ranking = useKeptFocus();

  // Merges a change into the request and clears the selection. The change is spread last, so it
  // wins over the offset of 0: ask({ order }) goes back to the first page, while ask({ offset: 20
  // }) keeps window and order and moves to 20. With the spreads the other way round, paging would
  // be stuck at 0.
  function ask(change: Partial<typeof asked>) {
    setSelection(null);
    setAsked({ ...asked, offset: 0, ...change });
  }

  // The detail sheet stands outside the state view, so it does not depend on an overview being
  // ready. A picked bucket is handed to it with the overview's step as the window: at 5 minutes a
  // point, the detail covers those 5 minutes, in the current order and from offset 0.
  return (
    <PageShell title="接口监控" description="统计已完成的 API 响应 · 北京时间 · 不代表服务器可用性或全部实例在线状态">
      <div className="flex flex-wrap items-center justify-between gap-3 max-md:px-4">
        <PressGroup
          label="接口监控时间范围"
          options={WINDOWS}
          value={asked.windowMinutes}
          onPress={(windowMinutes) => ask({ windowMinutes })}
        />
        <RefreshButton isRefreshing={isRefreshing} onClick={refresh} />
      </div>
      <NamedStateView state={state} name="接口监控" loading="正在汇总已完成分钟的响应与耗时样本。" onRetry={refresh}>
        {(overview) => (
          <>
            <div className="max-md:px-4">
              <p className="text-ink-3 text-note">
                {formatBeijingTime(overview.since)} – {formatBeijingTime(overview.until)}（不含结束时刻）
                <br />
                更新于 {formatBeijingTime(overview.generatedAt)} · {isRefreshing ? '正在刷新…' : '页面可见时每分钟刷新'}
              </p>
              <CoverageLine coverage={overview.coverage} />
            </div>
            <InterfaceFigures metrics={overview.metrics} />
            <Sheet aria-label="接口响应趋势">
              <SheetHead title="响应趋势">
                <TrendMetricSwitch metric={metric} onChange={setMetric} />
              </SheetHead>
              <SheetPart>
                <InterfaceTrendChart
                  series={overview.series}
                  metric={metric}
                  selectedUntil={selection?.kind === 'bucket' ? selection.until : null}
                  onSelect={({ since, until }) =>
                    setSelection({
                      kind: 'bucket',
                      windowMinutes: overview.stepMinutes,
                      since,
                      until,
                      order: asked.order,
                      offset: 0,
                    })
                  }
                />
                <p className="mt-3 text-ink-3 text-note">
                  每点 {overview.stepMinutes} 分钟，点击查看该时段接口排行。空白表示未采集或没有耗时样本，不代表零。
                </p>
              </SheetPart>
            </Sheet>
            <Sheet ref={ranking} className="scroll-mt-(--top-bar) px-5 py-4 max-md:px-4">
              <InterfaceRanking
                overview={overview}
                order={asked.order}
                onOrder={(order) => ask({ order })}
                onPage={(offset) => ask({ offset })}
                onSelect={(item) => setSelection(selectInterface(item, overview))}
              />
            </Sheet>
            <p className="text-ink-3 text-note max-md:px-4">
              平均耗时和慢请求均基于有效耗时样本，样本数可能少于请求数；平均耗时按样本加权计算，慢请求指样本耗时 ≥ 1000
              ms。不含未完成响应；没有耗时样本时平均值显示“—”。指标可能包含部分已上报数据，未上报实例不可见，不据此判断宕机。不展示用户身份、原始请求地址或查询参数。
            </p>
          </>
        )}
      </NamedStateView>
      <InterfaceDetailSheet selection={selection} onSelect={setSelection} metric={metric} onMetric={setMetric} />
    </PageShell>
  );
}
