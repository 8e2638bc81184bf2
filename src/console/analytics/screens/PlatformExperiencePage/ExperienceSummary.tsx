/*
 * Draws five cards from a single load, one for each source of loadExperienceOverview. The sources
 * come back already settled one by one, so a failed one costs its own card and the others still
 * show theirs; PanelStateView handles the case in which the whole load is rejected. Each card
 * passes its data to a small component below, which picks the figures and cuts long lists short.
 * Nothing is computed across sources, because their time windows differ.
 */
import { Link } from 'react-router';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { RankedBarList } from '../../../parts/widgets/RankedBarList.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { ErrorGroup, ErrorSummary } from '../../contract/errors.ts';
import type { UsageEventAggregate } from '../../contract/features.ts';
import type { FunnelReport } from '../../contract/funnels.ts';
import type { PerformanceOverview } from '../../contract/performance.ts';
import type { TrafficOverview } from '../../contract/traffic.ts';
import { messageText, NO_ROUTE } from '../../model/error-texts.ts';
import { withMilliseconds } from '../../model/performance-model.ts';
import { DailyErrorsChart } from '../../parts/DailyErrorsChart.tsx';
import { RefreshButton } from '../../parts/RefreshButton.tsx';
import { CardFigures, ExperienceCard } from './ExperienceCard.tsx';
import { loadExperienceOverview } from './experience-overview.ts';

/**
 * States missing here fall back to the partial label in Funnels. Partial makes the lookup possibly
 * undefined, so the type checker accepts that fallback as meaningful.
 */
const collectionStates: Partial<Record<string, string>> = { COMPLETE: '完整', COLLECTING: '采集中' };

/** What the other analyses say, each over its own time. */
export function ExperienceSummary() {
  // The dependency list is empty because the loader takes nothing from this component but the
  // abort signal. A fresh reading is asked for through reload, which both the refresh button and
  // the retry of the panel call; it covers all five sources, not a single card.
  const { state, reload } = usePanelState(loadExperienceOverview, []);
  return (
    <PanelStateView
      state={state}
      loadingTitle="正在读取体验数据"
      loadingDescription="正在汇总访问、性能、功能使用、错误与体验路径。"
      onRetry={reload}
    >
      {({ traffic, performance, usage, errors, funnels }) => (
        <>
          <div className="flex flex-wrap items-center justify-between gap-3 max-md:px-4">
            <p className="text-ink-3 text-small">数据源均来自现有平台采集链路；不同卡片窗口独立计算。</p>
            <RefreshButton onClick={reload} />
          </div>
          <div className="grid gap-4 max-md:gap-2 lg:grid-cols-2">
            <ExperienceCard
              source={traffic}
              name="访问数据"
              title="访问体验"
              note={({ date, timeZone }) => `${date} · ${timeZone} · 今日自然日`}
              link={{ label: '查看流量', to: '/admin/data-dashboard' }}
            >
              {(data) => <Traffic {...data} />}
            </ExperienceCard>
            <ExperienceCard
              source={performance}
              name="性能数据"
              title="页面性能"
              note={({ date, timeZone }) => `${date} · ${timeZone} · 真实浏览器测量`}
              link={{ label: '查看性能', to: '/admin/performance' }}
            >
              {(data) => <Performance {...data} />}
            </ExperienceCard>
            <ExperienceCard
              source={usage}
              name="功能使用数据"
              title="功能触达"
              note={({ windowDays }) => `近 ${windowDays} 天 · 按触达教师数排序`}
            >
              {(data) => <Usage {...data} />}
            </ExperienceCard>
            <ExperienceCard
              source={errors}
              name="错误数据"
              title="错误信号"
              note={({ windowDays }) => `近 ${windowDays} 天 · 不展示堆栈与现场快照`}
              link={{ label: '查看日志', to: '/admin/logs' }}
            >
              {(data) => <Errors {...data} />}
            </ExperienceCard>
            <ExperienceCard
              source={funnels}
              name="专题漏斗"
              title="体验路径"
              note={() => '近 30 天入组 · 成熟 cohort 与观察中分开'}
              link={{ label: '进入专题', to: '/admin/topics' }}
              className="lg:col-span-2"
            >
              {(data) => <Funnels {...data} />}
            </ExperienceCard>
          </div>
        </>
      )}
    </PanelStateView>
  );
}

/**
 * The figures are drawn even before collection has started. Without a start time a line is added
 * beneath them, so that zeros aren't read as a day without visitors.
 */
function Traffic({ totals, collectionStartedAt }: TrafficOverview) {
  return (
    <>
      <CardFigures
        items={[
          { label: '访客 UV', value: formatMetricNumber(totals.uv), note: '浏览器访客去重' },
          { label: '访问会话', value: formatMetricNumber(totals.visits), note: '30 分钟无浏览重开' },
          { label: '页面 PV', value: formatMetricNumber(totals.pv), note: '页面浏览次数' },
        ]}
      />
      {collectionStartedAt ? null : <p className="text-ink-3 text-note">尚未收到有效访问事件，不回填历史数据。</p>}
    </>
  );
}

/**
 * Three sample counts are at play: FCP and TTFB each carry their own beside their average, and the
 * closing line gives the overall one. They can differ, since a page view may yield one measurement
 * and not the other. Just that overall count decides between the text for no samples and the
 * total.
 */
function Performance({ summary: { samples, fcp, ttfb } }: PerformanceOverview) {
  return (
    <>
      <CardFigures
        items={[
          { label: 'FCP', value: withMilliseconds(fcp.avgMs), note: `${formatMetricNumber(fcp.samples)} 份有效样本` },
          {
            label: '导航 TTFB',
            value: withMilliseconds(ttfb.avgMs),
            note: `${formatMetricNumber(ttfb.samples)} 份有效样本`,
          },
        ]}
      />
      <p className="text-ink-3 text-note">
        “—”表示未测量，不推断为 0。
        {samples === 0 ? '所选日期尚无观察样本。' : `共观察 ${formatMetricNumber(samples)} 份样本。`}
      </p>
    </>
  );
}

/**
 * The first five events are taken in the order received, before RankedBarList sees them. Which
 * five appear therefore depends on the order of the response. The bar's value is the number of
 * teachers, while the count of events appears just in the hint: 12 teachers with 90 events give a
 * bar of 12. Inside the callback the field events is renamed to count, to keep it apart from the
 * list of the same name.
 */
function Usage({ events, activeTeachers }: UsageEventAggregate) {
  return (
    <>
      <RankedBarList
        rows={events.slice(0, 5).map(({ name, teachers, events: count }) => ({
          key: name,
          label: name,
          value: teachers,
          hint: `${formatMetricNumber(teachers)} 人 · ${formatMetricNumber(count)} 次`,
        }))}
        emptyLabel="窗口内没有功能事件。"
      />
      <p className="text-ink-3 text-note">
        窗口内活跃教师 {formatMetricNumber(activeTeachers)} 人；事件量不等于教师人数。
      </p>
    </>
  );
}

/** The logs of this group alone; of one without a page, those with its message. */
function logsOf({ message, route }: Pick<ErrorGroup, 'message' | 'route'>): string {
  // Messages are free text, so they are encoded; a raw & or # in one would cut the query short.
  // The message "a&b" becomes message=a%26b.
  const filter = `message=${encodeURIComponent(message)}`;
  // A null or empty route leaves the parameter out altogether, which widens the link to the
  // message on whatever page it occurred. With the route "/x" the link ends in &route=%2Fx.
  return `/admin/logs?${filter}${route ? `&route=${encodeURIComponent(route)}` : ''}`;
}

/**
 * Takes the first three groups of top as they come, without sorting them. A group is identified by
 * route and message together, since the same message may occur on several pages; a pair that came
 * twice would give two rows the same key. The link gets the raw message, not the text made by
 * messageText, because the logs are filtered by what was recorded.
 */
function Errors({ totals, daily, top }: ErrorSummary) {
  return (
    <>
      <CardFigures
        items={[
          { label: '错误总数', value: formatMetricNumber(totals.events), note: '错误事件条数' },
          { label: '未处理', value: formatMetricNumber(totals.unresolved), note: '已有错误事实' },
          { label: '影响用户', value: formatMetricNumber(totals.affectedUsers), note: '仅用于聚合计数' },
        ]}
      />
      <DailyErrorsChart title="每日错误" variant="bar" daily={daily} emptyLabel="窗口内没有错误事件。" />
      {top.length > 0 ? (
        <section>
          <h3 className="font-semibold text-ink text-small">高频错误</h3>
          <ul className="mt-1 divide-y divide-line">
            {top.slice(0, 3).map((group) => (
              <li key={`${group.route} ${group.message}`} className="flex items-baseline gap-3 py-1.5 text-small">
                <span className="wrap-anywhere line-clamp-3 min-w-0 flex-1">
                  {messageText(group.message)} · {group.route ?? NO_ROUTE}
                </span>
                <Link to={logsOf(group)} className="shrink-0 text-primary hover:underline">
                  查看
                </Link>
              </li>
            ))}
          </ul>
        </section>
      ) : null}
    </>
  );
}

/**
 * An empty report gets a panel of its own, as the list would otherwise render as a blank card
 * body.
 */
function Funnels({ funnels }: FunnelReport) {
  if (funnels.length === 0) {
    return <StatusPanel compact title="暂无可解释的路径数据" description="当前窗口还没有成熟漏斗结果。" />;
  }
  // Shows at most four funnels, in the order received; on wide screens the fourth starts a second
  // row of the three columns. Entrants are the users of the first step and finishers those of the
  // last, with the steps between left out: steps of 40, 25 and 10 users read as 40 to 10. A single
  // step gives the same number twice, and a funnel without steps gives 0 to 0 instead of failing.
  return (
    <ul className="grid gap-x-6 gap-y-3 md:grid-cols-3">
      {funnels.slice(0, 4).map(({ key, title, steps, collection }) => (
        <li key={key}>
          <p className="font-semibold text-ink">{title}</p>
          <p className="text-small">
            {formatMetricNumber(steps[0]?.users ?? 0)} 人入组 → {formatMetricNumber(steps.at(-1)?.users ?? 0)}{' '}
            人到达最终步骤
          </p>
          <p className="text-ink-3 text-note">数据状态：{collectionStates[collection.state] ?? '部分采集'}</p>
        </li>
      ))}
    </ul>
  );
}
