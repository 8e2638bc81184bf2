/*
 * Shows one page of interfaces as a ranked list, with a select for the order and page steps below.
 * It neither sorts nor slices: items appear in the order given, and a new order or offset is only
 * reported through the callbacks, so the owner has to supply a new overview. A press on a row
 * hands back the whole ranked item.
 */
import { Select } from '#core/kit/Select.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import {
  INTERFACE_ORDERS,
  type InterfaceOrder,
  type InterfaceOverview,
  type RankedInterface,
} from '../../contract/interfaces.ts';
import { formatMilliseconds, formatPercent } from '../../model/interface-texts.ts';
import { PageSteps } from '../../parts/PageSteps.tsx';

/**
 * An empty page is explained in one of two ways: zero interface minutes in the coverage means that
 * no detail was collected, otherwise no request was recorded. The page steps are drawn in either
 * case.
 */
export function InterfaceRanking({
  overview: { items, total, offset, limit, coverage },
  order,
  onOrder,
  onPage,
  onSelect,
}: {
  overview: InterfaceOverview;
  order: InterfaceOrder;
  /**
   * Receives the select's raw value. The options are the keys of INTERFACE_ORDERS, which is what
   * makes the cast from string hold.
   */
  onOrder: (order: InterfaceOrder) => void;
  /**
   * Takes the offset of the wanted page, not a page number.
   */
  onPage: (offset: number) => void;
  onSelect: (item: RankedInterface) => void;
}) {
  return (
    <section aria-label="接口排行">
      <header className="flex flex-wrap items-center justify-between gap-2">
        <h2 className="font-semibold text-ink text-lead">接口排行 · {formatMetricNumber(total)} 个</h2>
        <span className="flex items-center gap-2 text-small">
          排序
          <Select
            small
            aria-label="接口排行排序"
            className="w-52"
            value={order}
            onChange={(event) => onOrder(event.target.value as InterfaceOrder)}
          >
            {Object.entries(INTERFACE_ORDERS).map(([value, label]) => (
              <option key={value} value={value}>
                {label}（从高到低）
              </option>
            ))}
          </Select>
        </span>
      </header>
      {items.length === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">
          {coverage.interfaceMinutes === 0 ? '该时段暂无接口明细采集。' : '该时段没有接口请求记录。'}
        </p>
      ) : (
        <ul className="@container my-2 divide-y divide-line">
          {items.map((item) => (
            <li key={item.endpointId}>
              <InterfaceButton item={item} onPress={() => onSelect(item)} />
            </li>
          ))}
        </ul>
      )}
      <PageSteps label="接口排行分页" offset={offset} limit={limit} total={total} onChange={onPage} />
    </section>
  );
}

/**
 * The aria-label of method and path replaces the content as the button's accessible name, so the
 * figures are not part of that name.
 */
function InterfaceButton({ item, onPress }: { item: RankedInterface; onPress: () => void }) {
  const { endpoint, metrics } = item;
  // Pairs of label and finished text, drawn in this order into the four-column grid. The labels
  // double as React keys and therefore must differ. The 5xx entry joins count and share in one
  // text.
  const figures = [
    ['请求数', formatMetricNumber(metrics.requests)],
    ['5xx', `${formatMetricNumber(metrics.errors)} · ${formatPercent(metrics.errorRate)}`],
    ['平均耗时', formatMilliseconds(metrics.avgDurationMs)],
    ['慢请求', formatMetricNumber(metrics.slowRequests)],
  ];
  return (
    <button
      type="button"
      aria-label={`查看 ${endpoint.method} ${endpoint.path} 详情`}
      onClick={onPress}
      className="-mx-2 grid w-[calc(100%+1rem)] items-center gap-x-4 gap-y-1 rounded-control px-2 py-2.5 text-left transition-colors hover:bg-sunken @[44rem]:grid-cols-[minmax(0,1fr)_24rem]"
    >
      <span className="wrap-anywhere text-ink text-small">
        <span className="mr-2 font-semibold text-ink-2 text-note">{endpoint.method}</span>
        {endpoint.path}
      </span>
      <span className="grid grid-cols-4 gap-2">
        {figures.map(([label, value]) => (
          <span key={label} className="min-w-0">
            <span className="block text-ink-3 text-note">{label}</span>
            <span className="block whitespace-nowrap text-ink text-small">{value}</span>
          </span>
        ))}
      </span>
    </button>
  );
}
