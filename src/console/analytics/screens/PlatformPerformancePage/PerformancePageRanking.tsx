/*
 * Shows one page of the measured pages as a table, with a sample count and the chosen metric for
 * each. Rows keep the order they come in, and the page steps report a new offset to the caller.
 * The ranking of a day and that of a single hour both fit, since just pages, total, offset and
 * limit are read.
 */
import { Table } from '#core/kit/Table.tsx';
import { RouteRegistry } from '#core/registries/routes.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import type { PerformancePageRanking as Ranking } from '../../contract/performance.ts';
import {
  type PerformanceMetricKey,
  performanceMetricCatalogue,
  withMilliseconds,
} from '../../model/performance-model.ts';
import { PageSteps } from '../../parts/PageSteps.tsx';

export function PerformancePageRanking({
  ranking: { pages, total, offset, limit },
  metric,
  onPage,
}: {
  /**
   * A page id that the route registry does not know is shown as it is, in place of a label.
   */
  ranking: Ranking;
  metric: PerformanceMetricKey;
  onPage: (offset: number) => void;
}) {
  // Here value is a function that reads the metric from a summary. For the samples metric the
  // header and its cells are both left out, or the count would stand twice; the two conditions
  // must agree, or the columns shift.
  const { label, unit, value } = performanceMetricCatalogue[metric];
  return (
    <section aria-label="页面排行" className="flex flex-col gap-3">
      <h2 className="font-semibold text-ink text-lead">
        页面排行 · {formatMetricNumber(total)} 个 <span className="font-normal text-ink-3 text-note">按样本数排序</span>
      </h2>
      {pages.length === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">当前时段暂无页面性能样本。</p>
      ) : (
        <Table dense>
          <thead>
            <tr>
              <th>页面</th>
              <th data-number>样本数</th>
              {metric === 'samples' ? null : <th data-number>{label}</th>}
            </tr>
          </thead>
          <tbody>
            {pages.map(({ pageId, summary }) => (
              <tr key={pageId}>
                <td className="wrap-anywhere">{RouteRegistry.get(pageId)?.label ?? pageId}</td>
                <td data-number>{formatMetricNumber(summary.samples)}</td>
                {metric === 'samples' ? null : <td data-number>{withMilliseconds(value(summary), unit)}</td>}
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      <PageSteps label="性能页面分页" offset={offset} limit={limit} total={total} onChange={onPage} />
    </section>
  );
}
