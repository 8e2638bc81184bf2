/*
 * Lists one page of invitation links, with a search box above and paging below. The query and the
 * offset belong to the parent: the table shows them and reports wishes through its callbacks. The
 * one thing kept here is whether a link has just been copied, and each row keeps that for itself.
 */
import { Check, Copy } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import type { InvitationLinkPage } from '../../contract/referrals.ts';
import { lastText, linkOf, placeText } from './invitation-texts.ts';

const COPIED_MS = 1600;

export function InvitationLinkTable({
  page,
  query,
  onSearch,
  onPage,
}: {
  page: InvitationLinkPage;
  query: string;
  onSearch: (text: string) => void;
  /**
   * Takes the offset of the first row wanted, not a page number: with a limit of 20, the third
   * page is 40.
   */
  onPage: (offset: number) => void;
}) {
  // Limit and offset are read from the answer on display, not from the parent's state. While a new
  // answer is awaited, a second click on the next button therefore asks for the same offset again
  // instead of skipping a page. Going back stops at 0: offset 10 with limit 20 gives 0, not -10.
  const { items, total, limit, offset, hasMore } = page;
  // Search box and paging stand outside the choice between table and empty notice, so a search
  // without hits can still be changed.
  return (
    <Sheet>
      <SheetHead title="邀请链接管理" description="每位邀请人一条稳定链接；双击链接或按钮即可复制">
        <SearchBox
          value={query}
          onChange={onSearch}
          aria-label="搜索邀请链接"
          placeholder="搜索姓名、账号或邀请码"
          maxLength={100}
          className="w-64"
        />
      </SheetHead>
      {items.length === 0 ? (
        <SheetPart>
          <StatusPanel title="暂无邀请链接" description="邀请人打开教师端的邀请入口后，会在这里生成稳定链接。" />
        </SheetPart>
      ) : (
        <Table scroll>
          <thead>
            <tr className="*:whitespace-nowrap">
              <th>邀请人</th>
              <th>邀请链接</th>
              <th data-number>认领</th>
              <th data-number>有效</th>
              <th data-number>付费</th>
              <th>最近有效</th>
              <th>受邀用户位置</th>
            </tr>
          </thead>
          <tbody>
            {items.map((item) => (
              <tr key={item.id} className="*:whitespace-nowrap *:py-1.5">
                <td>
                  <span className="block font-semibold text-ink">{item.displayName}</span>
                  <span className="block text-ink-3 text-note">{item.accountLabel}</span>
                </td>
                <td>
                  <InvitationLinkCell code={item.code} />
                </td>
                <td data-number>{item.claimed}</td>
                <td data-number>{item.effective}</td>
                <td data-number>{item.paid}</td>
                <td>{lastText(item.lastEffectiveAt)}</td>
                <td>{placeText(item.lastProvince, item.lastCity)}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      <SheetPart className="flex items-center gap-2 py-2.5 text-small">
        <span className="mr-auto">共 {total} 条</span>
        <Button
          variant="secondary"
          size="sm"
          disabled={offset === 0}
          onClick={() => onPage(Math.max(0, offset - limit))}
        >
          上一页
        </Button>
        <Button variant="secondary" size="sm" disabled={!hasMore} onClick={() => onPage(offset + limit)}>
          下一页
        </Button>
      </SheetPart>
    </Sheet>
  );
}

/**
 * A component of its own because it calls a hook: the number of rows varies, so the hook cannot be
 * called inside the map above, and each row needs its own copied mark.
 */
function InvitationLinkCell({ code }: { code: string }) {
  const [result, copy] = useCopied(COPIED_MS);
  // The link starts with the origin on which the console is open. The cell cuts long links by
  // style only; the whole text is copied.
  const link = linkOf(code);
  return (
    <button
      type="button"
      title="双击复制邀请链接"
      onClick={() => void copy(link)}
      className="flex h-small max-w-80 items-center gap-2 text-ink-2 hover:text-primary"
    >
      <span className="truncate font-mono text-note">{link}</span>
      {result === 'copied' ? (
        <Check role="img" aria-label="已复制" className="text-good" />
      ) : (
        <Copy aria-hidden="true" className="text-ink-3" />
      )}
    </button>
  );
}
