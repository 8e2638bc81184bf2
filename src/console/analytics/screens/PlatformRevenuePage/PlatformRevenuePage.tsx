/*
 * Shows order revenue over a chosen number of days: totals, a daily chart and a split by package,
 * with a detail sheet for a picked day or package. The page holds the window length and the picked
 * slice. Revenue draws the summary and reports a slice, which then decides what the sheet loads
 * and Orders lists. Amounts are passed on in fen and become yuan text only for display.
 */
import { useState } from 'react';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { fetchRevenueDetail, fetchRevenueSummary } from '../../../client/platform-api.ts';
import { formatFenAsYuan, formatLocalTime } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { DetailMetricTiles, DetailRowList } from '../../../parts/widgets/detail-contents.tsx';
import { MiniChart } from '../../../parts/widgets/MiniChart.tsx';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { RankedBarList } from '../../../parts/widgets/RankedBarList.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { WindowDaysSwitch } from '../../../parts/widgets/WindowDaysSwitch.tsx';
import type { RevenueDetail, RevenueSummary } from '../../contract/revenue.ts';
import { conversionText, orderStatusLabel } from './revenue-texts.ts';

/**
 * What the detail sheet is opened for: the label is its title, the other two fields are its
 * filter. The chart sets only the date and the package list only the code.
 */
interface Slice {
  label: string;
  /**
   * Also given to the chart as its selected key; a package slice has no date and so selects no
   * day.
   */
  date?: string;
  packageCode?: string;
}

/**
 * A fen is a hundredth of a yuan, so 1250 fen stand for 12.5 yuan. The formatter converts, and the
 * sign is added here.
 */
const yuan = (fen: number) => `¥${formatFenAsYuan(fen)}`;

/** Orders that were paid with money. It only reads. */
export default function PlatformRevenuePage({ title = '订单概览' }: { title?: string }) {
  // Used for the summary and the detail alike, so both cover the same number of days.
  const [days, setDays] = useState(30);
  // Null keeps the sheet closed. Changing the window does not clear the slice; the sheet's request
  // key then differs by its days.
  const [slice, setSlice] = useState<Slice | null>(null);
  const { state, reload } = usePanelState((signal) => fetchRevenueSummary(days, signal), [days]);
  // The empty object stands in for a missing slice, which leaves all three undefined while the
  // sheet is closed.
  const { label, date, packageCode } = slice ?? {};

  // A forbidden state hides the window switch, which would have nothing to act on. Closing the
  // sheet clears the slice, while an opening event changes nothing, because the slice alone opens
  // it. The request key joins everything the load depends on: a package slice with code basic over
  // 30 days gives "undefined:basic:30".
  return (
    <PageShell
      title={title}
      description="现金收款仅统计微信支付与支付宝；岚币消费按岚币数量单独列示。金额以分存储，按元显示。"
    >
      {state.kind === 'forbidden' ? null : (
        <div className="flex justify-end max-md:px-4">
          <WindowDaysSwitch days={days} onChange={setDays} />
        </div>
      )}
      <PanelStateView
        state={state}
        loadingTitle="正在读取订单数据"
        loadingDescription="正在汇总订单、收款与套餐分布。"
        onRetry={reload}
      >
        {(summary) => <Revenue summary={summary} selectedDate={date} onSelect={setSlice} />}
      </PanelStateView>
      <DetailSheet
        open={slice !== null}
        onOpenChange={(open) => open || setSlice(null)}
        title={label}
        description="现金支付订单清单，最多 100 条。仅列微信支付与支付宝订单；金额单位为元，权威值以分存储。"
        load={(signal) => fetchRevenueDetail({ date, packageCode }, days, signal)}
        requestKey={`${date}:${packageCode}:${days}`}
      >
        {(detail) => <Orders detail={detail} />}
      </DetailSheet>
    </PageShell>
  );
}

/**
 * Draws a loaded summary and keeps no state. A pressed day or package goes up as a slice, and the
 * picked day comes back down as selectedDate.
 */
function Revenue({
  summary,
  selectedDate,
  onSelect,
}: {
  summary: RevenueSummary;
  selectedDate?: string;
  onSelect: (slice: Slice) => void;
}) {
  // Within this function window means the totals of the chosen period and hides the browser's
  // global of that name.
  const { lifetime, window, conversion, byStatus, daily, byPackage, windowDays, generatedAt } = summary;
  // Made into pairs once, for both the empty check and the list; the statuses appear in the order
  // of the object's keys.
  const statuses = Object.entries(byStatus);
  // The peak takes 0 as an extra argument, because Math.max without arguments gives -Infinity; an
  // empty list of days thus shows a peak of zero. For the axis, slice(5) cuts the year and its
  // hyphen off a year-month-day text and leaves month and day.
  return (
    <>
      <FigureGrid columns={5}>
        <Figure label="累计现金收款" value={yuan(lifetime.paidAmountFen)}>
          {lifetime.paidOrders} 单 · {lifetime.payingUsers} 位现金付费用户
        </Figure>
        <Figure label="窗口现金收款" value={yuan(window.paidAmountFen)}>
          {window.paidOrders} 单
        </Figure>
        <Figure label="窗口岚币消费" value={countText(window.pointsSpent)} unit="岚币">
          窗口 {window.pointsOrders} 单 · 累计 {countText(lifetime.pointsSpent)} 岚币 · 不折算人民币
        </Figure>
        <Figure label="现金下单转化" value={conversionText(conversion)}>
          窗口内创建 {conversion.createdInWindow} 单，其中 {conversion.paidOfThose} 单已付
        </Figure>
        <Figure label="现金订单状态" value={null}>
          {statuses.length === 0 ? '窗口内无订单' : null}
          {statuses.map(([status, count]) => (
            <span key={status} className="flex justify-between gap-2">
              {orderStatusLabel(status)} <span className="text-ink">{count}</span>
            </span>
          ))}
        </Figure>
      </FigureGrid>
      <Sheet className="px-5 py-4 max-md:px-4">
        <MiniChart
          title="每日现金收款"
          points={daily.map((day) => ({
            key: day.date,
            value: day.paidAmountFen,
            axisLabel: day.date.slice(5),
            tooltipTitle: day.date,
            tooltipRows: [
              { label: '现金收款', value: yuan(day.paidAmountFen) },
              { label: '订单数', value: countText(day.paidOrders) },
              { label: '岚币消费', value: `${countText(day.pointsSpent)} 岚币 · ${countText(day.pointsOrders)} 单` },
            ],
          }))}
          peakLabel={`峰值 ${yuan(Math.max(0, ...daily.map(({ paidAmountFen }) => paidAmountFen)))}`}
          plotClassName="h-32"
          selectedKey={selectedDate}
          onSelect={(date) => onSelect({ label: `${date} 的现金收款`, date })}
        />
      </Sheet>
      <Sheet>
        <SheetHead title="套餐分布" />
        <SheetPart>
          <RankedBarList
            rows={byPackage.map(({ code, name, paidAmountFen, paidOrders }) => ({
              key: code,
              label: name || code,
              value: paidAmountFen,
              hint: `${yuan(paidAmountFen)} · ${paidOrders} 单`,
            }))}
            emptyLabel="窗口内没有现金支付订单。"
            onSelect={(code) => {
              // The list hands back just the code, so the name is looked up again for the title.
              // An empty or missing name falls back to the code, the same rule as for the row's
              // own label.
              const name = byPackage.find((one) => one.code === code)?.name;
              onSelect({ label: name || code, packageCode: code });
            }}
          />
        </SheetPart>
      </Sheet>
      <p className="text-ink-3 text-note max-md:px-4">
        统计时间 {formatLocalTime(generatedAt)} · 近 {windowDays} 天；累计与窗口现金收款排除岚币支付。
      </p>
    </>
  );
}

/**
 * Fills the sheet for one slice. The tiles use the totals that come with the detail and do not add
 * up the rows, since the sheet describes its list as limited to 100 orders and a sum could fall
 * short. The trade number is the row key, so it must not repeat within the list.
 */
function Orders({ detail: { totals, orders } }: { detail: RevenueDetail }) {
  return (
    <>
      <DetailMetricTiles
        items={[
          { label: '现金订单数', value: countText(totals.paidOrders) },
          { label: '现金收款', value: yuan(totals.paidAmountFen) },
          { label: '现金付费用户', value: countText(totals.payingUsers) },
        ]}
      />
      <DetailRowList
        heading="订单"
        emptyLabel="该切片没有已支付订单。"
        rows={orders.map(({ outTradeNo, packageName, packageCode, userId, paidAt, amountFen }) => ({
          key: outTradeNo,
          primary: packageName || packageCode,
          secondary: `${outTradeNo} · 用户 ${userId} · ${formatLocalTime(paidAt)}`,
          value: yuan(amountFen),
        }))}
      />
    </>
  );
}
