import { useState } from 'react';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useLoad } from '#core/request/load.tsx';
import { listConsoleMembers } from '../../../client/console-management.ts';
import type { ConsoleMember } from '../../../contract/management.ts';
import { OffsetPager } from '../../../parts/OffsetPager.tsx';
import { ServiceFailure } from '../../../parts/ServiceFailure.tsx';
import { MemberSearch } from './MemberSearch.tsx';
import { MemberSummary } from './MemberSummary.tsx';

interface PickerProps {
  open: boolean;
  onClose: () => void;
  onChoose: (member: ConsoleMember) => void;
}

/** Finds the account that shall enter the console. */
export function MemberCandidatePicker({ open, onClose, onChoose }: PickerProps) {
  return (
    <Dialog open={open} onClose={onClose} title="选择已注册账号" description="只显示尚未加入后台的有效注册账号。">
      <Candidates onChoose={onChoose} />
    </Dialog>
  );
}

function Candidates({ onChoose }: Pick<PickerProps, 'onChoose'>) {
  const [query, setQuery] = useState('');
  const [offset, setOffset] = useState(0);
  const [searches, setSearches] = useState(0);
  const { data, error } = useLoad(['console-candidates', query, offset, searches], (signal) =>
    listConsoleMembers({ query, offset, candidates: true }, signal),
  );
  return (
    <div className="flex flex-col gap-3">
      <MemberSearch
        label="搜索已注册账号"
        onSearch={(text) => {
          setQuery(text);
          setOffset(0);
          setSearches((count) => count + 1);
        }}
      />
      {data ? (
        <>
          {data.members.length === 0 ? (
            <p className="py-6 text-center text-ink-3 text-small">没有匹配的可添加账号</p>
          ) : (
            <ul className="max-h-80 divide-y divide-line overflow-y-auto rounded-control border border-line">
              {data.members.map((member) => (
                <li key={member.userId}>
                  <button
                    type="button"
                    onClick={() => onChoose(member)}
                    className="flex w-full px-3 py-2 transition-colors hover:bg-sunken focus-visible:-outline-offset-2"
                  >
                    <MemberSummary member={member} />
                  </button>
                </li>
              ))}
            </ul>
          )}
          <OffsetPager total={data.total} unit="个账号" offset={offset} onChange={setOffset} />
        </>
      ) : error ? (
        <ServiceFailure error={error} fallback="账号列表暂不可用" />
      ) : (
        <p role="status" className="text-ink-3 text-small">
          正在加载账号…
        </p>
      )}
    </div>
  );
}
