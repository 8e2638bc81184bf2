/*
 * Draws the inviters as a table in the order in which they arrive: it neither sorts nor shortens
 * the list. Rates and times are worded by the shared text helpers, so they read as in the other
 * panels. An empty list gives a notice instead of a table.
 */
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import type { InviterRank } from '../../contract/referrals.ts';
import { lastText, rateText } from './invitation-texts.ts';

/**
 * The heading counts the rows received, so seven inviters read as Top 7, and an empty list as Top
 * 0 above the notice.
 */
export function InvitationRanking({ ranking }: { ranking: readonly InviterRank[] }) {
  // The rank printed is the one in the row, not its index, so the caller decides how ties are
  // numbered. Rows are keyed by user, which requires that an inviter appears once. A zero in the
  // shared IP column becomes a dash, while the other counts show their zero.
  return (
    <Sheet>
      <SheetHead
        title="有效邀请排行"
        count={`Top ${ranking.length}`}
        description="按有效邀请数排序，统计由 Core 状态事实计算"
      />
      {ranking.length === 0 ? (
        <SheetPart>
          <StatusPanel title="暂无有效邀请" description="窗口内还没有完成身份绑定的受邀用户。" />
        </SheetPart>
      ) : (
        <Table scroll>
          <thead>
            <tr className="*:whitespace-nowrap">
              <th>排名 / 邀请人</th>
              <th data-number>认领</th>
              <th data-number>有效</th>
              <th data-number>转化率</th>
              <th data-number>首次教学</th>
              <th data-number>已激活</th>
              <th data-number>同 IP 线索</th>
              <th>最近有效</th>
            </tr>
          </thead>
          <tbody>
            {ranking.map((row) => (
              <tr key={row.userId} className="*:whitespace-nowrap *:py-1.5">
                <td>
                  <span className="flex items-center gap-3">
                    <span className="w-4 text-ink-3 text-note">{row.rank}</span>
                    <span>
                      <span className="block font-semibold text-ink">{row.displayName}</span>
                      <span className="block text-ink-3 text-note">
                        {row.accountLabel} · {row.code}
                      </span>
                    </span>
                  </span>
                </td>
                <td data-number>{row.claimed}</td>
                <td data-number>{row.effective}</td>
                <td data-number>{rateText(row.effectiveConversion)}</td>
                <td data-number>{row.firstTeachingAction}</td>
                <td data-number>{row.activated}</td>
                <td data-number>{row.sharedIpInvitees === 0 ? '—' : row.sharedIpInvitees}</td>
                <td>{lastText(row.lastEffectiveAt)}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}
