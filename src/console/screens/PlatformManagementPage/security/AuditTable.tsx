import type { Ref } from 'react';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { PLATFORM_ACTIONS } from '../../../contract/access.ts';
import type { ConsoleAuditEventList } from '../../../contract/management.ts';
import { formatBeijingTime } from '../../../model/formats.ts';
import { OffsetPager } from '../../../parts/OffsetPager.tsx';

const actionLabels: Record<string, string | null> = PLATFORM_ACTIONS;
const results = { success: '成功', failure: '失败' };

export function AuditTable({
  ref,
  audit: { events, total },
  offset,
  onPage,
}: {
  ref: Ref<HTMLElement>;
  audit: ConsoleAuditEventList;
  offset: number;
  onPage: (offset: number) => void;
}) {
  return (
    <Sheet ref={ref} aria-label="后台操作审计">
      <SheetHead title="后台操作审计" />
      <p className="px-5 pb-3 text-ink-3 text-note max-md:px-4">
        记录操作人、操作对象、时间和结果；不展示密码、验证凭据或 Webhook 密钥。
      </p>
      {events.length === 0 ? (
        <p className="px-5 pb-4 text-ink-3 text-small max-md:px-4">暂无后台操作记录</p>
      ) : (
        <Table dense scroll className="whitespace-nowrap">
          <thead>
            <tr>
              <th>操作人</th>
              <th>操作</th>
              <th>对象</th>
              <th>时间</th>
              <th>结果</th>
              <th>原因</th>
            </tr>
          </thead>
          <tbody>
            {events.map(({ id, actorName, actorUserId, action, target, createdAt, metadata }) => (
              <tr key={id}>
                <th scope="row">{actorName || `用户 #${actorUserId}`}</th>
                <td>{actionLabels[action] ?? action}</td>
                <td title={target} className="max-w-52 truncate">
                  {target || '—'}
                </td>
                <td>{formatBeijingTime(createdAt)}</td>
                <td className={metadata.result === 'failure' ? 'text-bad' : undefined}>
                  {metadata.result ? results[metadata.result] : '已记录'}
                </td>
                <td className="min-w-60 whitespace-pre-line py-1 wrap-anywhere">{metadata.reason ?? '—'}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      <SheetPart>
        <OffsetPager total={total} offset={offset} onChange={onPage} />
      </SheetPart>
    </Sheet>
  );
}
