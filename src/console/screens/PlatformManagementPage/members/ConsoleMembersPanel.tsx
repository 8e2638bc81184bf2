import { UserPlus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useLoad } from '#core/request/load.tsx';
import { listConsoleMembers } from '../../../client/console-management.ts';
import { CONSOLE_ROLE_LABELS } from '../../../contract/access.ts';
import type { ConsoleMember } from '../../../contract/management.ts';
import { OffsetPager } from '../../../parts/OffsetPager.tsx';
import { refreshPlatformAccess, usePlatformAccess } from '../../../parts/platform-access.ts';
import { ServiceFailure } from '../../../parts/ServiceFailure.tsx';
import { useKeptFocus } from '../../../parts/use-kept-focus.ts';
import { WriteMessage } from '../../../parts/WriteMessage.tsx';
import { MemberCandidatePicker } from './MemberCandidatePicker.tsx';
import { type MemberOperation, MemberOperationDialogs } from './MemberOperationDialogs.tsx';
import { MemberSearch } from './MemberSearch.tsx';
import { MemberSummary } from './MemberSummary.tsx';

/** Who may enter the console, and as what. */
export function ConsoleMembersPanel() {
  if (usePlatformAccess().canManageMembers) return <Members />;
  return (
    <StatusPanel
      tone="permission"
      title="没有成员管理权限"
      description="只有具备成员管理能力的后台管理员可以查看或修改协作者。"
    />
  );
}

function Members() {
  const [query, setQuery] = useState('');
  const [offset, setOffset] = useState(0);
  const [reads, setReads] = useState(0);
  const [isAdding, setAdding] = useState(false);
  const [operation, setOperation] = useState<MemberOperation | null>(null);
  const [writes, setWrites] = useState(0);
  const list = useKeptFocus();
  const { data, error } = useLoad(['console-members', query, offset, reads], (signal) =>
    listConsoleMembers({ query, offset }, signal),
  );
  const readAgain = () => setReads((count) => count + 1);

  return (
    <>
      <p className="text-pretty text-small max-md:px-4">
        管理员可管理成员、安全策略与消息渠道；运营可维护用户跟进备注和标签；只读成员仅查看数据。移除后台访问不影响教学账号。
      </p>
      <div className="flex flex-wrap gap-2 max-md:px-4">
        <MemberSearch
          label="搜索后台成员"
          onSearch={(text) => {
            setQuery(text);
            setOffset(0);
            readAgain();
          }}
        />
        <Button className="ml-auto" onClick={() => setAdding(true)}>
          <UserPlus aria-hidden="true" />
          添加成员
        </Button>
      </div>
      {writes > 0 ? (
        <WriteMessage key={writes}>写入已完成，正在同步成员列表；若读取失败，请重试刷新。</WriteMessage>
      ) : null}

      {data ? (
        <Sheet ref={list}>
          <Group
            title="管理"
            empty="当前页无管理员"
            members={data.members.filter(({ role }) => role === 'admin')}
            onOperate={setOperation}
          />
          <Group
            title="成员"
            empty="当前页无运营或只读成员"
            members={data.members.filter(({ role }) => role !== 'admin')}
            onOperate={setOperation}
          />
          <SheetPart>
            <OffsetPager total={data.total} unit="位成员" offset={offset} onChange={setOffset} />
          </SheetPart>
        </Sheet>
      ) : error ? (
        <ServiceFailure
          error={error}
          fallback="成员列表暂不可用"
          action={
            <Button variant="secondary" onClick={readAgain}>
              重试
            </Button>
          }
        />
      ) : (
        <p role="status" className="text-ink-3 text-small max-md:px-4">
          正在加载成员…
        </p>
      )}

      <MemberCandidatePicker
        open={isAdding}
        onClose={() => setAdding(false)}
        onChoose={(member) => {
          setAdding(false);
          setOperation({ kind: 'add', member, role: 'viewer' });
        }}
      />
      {operation ? (
        <MemberOperationDialogs
          operation={operation}
          onChange={setOperation}
          onDone={() => {
            setOperation(null);
            setWrites((count) => count + 1);
            readAgain();
            refreshPlatformAccess();
          }}
        />
      ) : null}
    </>
  );
}

function Group({
  title,
  empty,
  members,
  onOperate,
}: {
  title: string;
  empty: string;
  members: ConsoleMember[];
  onOperate: (operation: MemberOperation) => void;
}) {
  return (
    <section aria-label={title}>
      <SheetHead title={title} />
      {members.length === 0 ? <p className="px-5 pb-4 text-ink-3 text-small max-md:px-4">{empty}</p> : null}
      <ul className="divide-y divide-line">
        {members.map((member) => {
          const operate = (kind: 'update' | 'remove') => onOperate({ kind, member, role: member.role ?? 'viewer' });
          return (
            <li key={member.userId} className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-2.5 max-md:px-4">
              <MemberSummary member={member} />
              <span className="flex items-center gap-2 text-small">
                {member.role ? CONSOLE_ROLE_LABELS[member.role] : null}
                {member.protected ? <StatusBadge tone="info">受保护</StatusBadge> : null}
                {member.status === 'active' ? (
                  <span className="text-good">正常</span>
                ) : (
                  <StatusBadge tone="warning">已停用</StatusBadge>
                )}
              </span>
              {member.protected ? null : (
                <span className="flex gap-2">
                  <Button variant="secondary" size="sm" onClick={() => operate('update')}>
                    调整角色
                  </Button>
                  <Button variant="danger" size="sm" onClick={() => operate('remove')}>
                    移除访问
                  </Button>
                </span>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
