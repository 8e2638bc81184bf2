/*
 * Draws the rewards of the class as a grid of cards and holds no state of its own. What the page
 * knows decides what appears: a problem comes first, then the first loading, then an empty shop,
 * then the cards. A press hands the reward's id up through `onRedeem`; the write itself begins
 * outside this component.
 */
import { ShoppingBag } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Tag } from '#core/kit/StatusBadge.tsx';
import type { GrowthPage } from '../use-growth-page.ts';

const message = 'border-line border-t px-5 py-8 text-center text-ink-3 max-md:px-4';

/** What the class can buy, with price and stock. */
export function RewardShopGrid({
  page: { rewards, problem, canManagePoints, isBusy, isLoading, isReading },
  canRedeem,
  onRedeem,
}: {
  page: GrowthPage;
  /** There is a student to whom the reward would go. */
  canRedeem: boolean;
  onRedeem: (rewardId: string) => void;
}) {
  // Must precede the check for an empty list: after a failed first read the page offers empty
  // `rewards`, and the class would seem to have none.
  if (problem) return <p className={message}>班级奖品暂时不可用，请点击页面上方“重试”。</p>;
  // True only while nothing of the class is known. A later read sets `isReading` and falls through
  // to the grid.
  if (isLoading) return <p className={message}>正在加载班级奖品…</p>;
  if (rewards.length === 0) {
    return (
      <div className={message}>
        <ShoppingBag className="mx-auto mb-2 size-10" strokeWidth={1.4} />
        还没有班级奖品。
      </div>
    );
  }
  // In the button's label a running write outranks the stock: with stock 0 it reads “处理中…” while
  // `isBusy`, then “无库存”. Missing rights or a missing student disable it without changing the
  // label.
  return (
    <div className="relative border-line border-t">
      {/* Read again, the shop keeps its place; only when that takes longer than a blink a word stands in it. */}
      {isReading && (
        <p className="absolute inset-x-0 top-8 animate-[kit-late_0.3s] text-center text-ink-3">正在加载班级奖品…</p>
      )}
      <ul
        className={classNames(
          'grid grid-cols-[repeat(auto-fill,minmax(14rem,1fr))] overflow-hidden max-md:grid-cols-1',
          isReading && 'invisible transition-[visibility] delay-300',
        )}
      >
        {rewards.map(({ id, name, description, beanCost, stock }) => (
          <li
            key={id}
            className="-mr-px -mb-px flex flex-col gap-1 border-line-strong border-r border-b border-dashed px-5 py-4 max-md:px-4"
          >
            <div className="flex items-start gap-2">
              <h3 className="min-w-0 flex-1 break-words font-semibold text-ink text-lead">{name}</h3>
              <Tag className="mt-0.5">库存 {stock}</Tag>
            </div>
            <p className="flex-1 break-words text-small">{description || '班级自定义奖品'}</p>
            <div className="mt-2 flex items-center justify-between gap-2">
              <p className="text-ink-3">
                <strong className="font-semibold text-figure text-ink">{beanCost}</strong> 星粒
              </p>
              <Button
                variant="secondary"
                size="sm"
                disabled={!canManagePoints || isBusy || stock < 1 || !canRedeem}
                onClick={() => onRedeem(id)}
              >
                {isBusy ? '处理中…' : stock < 1 ? '无库存' : '兑换发放'}
              </Button>
            </div>
          </li>
        ))}
      </ul>
    </div>
  );
}
