/*
 * Lists the redemptions of a class and lets whoever may manage points ask for one to be cancelled.
 * The card writes nothing itself: it hands the record to the caller and learns from
 * pendingRedemptionId which row is being asked about. Rows keep the order of page.redemptions, as
 * nothing is sorted here.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import type { Redemption } from '../../../contract/class-shop.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/** What was redeemed, newest first; what was done by mistake can be taken back. */
export function RedemptionRecordsCard({
  page: { balances, redemptions, problem, canManagePoints, isBusy },
  pendingRedemptionId,
  onCancelRedemption,
}: {
  page: GrowthPage;
  /** The one that a dialog asks about. */
  pendingRedemptionId: string | null;
  onCancelRedemption: (redemption: Redemption) => void;
}) {
  // A failed read comes before an empty list, which would otherwise claim that nothing was
  // redeemed. With records and no problem this is false and the list is drawn.
  const words = problem ? '兑换记录暂时不可用，请点击页面上方“重试”。' : redemptions.length === 0 && '还没有兑换记录。';
  return (
    <Sheet>
      <SheetHead title="兑换记录" description="兑换和取消状态。" />
      {words ? (
        <p className="border-line border-t px-5 py-4 text-ink-3 text-small max-md:px-4">{words}</p>
      ) : (
        <ul className="max-h-[570px] overflow-y-auto">
          {redemptions.map((redemption) => {
            const { id, studentId, rewardName, beanCost, status } = redemption;
            // The name in the balances wins over the one in the record, so a corrected name shows
            // here as well. For a student who is no longer among them the record supplies its own
            // fullName.
            const student = balances.find((balance) => balance.studentId === studentId) ?? redemption;
            // Only CANCELLED is struck through, while the button asks for COMPLETED, so a status
            // that is neither would read 已兑换 and offer no button.
            const isCancelled = status === 'CANCELLED';
            // True as long as the question is open, not just while the write runs.
            const isPending = id === pendingRedemptionId;
            return (
              <li
                key={id}
                className="flex min-h-14 items-center gap-2 border-line border-t px-5 py-2 text-small max-md:px-4"
              >
                <div className="min-w-0 flex-1">
                  <p className={classNames('break-words', isCancelled ? 'text-ink-3 line-through' : 'text-ink')}>
                    {student.fullName} · {rewardName}
                  </p>
                  <p className="text-ink-3 text-note">
                    {beanCost} 星粒 · {isCancelled ? '已取消' : '已兑换'}
                  </p>
                </div>
                {status === 'COMPLETED' && canManagePoints && (
                  <Button
                    variant="ghost"
                    size="sm"
                    disabled={isBusy || isPending}
                    onClick={() => onCancelRedemption(redemption)}
                  >
                    {isPending ? '处理中…' : '取消兑换'}
                  </Button>
                )}
              </li>
            );
          })}
        </ul>
      )}
    </Sheet>
  );
}
