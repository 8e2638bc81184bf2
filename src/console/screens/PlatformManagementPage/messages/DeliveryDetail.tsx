import { type RefObject, useEffect, useRef, useState } from 'react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { DELIVERY_REASONS, DELIVERY_STATUSES } from '../../../contract/alerts.ts';
import { type DeliveryRecords, noticeType } from '../../../model/delivery-records.ts';
import { formatBeijingTime } from '../../../model/formats.ts';

const reasons: Record<string, string> = DELIVERY_REASONS;
const reasonText = (code: string | null) =>
  code ? (reasons[code] ?? '未提供可展示的原因，请联系管理员核查。') : '无补充原因。';

/** One delivery, as it was read last. */
export function DeliveryDetail({
  records: { snapshot, selectedId, readAt, hasFailed },
  nameOf,
  onClose,
  otherFocus,
}: {
  records: DeliveryRecords;
  nameOf: (channelId: string) => string;
  onClose: () => void;
  /** Takes the focus when the record's row has gone meanwhile. */
  otherFocus: RefObject<HTMLElement | null>;
}) {
  const isOpen = selectedId !== null;
  const opener = useRef<Element | null>(null);
  useEffect(() => {
    if (isOpen) {
      opener.current = document.activeElement;
      return () => {
        if (!opener.current?.isConnected) otherFocus.current?.focus();
      };
    }
  }, [isOpen, otherFocus]);

  // It stays in the drawer while that closes.
  const [shownId, setShownId] = useState(selectedId);
  if (isOpen && selectedId !== shownId) setShownId(selectedId);
  const item = snapshot?.items.find(({ id }) => id === shownId);
  return (
    <Drawer
      open={isOpen}
      wide
      title="发送记录详情"
      description="仅展示发送元数据，不是消息正文，不展示凭据或个人资料。"
      onClose={onClose}
    >
      <p className="text-ink-3 text-note">最近成功读取：{formatBeijingTime(readAt)} · 北京时间</p>
      {hasFailed ? (
        <p role="alert" className="mt-2 text-bad text-small">
          刷新失败，详情仍为上次成功读取的状态。
        </p>
      ) : null}
      {item ? (
        <div className="mt-3">
          <Facts>
            <Fact label="通知类型">{noticeType(item)}</Fact>
            <Fact label="渠道">{nameOf(item.channel_id)}</Fact>
            <Fact label="状态">{DELIVERY_STATUSES[item.status]}</Fact>
            <Fact label="尝试次数">{item.attempts} 次</Fact>
            <Fact label="创建时间">{formatBeijingTime(item.created_at)}</Fact>
            <Fact label="发送成功时间">{formatBeijingTime(item.sent_at)}</Fact>
            <Fact label="原因说明">{reasonText(item.reason)}</Fact>
          </Facts>
          <p className="mt-4 text-pretty text-ink-3 text-note">
            尝试次数在任务领取时增加，不代表每次都完成网络发送。自动告警最多尝试 3
            次；渠道测试失败不自动重试，失败状态不保证会再次发送。已发送表示 HTTP
            与平台业务响应均成功且结果已记录，不代表成员已阅读。已取消不能撤回已开始外发的消息。
          </p>
        </div>
      ) : (
        <StatusPanel
          className="mt-3"
          title="该记录未在当前页返回"
          description="新增记录、状态变化或清理可能影响分页。这不表示记录已被删除；请关闭详情并刷新或翻页查找。"
        />
      )}
    </Drawer>
  );
}
