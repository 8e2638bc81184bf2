import type { Ref } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import type { AdminSessionGrantList } from '../../../contract/management.ts';
import { formatBeijingTime } from '../../../model/formats.ts';
import { OffsetPager } from '../../../parts/OffsetPager.tsx';

export function GrantTable({
  ref,
  grants: { sessions, total },
  offset,
  onPage,
  onRevoke,
}: {
  ref: Ref<HTMLElement>;
  grants: AdminSessionGrantList;
  offset: number;
  onPage: (offset: number) => void;
  onRevoke: (id: string) => void;
}) {
  return (
    <Sheet ref={ref} aria-label="后台授权会话">
      <SheetHead title="后台授权会话" />
      {sessions.length === 0 ? (
        <p className="px-5 pb-4 text-ink-3 text-small max-md:px-4">没有有效后台授权会话</p>
      ) : (
        <Table dense scroll className="whitespace-nowrap">
          <thead>
            <tr>
              <th>成员</th>
              <th>验证时间</th>
              <th>到期时间</th>
              <th className="print:hidden">操作</th>
            </tr>
          </thead>
          <tbody>
            {sessions.map(({ id, userId, displayName, createdAt, expiresAt, current }) => (
              <tr key={id}>
                <th scope="row">
                  {displayName || `用户 #${userId}`}
                  {current ? <StatusBadge className="ml-2">当前会话</StatusBadge> : null}
                </th>
                <td>{formatBeijingTime(createdAt)}</td>
                <td>{formatBeijingTime(expiresAt)}</td>
                <td>
                  <Button variant="danger" size="sm" onClick={() => onRevoke(id)}>
                    撤销后台授权
                  </Button>
                </td>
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
