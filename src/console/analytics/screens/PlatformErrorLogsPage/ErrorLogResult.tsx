/*
 * Shows one page of error events: a head with window, filter and refresh, then an empty notice or
 * the rows with a pager. Rows are a table on wide screens and a card list on phones, both built
 * from the same time and state helpers. It keeps no page state; the buttons work out an offset
 * from the page received and give it to onPage, and the parent brings the new page.
 */
import type { Ref } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { formatLocalTime, formatMetricNumber } from '../../../model/formats.ts';
import {
  type ErrorLogEntry,
  type ErrorLogPage,
  type ErrorLogResolution,
  LOG_RESOLUTIONS,
} from '../../contract/errors.ts';
import { browserText, messageText } from '../../model/error-texts.ts';
import { RefreshButton } from '../../parts/RefreshButton.tsx';

/**
 * The zone is fixed so that rows read the same in whatever zone the browser runs. One formatter is
 * shared, since building one per row is costly.
 */
const beijing = new Intl.DateTimeFormat('zh-CN', {
  dateStyle: 'medium',
  timeStyle: 'medium',
  timeZone: 'Asia/Shanghai',
});

export function ErrorLogResult({
  ref,
  page: { items, total, offset, limit, windowDays, timeZone, generatedAt },
  resolution,
  onRefresh,
  onPage,
}: {
  ref: Ref<HTMLElement>;
  page: ErrorLogPage;
  resolution: ErrorLogResolution;
  onRefresh: () => void;
  onPage: (offset: number) => void;
}) {
  const isPhone = usePhone();
  // A last part page counts in full: 41 events at 20 a page make 3 pages.
  const pages = Math.max(1, Math.ceil(total / limit));
  // The empty notice depends on total, not on items: an offset past the end may bring no items
  // with a positive total, and the pager must stay so that one can go back. Next is off at the
  // end, as with offset 40 + 1 item >= 41, and on such an empty page. Back stops at 0, so offset
  // 10 with limit 20 gives 0 and not -10.
  return (
    <Sheet ref={ref} aria-label="受控错误日志结果" className="scroll-mt-(--top-bar)">
      <SheetHead
        title="错误事件"
        description={`近 ${windowDays} 天 · ${timeZone} · ${LOG_RESOLUTIONS[resolution]} · 更新于 ${formatLocalTime(generatedAt)}`}
      >
        <RefreshButton onClick={onRefresh} />
      </SheetHead>
      {total === 0 ? (
        <SheetPart>
          <StatusPanel
            compact
            title="当前筛选没有错误事件"
            description="可以扩大时间窗口，或清除路由和错误文案筛选。"
          />
        </SheetPart>
      ) : (
        <>
          {isPhone ? <LogCards items={items} /> : <LogTable items={items} />}
          <SheetPart className="flex flex-wrap items-center gap-2 text-ink-3 text-small">
            <span className="mr-auto">
              共 {formatMetricNumber(total)} 条 · 第 {Math.floor(offset / limit) + 1}/{pages} 页
            </span>
            <Button
              variant="secondary"
              size="sm"
              disabled={offset === 0}
              onClick={() => onPage(Math.max(0, offset - limit))}
            >
              上一页
            </Button>
            <Button
              variant="secondary"
              size="sm"
              disabled={offset + items.length >= total || items.length === 0}
              onClick={() => onPage(offset + limit)}
            >
              下一页
            </Button>
          </SheetPart>
        </>
      )}
      <SheetPart className="text-ink-3 text-note">
        当前页面只查询错误事件摘要；日志编号 {items[0] ? `${items[0].id} 等` : '无'}{' '}
        不能反查用户身份。处理状态来自已有错误事实，不提供删除或修改操作。
      </SheetPart>
    </Sheet>
  );
}

const timeOf = ({ occurredAt }: ErrorLogEntry) => beijing.format(new Date(occurredAt));

/**
 * Takes the entry's own fields as props, so callers spread the whole entry.
 */
const State = ({ unresolved }: ErrorLogEntry) => (
  <StatusBadge tone={unresolved ? 'warning' : 'muted'}>{unresolved ? '未处理' : '已处理'}</StatusBadge>
);

/**
 * The route is tested with || and not ??, so an empty text reads as not recorded too, as in
 * LogCards.
 */
function LogTable({ items }: { items: readonly ErrorLogEntry[] }) {
  return (
    <Table>
      <thead>
        <tr>
          <th>发生时间</th>
          <th>路由</th>
          <th>错误文案（已脱敏）</th>
          <th>浏览器</th>
          <th data-number>状态</th>
        </tr>
      </thead>
      <tbody>
        {items.map((entry) => (
          <tr key={entry.id}>
            <td className="whitespace-nowrap">{timeOf(entry)}</td>
            <td className="wrap-anywhere min-w-32">{entry.route || '未记录'}</td>
            <td>
              <span className="wrap-anywhere my-2 line-clamp-6">{messageText(entry.message)}</span>
            </td>
            <td className="whitespace-nowrap">{browserText(entry.browser)}</td>
            <td data-number>
              <State {...entry} />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

/**
 * Carries the same fields as LogTable; a field added to one needs adding to the other.
 */
function LogCards({ items }: { items: readonly ErrorLogEntry[] }) {
  return (
    <ul className="divide-y divide-line border-line border-t">
      {items.map((entry) => (
        <li key={entry.id} className="px-4 py-3">
          <p className="flex items-center justify-between gap-2 text-ink-3 text-note">
            {timeOf(entry)}
            <State {...entry} />
          </p>
          <p className="wrap-anywhere my-1 line-clamp-6 text-ink">{messageText(entry.message)}</p>
          <p className="wrap-anywhere text-ink-3 text-note">
            路由 {entry.route || '未记录'} · 浏览器 {browserText(entry.browser)}
          </p>
        </li>
      ))}
    </ul>
  );
}
