/*
 * Brings usage, revenue and error data together in one sheet of figures, rankings and daily
 * charts. The three sources are independent and each may be null: its own figures and charts then
 * say so, while the others are drawn as usual. Rows and bars can be selected; the selection is
 * turned into a slice by reachSlice, revenueSlice or errorSlice and handed to onShowSlice, so the
 * caller decides what to do with it. The component itself keeps no state.
 */
import { Activity, Coins, DatabaseZap, MousePointerClick, ReceiptText, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { formatFenAsYuan } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import { MiniChart } from '../../../parts/widgets/MiniChart.tsx';
import { SheetFigures } from '../../parts/SheetFigures.tsx';
import type { GrowthBundle } from './growth-bundle.ts';
import { errorSlice, type GrowthSlice, reachSlice, revenueSlice } from './growth-slices.ts';
import { ReachRankList, reachRows } from './ReachRankList.tsx';

/**
 * The leading 0 is for an empty list, where Math.max alone would give -Infinity. Daily counts of
 * 3, 7 and 5 give 7.
 */
const peakOf = (values: readonly number[]) => countText(Math.max(0, ...values));

/** What was collected in 30 days. A source that could not be read says so, and is no 0. */
export function DataCollectionOverview({
  usage,
  revenue,
  errors,
  onShowSlice,
}: Pick<GrowthBundle, 'usage' | 'revenue' | 'errors'> & { onShowSlice: (slice: GrowthSlice) => void }) {
  // Without usage data this becomes an empty input, but the lists are not drawn in that case; the
  // section shows its missing text instead.
  const events = reachRows(usage?.events ?? [], ({ name, ...row }) => ({ name, ...row }));
  // Page visits are brought into the shape of the actions, with the route as name and views as
  // events, so that one list component and one slice function can serve both.
  const routes = reachRows(usage?.routes ?? [], ({ route, teachers, views }) => ({
    name: route,
    teachers,
    events: views,
  }));
  // Sums the events of the named actions, so 4 and 6 give 10; page views are not part of it. The 0
  // for absent usage does not reach the screen, because the figure below is null then.
  const actionCount = usage?.events.reduce((sum, row) => sum + row.events, 0) ?? 0;

  // Each figure is written as source && [value, hint]: a null source passes null on and ends up as
  // a dash, while a source that counted nothing still gives its 0. Revenue feeds two figures and
  // one chart, so those three go missing together.
  return (
    <Sheet>
      <SheetHead
        icon={<DatabaseZap aria-hidden="true" />}
        title="数据采集总览"
        description="已接入的功能、现金收款、岚币消费、系统健康与用户行为数据，统一观察最近 30 天。"
      >
        <StatusBadge>
          <Activity aria-hidden="true" className="mr-1 size-3" />
          聚合快照
        </StatusBadge>
      </SheetHead>
      <SheetFigures>
        <SourceFigure
          icon={<MousePointerClick aria-hidden="true" />}
          label="功能事件"
          figure={usage && [countText(actionCount), `${countText(usage.activeTeachers)} 位活跃教师`]}
        />
        <SourceFigure
          icon={<ReceiptText aria-hidden="true" />}
          label="窗口现金收款"
          figure={
            revenue && [
              `¥${formatFenAsYuan(revenue.window.paidAmountFen)}`,
              `${countText(revenue.window.paidOrders)} 单 · 岚币另计`,
            ]
          }
        />
        <SourceFigure
          icon={<Coins aria-hidden="true" />}
          label="窗口岚币消费"
          figure={
            revenue && [
              `${countText(revenue.window.pointsSpent)} 岚币`,
              `${countText(revenue.window.pointsOrders)} 单 · 不折算人民币`,
            ]
          }
        />
        <SourceFigure
          icon={<TriangleAlert aria-hidden="true" />}
          label="系统错误"
          figure={
            errors && [
              countText(errors.totals.events),
              `影响 ${errors.totals.affectedUsers} 人 · 未处理 ${errors.totals.unresolved}`,
            ]
          }
        />
      </SheetFigures>
      <section aria-label="功能触达排行" className="border-line border-t px-5 py-4 max-md:px-4">
        <h3 className="flex justify-between font-semibold text-ink text-small">
          功能触达排行 <span className="font-normal text-ink-3 text-note">按教师数</span>
        </h3>
        {usage ? (
          <div className="mt-2 grid gap-x-10 gap-y-5 md:grid-cols-2">
            <ReachRankList title="功能动作" rows={events} onSelect={(row) => onShowSlice(reachSlice('event', row))} />
            <ReachRankList title="页面访问" rows={routes} onSelect={(row) => onShowSlice(reachSlice('route', row))} />
          </div>
        ) : (
          <Missing>功能使用数据暂未接入。</Missing>
        )}
      </section>
      <div className="grid gap-x-10 gap-y-6 border-line border-t px-5 py-4 max-md:px-4 md:grid-cols-2">
        {revenue ? (
          <MiniChart
            title="每日现金支付订单"
            points={revenue.daily.map(({ date, paidOrders, paidAmountFen, pointsSpent }) => ({
              key: date,
              value: paidOrders,
              axisLabel: date.slice(5),
              tooltipTitle: date,
              tooltipRows: [
                { label: '现金支付订单', value: `${countText(paidOrders)} 单` },
                { label: '现金收款', value: `¥${formatFenAsYuan(paidAmountFen)}` },
                { label: '岚币消费', value: `${countText(pointsSpent)} 岚币` },
              ],
            }))}
            peakLabel={`峰值 ${peakOf(revenue.daily.map(({ paidOrders }) => paidOrders))} 单`}
            onSelect={(date) => {
              // The chart reports the key of the chosen bar, which is the date given to it above.
              // The slice needs the whole day, so it is looked up again; this relies on dates
              // being unique within the series.
              const day = revenue.daily.find((one) => one.date === date);
              if (day) onShowSlice(revenueSlice(day));
            }}
          />
        ) : (
          <Missing>收入趋势暂未接入。</Missing>
        )}
        {errors ? (
          <MiniChart
            title="每日系统错误"
            points={errors.daily.map(({ date, events: count }) => ({
              key: date,
              value: count,
              axisLabel: date.slice(5),
              tooltipTitle: date,
              tooltipRows: [{ label: '错误事件', value: `${countText(count)} 次` }],
            }))}
            peakLabel={`峰值 ${peakOf(errors.daily.map((day) => day.events))} 次`}
            barStyle={{ background: 'var(--color-bad)' }}
            onSelect={(date) => {
              // Same way back from bar to day as in the revenue chart. The axis label drops the
              // first five characters of the date, year and dash, but the key keeps the full date,
              // so the lookup matches.
              const day = errors.daily.find((one) => one.date === date);
              if (day) onShowSlice(errorSlice(day));
            }}
          />
        ) : (
          <Missing>系统健康趋势暂未接入。</Missing>
        )}
      </div>
    </Sheet>
  );
}

/** Value and hint of a source, or that there is none. */
function SourceFigure({ icon, label, figure }: { icon: ReactNode; label: string; figure: string[] | null }) {
  // Expects the value first and the hint second. Only null or undefined brings the fallback pair,
  // so a figure whose text is 0 is shown as it is.
  const [value, hint] = figure ?? ['—', '数据源暂未接入'];
  return (
    <Figure icon={icon} label={label} value={<span className="block truncate">{value}</span>}>
      <span className="block truncate">{hint}</span>
    </Figure>
  );
}

/**
 * Stands in for a chart or ranking whose source is null. Its minimum height keeps the place from
 * collapsing beside a neighbour that does have data.
 */
function Missing({ children }: { children: ReactNode }) {
  return <p className="grid min-h-40 place-items-center text-center text-ink-3 text-small">{children}</p>;
}
