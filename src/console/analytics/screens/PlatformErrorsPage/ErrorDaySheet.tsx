/*
 * Shows one day's errors, grouped by message and route, in a sheet that is open while day is set.
 * The parent owns date and offset: a page step goes out through onPage, comes back in day and
 * changes requestKey, and closing goes out through onClose.
 */
import { formatBeijingTime, formatMetricNumber } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { DetailMetricTiles } from '../../../parts/widgets/detail-contents.tsx';
import { fetchErrorDay } from '../../client/errors-api.ts';
import { errorTiles, messageText, NO_ROUTE } from '../../model/error-texts.ts';
import { PageSteps } from '../../parts/PageSteps.tsx';

/** What went wrong on one day. */
export function ErrorDaySheet({
  day,
  onPage,
  onClose,
}: {
  /**
   * null closes the sheet; offset counts groups to skip.
   */
  day: { date: string; offset: number } | null;
  onPage: (offset: number) => void;
  onClose: () => void;
}) {
  // Fallbacks for a null day, so title and key can still be built while the sheet is closed.
  const { date = '', offset = 0 } = day ?? {};
  // An empty list has two meanings: with total 0 the day had no errors, but with total 21 and
  // offset 40 the page lies past the end, and the text points back. Fields of the response not
  // named here go on to PageSteps as they came. Route and message together make the list key,
  // since neither alone tells one group from another.
  return (
    <DetailSheet
      open={day !== null}
      onOpenChange={(open) => open || onClose()}
      title={`${date} 错误明细`}
      description="北京时间 00:00–24:00。按错误文案和路由归并，不含用户标识、堆栈与现场快照。"
      load={(signal) => fetchErrorDay(date, offset, signal)}
      requestKey={`${date}:${offset}`}
    >
      {({ totals, total, items, ...page }) => (
        <>
          <DetailMetricTiles items={errorTiles(totals)} />
          <section aria-label="当天错误列表" className="mt-5">
            <h3 className="font-semibold text-ink text-small">错误列表 · {formatMetricNumber(total)} 组</h3>
            {items.length === 0 ? (
              <p className="py-6 text-center text-ink-3 text-small">
                {total === 0 ? '当天没有错误记录。' : '当前页已无记录，请返回上一页。'}
              </p>
            ) : (
              <ul className="my-1 divide-y divide-line">
                {items.map(({ message, route, events, affectedUsers, unresolved, lastSeenAt }) => (
                  <li key={`${route} ${message}`} className="py-2.5">
                    <p className="wrap-anywhere line-clamp-4 text-ink">{messageText(message)}</p>
                    <p className="wrap-anywhere text-ink-3 text-note">{route ?? NO_ROUTE}</p>
                    <p className="text-ink-3 text-note">
                      {formatMetricNumber(events)} 次 · {formatMetricNumber(affectedUsers)} 人 ·{' '}
                      {unresolved ? '有未处理' : '已处理'} · 最近 {formatBeijingTime(lastSeenAt)}
                    </p>
                  </li>
                ))}
              </ul>
            )}
            <PageSteps label="当天错误分页" {...page} total={total} onChange={onPage} />
          </section>
        </>
      )}
    </DetailSheet>
  );
}
