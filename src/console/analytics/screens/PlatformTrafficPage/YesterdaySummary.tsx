/*
 * Shows yesterday's core and payment figures, each beside those of one day, one week and one month
 * before. One request brings all four days; figureOf picks a number from a day, and traffic-texts
 * turns it into a value or a change. The groups are drawn from the first render on, with an
 * ellipsis in place of each number until the summary is there. A failure replaces them all with
 * one message.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { fetchPlatformGrowth } from '../../../client/platform-api.ts';
import { ServiceFailure } from '../../../parts/ServiceFailure.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { DaySummary, PlatformGrowth } from '../../contract/growth.ts';
import { dayChange, summaryValue } from './traffic-texts.ts';

type Summary = PlatformGrowth['dailySummary'];
/**
 * Visits and visitors are added by hand because they lie one level deeper, under `traffic`. The
 * date and the traffic object themselves are no figures.
 */
type SummaryKey = Exclude<keyof DaySummary, 'date' | 'traffic'> | 'visits' | 'uv';

/**
 * The keys also decide the format: those ending in `Fen` are shown as yuan, the others as counts.
 */
const GROUPS: { heading: string; link: string; to: string; metrics: [SummaryKey, string][] }[] = [
  {
    heading: '昨日核心数据',
    link: '核心数据分析',
    to: '/admin/platform-data',
    metrics: [
      ['totalUsers', '累计用户数'],
      ['visits', '打开次数'],
      ['uv', '访问人数'],
      ['newUsers', '新增用户'],
    ],
  },
  {
    heading: '昨日交易数据',
    link: '交易数据分析',
    to: '/admin/business',
    metrics: [
      ['yearPaidAmountFen', '年度累计现金收款'],
      ['paidAmountFen', '现金收款'],
      ['paidOrders', '现金支付订单'],
      ['payingUsers', '现金付费用户'],
    ],
  },
];

/**
 * These are single days to compare with, not sums over a week or a month.
 */
const COMPARED = [
  ['日', 'previousDay'],
  ['周', 'previousWeek'],
  ['月', 'previousMonth'],
] as const;

/**
 * A day without traffic data gives null for visits and visitors, never 0; it ends as a dash
 * instead of a fall of 100%.
 */
const figureOf = (day: DaySummary, key: SummaryKey): number | null =>
  key === 'visits' || key === 'uv' ? (day.traffic?.[key] ?? null) : day[key];

async function readSummary(signal: AbortSignal): Promise<Summary> {
  const growth = await fetchPlatformGrowth(signal);
  // An answer without a summary is made an error here, so the panel shows a failure and does not
  // wait for figures that will not come.
  if (!growth?.dailySummary) throw new Error('昨日统计暂未接入');
  return growth.dailySummary;
}

/** What yesterday came to. It is read anew with each other `after`; until then the last result stays. */
export function YesterdaySummary({ after }: { after: string }) {
  const { state } = usePanelState(readSummary, [after], { staysMeanwhile: true });
  // A refusal is treated like any other error: either way there is nothing to show in the groups.
  if (state.kind === 'forbidden' || state.kind === 'error') {
    return <ServiceFailure error={state.error} fallback="昨日数据暂时无法读取" />;
  }
  // Undefined stands for a summary still being read, and the groups take it as their sign to show
  // ellipses.
  const summary = state.kind === 'ready' ? state.data : undefined;
  return (
    <div className="flex flex-col gap-4 max-md:mt-2">
      {summary ? null : (
        <p role="status" className="sr-only">
          正在读取昨日核心与交易数据…
        </p>
      )}
      {GROUPS.map((group) => (
        <SummaryMetricGroup key={group.heading} {...group} summary={summary} />
      ))}
      <p className="text-ink-3 text-note max-md:px-4">
        北京时间自然日。累计／新增用户按当前有效注册账号的注册时间统计；打开次数为教师 Web
        访问会话，访问人数为匿名浏览器访客，不等于注册用户。交易按成功支付时间和订单金额统计（元），不含未支付订单；年度累计截至所列日期。日／周／月分别对比该日期的
        1／7／30 日前，非整周或整月累计。无完整流量采集或比较基数为 0 时显示“—”。
      </p>
    </div>
  );
}

/** Without a summary, as long as it is read, it is as high as with one: nothing below it moves. */
function SummaryMetricGroup({ heading, link, to, metrics, summary }: (typeof GROUPS)[number] & { summary?: Summary }) {
  return (
    <section aria-label={heading}>
      <header className="mb-2 flex items-end gap-3 max-md:px-4">
        <div>
          <h2 className="font-semibold text-ink text-lead">{heading}</h2>
          <p className="text-ink-3 text-note">{summary?.yesterday.date ?? '…'}</p>
        </div>
        <Link to={to} className="ml-auto flex items-center gap-1 text-primary text-small">
          {link}
          <ArrowRight aria-hidden="true" />
        </Link>
      </header>
      <FigureGrid columns={4}>
        {metrics.map(([key, label]) => {
          // Null has two causes here, told apart below by `summary`: still reading shows an
          // ellipsis, while a figure missing from the summary shows a dash.
          const value = summary ? figureOf(summary.yesterday, key) : null;
          return (
            <Figure key={key} label={label} value={summary ? summaryValue(key, value) : '…'}>
              {COMPARED.map(([name, day]) => (
                <span key={day} className="block">
                  {name}{' '}
                  {summary ? <Change value={value} base={figureOf(summary[day], key)} date={summary[day].date} /> : '…'}
                </span>
              ))}
            </Figure>
          );
        })}
      </FigureGrid>
    </section>
  );
}

/**
 * A rise takes the class `text-bad` and a fall `text-good`. A trend of 0 takes neither, be it no
 * change, a missing figure or a base of 0.
 */
function Change({ value, base, date }: { value: number | null; base: number | null; date: string }) {
  // 5 after 4 gives +25.00% and an empty reason, so the tooltip names the date compared with.
  // Where there is a reason, it takes the place of the date and is also read out by screen
  // readers.
  const { text, reason, trend } = dayChange(value, base);
  return (
    <span title={reason || `对比 ${date}`} className={classNames(trend > 0 && 'text-bad', trend < 0 && 'text-good')}>
      {text}
      {reason ? <span className="sr-only">{reason}</span> : null}
    </span>
  );
}
