/*
 * Lists pages with their views and visitors, in the order in which they are given; it neither
 * sorts nor cuts the list. A page is shown by its label in the route registry, or by its id if the
 * registry has none.
 */
import { Table } from '#core/kit/Table.tsx';
import { RouteRegistry } from '#core/registries/routes.ts';
import { countText } from '../../../model/people-texts.ts';
import type { TrafficPage } from '../../contract/traffic.ts';

export function PageRankingTable({
  pages,
  emptyLabel = '当前时段暂无页面访问记录。',
}: {
  pages: readonly TrafficPage[];
  emptyLabel?: string;
}) {
  // Without rows the text replaces the whole table, so no bare header is left standing.
  if (pages.length === 0) return <p className="py-6 text-center text-ink-3 text-small">{emptyLabel}</p>;
  return (
    <Table dense>
      <thead>
        <tr>
          <th>页面</th>
          <th data-number>浏览量 PV</th>
          <th data-number>访客 UV</th>
        </tr>
      </thead>
      <tbody>
        {pages.map(({ pageId, pv, uv }) => (
          <tr key={pageId}>
            <td className="wrap-anywhere">{RouteRegistry.get(pageId)?.label ?? pageId}</td>
            <td data-number>{countText(pv)}</td>
            <td data-number>{countText(uv)}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
