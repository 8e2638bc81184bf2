/*
 * Shows the history of one error, known by its message and route, over the last days: totals, a
 * daily chart, browsers and latest events. The parent passes only that pair and the window, and
 * the rest comes from the fetch.
 */
import { fetchErrorDetail } from '../../../client/platform-api.ts';
import { formatBeijingTime, formatMetricNumber } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { DetailMetricTiles, DetailRowList } from '../../../parts/widgets/detail-contents.tsx';
import type { ErrorGroup } from '../../contract/errors.ts';
import { browserText, errorTiles, messageText, NO_ROUTE } from '../../model/error-texts.ts';
import { DailyErrorsChart } from '../../parts/DailyErrorsChart.tsx';

/** How one error went on over the window. */
export function ErrorGroupSheet({
  group,
  days,
  onClose,
}: {
  /**
   * A null route is a real value, an error without a route, and differs from a null group, which
   * closes the sheet.
   */
  group: Pick<ErrorGroup, 'message' | 'route'> | null;
  days: number;
  onClose: () => void;
}) {
  const { message = '', route = null } = group ?? {};
  // The request takes undefined for a missing route, while the description shows NO_ROUTE. days
  // belongs in requestKey, since the same error can have other numbers over 7 days than over 30.
  // Recent events are keyed by index, because two of them can share time and browser.
  return (
    <DetailSheet
      open={group !== null}
      onOpenChange={(open) => open || onClose()}
      title={<span className="block max-h-40 overflow-y-auto">{messageText(message)}</span>}
      description={`${route ?? NO_ROUTE} · 近 ${days} 天。不含堆栈与现场快照。`}
      load={(signal) => fetchErrorDetail({ message, route: route ?? undefined, days }, signal)}
      requestKey={`${days} ${route} ${message}`}
    >
      {({ totals, daily, browsers, recent }) => (
        <>
          <DetailMetricTiles items={errorTiles(totals)} />
          <p className="my-3 text-ink-3 text-note">
            首次 {formatBeijingTime(totals.firstSeenAt)} · 最近 {formatBeijingTime(totals.lastSeenAt)}
          </p>
          <DailyErrorsChart title="每日发生" valueLabel="发生次数" daily={daily} emptyLabel="窗口内没有这条错误。" />
          <DetailRowList
            heading="浏览器分布"
            emptyLabel="没有记录浏览器。"
            rows={browsers.map(({ browser, events }) => ({
              key: browser,
              primary: browserText(browser),
              value: `${formatMetricNumber(events)} 次`,
            }))}
          />
          <DetailRowList
            heading="最近发生"
            emptyLabel="没有记录。"
            rows={recent.map(({ occurredAt, browser, unresolved }, index) => ({
              key: `${index}`,
              primary: formatBeijingTime(occurredAt),
              secondary: browserText(browser),
              value: unresolved ? '未处理' : '已处理',
            }))}
          />
        </>
      )}
    </DetailSheet>
  );
}
