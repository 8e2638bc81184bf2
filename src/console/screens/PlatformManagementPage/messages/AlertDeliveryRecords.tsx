import { RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import {
  type AlertChannel,
  type AlertDelivery,
  DELIVERY_PAGE,
  DELIVERY_STATUSES,
  LAST_DELIVERY_OFFSET,
} from '../../../contract/alerts.ts';
import { noticeType } from '../../../model/delivery-records.ts';
import { formatBeijingTime } from '../../../model/formats.ts';
import { DeliveryDetail } from './DeliveryDetail.tsx';
import { useDeliveryRecords } from './use-delivery-records.ts';

/** What was sent to the channels, and what became of it. */
export function AlertDeliveryRecords({ channels, revision }: { channels: AlertChannel[]; revision: number }) {
  const [offset, setOffset] = useState(0);
  const refreshButton = useRef<HTMLButtonElement>(null);
  const { records, tell, refresh } = useDeliveryRecords(offset, revision);
  const { snapshot, readAt, isLoading, hasFailed, isForbidden } = records;
  const nameOf = (id: string) => channels.find((channel) => channel.id === id)?.name ?? '未在当前渠道列表中找到';
  const turnTo = (next: number) => {
    setOffset(next);
    tell({ kind: 'turned' });
  };

  if (isForbidden) {
    return (
      <StatusPanel
        tone="permission"
        title="无权查看发送记录"
        description="请确认后台授权仍有效，并具有消息管理权限。记录与详情已清除。"
      />
    );
  }
  return (
    <Sheet aria-label="发送记录">
      <SheetHead
        title="发送记录"
        description={
          <span className="text-ink-3 text-note">
            北京时间 · 页面可见时每 30 秒刷新，仅更新发送记录。
            {readAt ? (
              <span className="block">
                最近成功读取：{formatBeijingTime(readAt)}
                {isLoading ? ' · 正在刷新…' : ''}
              </span>
            ) : null}
          </span>
        }
      >
        <Button
          ref={refreshButton}
          variant="secondary"
          size="sm"
          aria-label="刷新发送记录"
          paused={isLoading}
          onClick={refresh}
        >
          <RefreshCw aria-hidden="true" className={classNames(isLoading && 'animate-spin')} />
          刷新记录
        </Button>
      </SheetHead>
      {hasFailed ? (
        <p role="alert" className="px-5 pb-3 text-bad text-small max-md:px-4">
          {snapshot
            ? '发送记录刷新失败，当前保留上次成功读取的数据，可能不是最新状态。'
            : '发送记录暂时无法读取，请点击刷新记录重试。'}
        </p>
      ) : null}
      {snapshot || hasFailed ? null : (
        <div className="px-5 pb-4 max-md:px-4">
          <StatusPanel tone="loading" title="正在读取发送记录" description="页面可见时读取，离开页面会暂停。" />
        </div>
      )}
      {snapshot ? (
        <>
          {snapshot.items.length === 0 ? (
            <div className="px-5 pb-4 max-md:px-4">
              {offset > 0 ? (
                <StatusPanel title="当前页暂无记录" description="记录可能因新增或清理而移动，请返回上一页或刷新。" />
              ) : (
                <StatusPanel title="暂无发送记录" description="渠道测试或告警发送后，可在这里查看状态。" />
              )}
            </div>
          ) : (
            <ul className="divide-y divide-line border-line border-y">
              {snapshot.items.map((item) => (
                <li key={item.id}>
                  <DeliveryRow
                    item={item}
                    channelName={nameOf(item.channel_id)}
                    onSelect={() => tell({ kind: 'selected', id: item.id })}
                  />
                </li>
              ))}
            </ul>
          )}
          <p className="px-5 pt-3 text-pretty text-ink-3 text-note max-md:px-4">
            按创建时间倒序，分页不是固定快照；新增或清理可能改变当前页。已结束记录按 30
            天清理，待发送记录可能更早，清理时间取决于维护任务。
          </p>
        </>
      ) : null}
      <Pager offset={offset} total={snapshot?.total} isLoading={isLoading} onPage={turnTo} />
      <DeliveryDetail
        records={records}
        nameOf={nameOf}
        onClose={() => tell({ kind: 'closed' })}
        otherFocus={refreshButton}
      />
    </Sheet>
  );
}

function DeliveryRow({
  item,
  channelName,
  onSelect,
}: {
  item: AlertDelivery;
  channelName: string;
  onSelect: () => void;
}) {
  const { id, status, attempts, created_at } = item;
  return (
    <button
      type="button"
      aria-label={`查看发送记录 ${id}`}
      onClick={onSelect}
      className="flex w-full flex-wrap items-center gap-x-4 gap-y-1 px-5 py-2.5 text-left text-small transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:px-4"
    >
      <span className="min-w-56 flex-1">
        <span className="block font-semibold text-body text-ink">{noticeType(item)}</span>
        <span className="text-ink-3 text-note">创建于 {formatBeijingTime(created_at)}</span>
      </span>
      <span className="min-w-32 flex-1 truncate">{channelName}</span>
      <span className={classNames('w-16', status === 'failed' && 'text-bad', status === 'sent' && 'text-good')}>
        {DELIVERY_STATUSES[status]}
      </span>
      <span className="w-16 text-right">尝试 {attempts} 次</span>
    </button>
  );
}

function Pager({
  offset,
  total,
  isLoading,
  onPage,
}: {
  offset: number;
  total: number | undefined;
  isLoading: boolean;
  onPage: (offset: number) => void;
}) {
  const next = offset + DELIVERY_PAGE;
  const isLast = next > LAST_DELIVERY_OFFSET || (total !== undefined && next >= total);
  return (
    <nav aria-label="发送记录分页" className="flex flex-wrap items-center gap-2 px-5 py-3 text-small max-md:px-4">
      <span className="mr-auto text-ink-3">
        第 {offset / DELIVERY_PAGE + 1} 页{total === undefined ? '' : ` · 共 ${total} 条`}
      </span>
      <Button
        variant="secondary"
        size="sm"
        aria-label="发送记录上一页"
        disabled={offset === 0}
        onClick={() => onPage(Math.max(0, offset - DELIVERY_PAGE))}
      >
        上一页
      </Button>
      <Button
        variant="secondary"
        size="sm"
        aria-label="发送记录下一页"
        disabled={isLast}
        paused={isLoading || total === undefined}
        onClick={() => onPage(next)}
      >
        下一页
      </Button>
      {offset >= LAST_DELIVERY_OFFSET ? <p className="w-full text-ink-3 text-note">已到达可浏览分页上限。</p> : null}
    </nav>
  );
}
