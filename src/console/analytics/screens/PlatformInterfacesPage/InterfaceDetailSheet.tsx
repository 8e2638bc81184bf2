/*
 * Shows the details behind a selection: the trend of one interface, or the ranking of all
 * interfaces within one time bucket. The caller owns the selection, which decides the title, the
 * request and the body. Sorting, paging and picking an interface in the ranking all pass a new
 * selection to onSelect, so the sheet moves from a bucket to one interface without closing.
 */
import { formatBeijingTime } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { fetchInterfaceDetail, fetchInterfaceOverview } from '../../client/interfaces-api.ts';
import type { InterfaceDetail, InterfaceOrder, InterfaceOverview, RankedInterface } from '../../contract/interfaces.ts';
import type { InterfaceTrendMetric } from '../../model/interface-texts.ts';
import { CoverageLine, InterfaceFigures } from './InterfaceFigures.tsx';
import { InterfaceRanking } from './InterfaceRanking.tsx';
import { InterfaceTrendChart, TrendMetricSwitch } from './InterfaceTrendChart.tsx';

/** One interface over a window, or all of them in one point of the trend. */
export type InterfaceSelection =
  | { kind: 'interface'; endpointId: string; label: string; windowMinutes: number; until: string }
  | { kind: 'bucket'; windowMinutes: number; since: string; until: string; order: InterfaceOrder; offset: number };

/**
 * Builds the title from method and path, so it can be shown before the details arrive: GET and
 * /items give "GET /items". A bucket selection also fits the second argument, so an interface
 * picked from its ranking keeps that bucket's window and end.
 */
export const selectInterface = (
  { endpointId, endpoint }: RankedInterface,
  { windowMinutes, until }: { windowMinutes: number; until: string },
): InterfaceSelection => ({
  kind: 'interface',
  endpointId,
  label: `${endpoint.method} ${endpoint.path}`,
  windowMinutes,
  until,
});

export function InterfaceDetailSheet({
  selection,
  onSelect,
  metric,
  onMetric,
}: {
  selection: InterfaceSelection | null;
  /**
   * Gets null when the sheet closes. A new order also sets the offset to 0, since an offset of 40
   * from the old order would open the new ranking in its middle.
   */
  onSelect: (selection: InterfaceSelection | null) => void;
  /**
   * Not part of the request key: switching it only redraws the series already read.
   */
  metric: InterfaceTrendMetric;
  onMetric: (metric: InterfaceTrendMetric) => void;
}) {
  // The cast also covers a null selection, for which there is nothing to read, so this may run
  // only while something is selected.
  const load = async (signal: AbortSignal): Promise<InterfaceDetail | InterfaceOverview> => {
    if (selection?.kind === 'interface') return fetchInterfaceDetail(selection, signal);
    return fetchInterfaceOverview(selection as Extract<InterfaceSelection, { kind: 'bucket' }>, signal);
  };
  // The request key is the selection as text, so each change of order, offset or interface gives
  // another key. The ranking needs both a detail with `items` and a bucket selection, because its
  // handlers build the next selection from the current bucket.
  return (
    <DetailSheet
      open={selection !== null}
      onOpenChange={(open) => open || onSelect(null)}
      title={selection?.kind === 'interface' ? selection.label : '时间段接口明细'}
      description={
        selection?.kind === 'bucket'
          ? `${formatBeijingTime(selection.since)} – ${formatBeijingTime(selection.until)} · 北京时间`
          : '契约登记的接口模板，不含真实请求路径与个人资料。'
      }
      load={load}
      requestKey={JSON.stringify(selection)}
    >
      {(detail) => (
        <div className="flex flex-col gap-4">
          <div>
            <p className="text-ink-3 text-note">
              {formatBeijingTime(detail.since)} – {formatBeijingTime(detail.until)} · 更新于{' '}
              {formatBeijingTime(detail.generatedAt)}
            </p>
            <CoverageLine coverage={detail.coverage} />
          </div>
          <InterfaceFigures metrics={detail.metrics} />
          {'items' in detail && selection?.kind === 'bucket' ? (
            <InterfaceRanking
              overview={detail}
              order={selection.order}
              onOrder={(order) => onSelect({ ...selection, order, offset: 0 })}
              onPage={(offset) => onSelect({ ...selection, offset })}
              onSelect={(item) => onSelect(selectInterface(item, selection))}
            />
          ) : (
            <section aria-label="接口详情趋势" className="flex flex-col gap-3">
              <header className="flex flex-wrap items-center justify-between gap-2">
                <h3 className="font-semibold text-ink text-small">接口响应趋势</h3>
                <TrendMetricSwitch metric={metric} onChange={onMetric} />
              </header>
              <InterfaceTrendChart series={detail.series} metric={metric} className="h-32" />
            </section>
          )}
        </div>
      )}
    </DetailSheet>
  );
}
