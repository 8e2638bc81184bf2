/*
 * Lays out the overview of the growth page from one loaded bundle: scale, two daily trends, a way
 * to the locations, channels, funnels and the collected data. It holds no state and fetches
 * nothing itself. Data goes down as props, and presses come back up through the three callbacks,
 * so the page decides what opens. A press on a day hands up just series and date, since its people
 * have yet to be read, while onShowSlice receives a finished slice.
 */
import { ArrowRight, Building2, GraduationCap, MapPinned, Presentation, UserRound } from 'lucide-react';
import type { CSSProperties } from 'react';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { formatShortLocalTime } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import { MiniChart } from '../../../parts/widgets/MiniChart.tsx';
import type { GrowthSeries, PlatformGrowth } from '../../contract/growth.ts';
import { SheetFigures } from '../../parts/SheetFigures.tsx';
import { ChannelAttributionCard } from './ChannelAttributionCard.tsx';
import { DataCollectionOverview } from './DataCollectionOverview.tsx';
import { FunnelHighlights } from './FunnelHighlights.tsx';
import type { GrowthBundle } from './growth-bundle.ts';
import type { GrowthSlice } from './growth-slices.ts';

export function GrowthOverview({
  bundle,
  onShowLocations,
  onShowDay,
  onShowSlice,
}: {
  bundle: GrowthBundle;
  onShowLocations: () => void;
  onShowDay: (series: GrowthSeries, date: string) => void;
  onShowSlice: (slice: GrowthSlice) => void;
}) {
  // What is left after growth and funnels, namely usage, revenue and errors, is spread into
  // DataCollectionOverview below. A further key in the bundle would therefore reach that component
  // without a change here. Each of the three may be null when its request failed.
  const { growth, funnels, ...collected } = bundle;
  return (
    <>
      <ScaleCard growth={growth} />
      <Sheet className="grid xl:grid-cols-[3fr_1fr]">
        <div className="min-w-0">
          <SheetHead title="增长趋势" description="分开观察活跃度和获客量，避免不同量级互相遮挡。">
            <StatusBadge>最近 30 天</StatusBadge>
          </SheetHead>
          <div className="grid gap-x-10 gap-y-6 px-5 pt-2 pb-4 max-md:px-4 md:grid-cols-2">
            <Trend
              growth={growth}
              series="activeTeachers"
              title="每日活跃教师"
              label="活跃教师"
              onShowDay={onShowDay}
            />
            <Trend
              growth={growth}
              series="newUsers"
              title="每日新增注册"
              label="新增注册"
              barStyle={{ background: 'var(--color-chart-3)' }}
              onShowDay={onShowDay}
            />
          </div>
        </div>
        <div className="flex min-w-0 flex-col border-line-strong border-dashed max-xl:border-t xl:border-l">
          <SheetHead title="运营概况" description="从概览快速进入需要处理的运营模块。" />
          <button
            type="button"
            onClick={onShowLocations}
            className="flex min-h-16 flex-1 items-center gap-3 border-line border-t px-5 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:px-4"
          >
            <MapPinned aria-hidden="true" className="size-5 text-ink-3" />
            <span className="min-w-0 flex-1">
              <span className="block font-semibold text-ink">用户分布</span>
              <span className="block text-note">切换后加载省市与最近 IP</span>
            </span>
            <ArrowRight aria-hidden="true" className="text-primary" />
          </button>
          <p className="flex justify-between gap-3 border-line border-t px-5 py-3 text-ink-3 text-note max-md:px-4">
            <span>数据更新时间</span>
            <span>{formatShortLocalTime(growth.generatedAt)}</span>
          </p>
        </div>
      </Sheet>
      <ChannelAttributionCard />
      <FunnelHighlights funnels={funnels} />
      <DataCollectionOverview {...collected} onShowSlice={onShowSlice} />
    </>
  );
}

/**
 * Shows the totals so far, with the newly registered users of three periods under the first
 * figure. The second figure leads with the monthly active teachers and puts the daily and weekly
 * numbers beneath it.
 */
function ScaleCard({ growth: { totals, newUsers, activeTeachers } }: { growth: PlatformGrowth }) {
  // Fixed tuples keep the label a string and the count a number for the type checker; a plain
  // array would mix both types in each place. A missing count is drawn as a dash, while 0 still
  // counts as a number and keeps its plus sign.
  const added = [
    ['今天', newUsers.today],
    ['近 7 天', newUsers.last7Days],
    ['近 30 天', newUsers.last30Days],
  ] as const;
  return (
    <Sheet>
      <SheetHead title="平台规模" description="当前累计规模，以及最近 7 / 30 天的新增变化。">
        <StatusBadge>运营快照</StatusBadge>
      </SheetHead>
      <SheetFigures>
        <Figure icon={<UserRound aria-hidden="true" />} label="注册用户" value={countText(totals.users)}>
          {added.map(([label, users]) => (
            <span key={label} className="mr-2.5 inline-block">
              {label} {users == null ? '—' : <span className="font-semibold text-bad">+{countText(users)}</span>}
            </span>
          ))}
        </Figure>
        <Figure icon={<Presentation aria-hidden="true" />} label="活跃教师" value={countText(activeTeachers.monthly)}>
          日活 {activeTeachers.daily} · 周活 {activeTeachers.weekly}
        </Figure>
        <Figure icon={<Building2 aria-hidden="true" />} label="学校" value={countText(totals.organizations)}>
          另有 {countText(totals.personalSpaces)} 个个人空间
        </Figure>
        <Figure icon={<GraduationCap aria-hidden="true" />} label="班级 / 学生" value={countText(totals.classes)}>
          在管学生 {countText(totals.students)} 人
        </Figure>
      </SheetFigures>
    </Sheet>
  );
}

/**
 * Draws one series of growth.daily as bars. The same series name picks the number out of each day
 * and goes back with a press, so the chart and the opened slice speak of the same count.
 */
function Trend({
  growth,
  series,
  title,
  label,
  barStyle,
  onShowDay,
}: {
  growth: PlatformGrowth;
  series: GrowthSeries;
  title: string;
  label: string;
  barStyle?: CSSProperties;
  onShowDay: (series: GrowthSeries, date: string) => void;
}) {
  // The key is the whole date, because the page looks the pressed day up by exactly that text in
  // growth.daily. The axis has less room and drops the year: "2026-05-12" becomes "05-12". The 0
  // in front of the spread keeps the peak at 0 when there are no days, where Math.max alone would
  // give -Infinity.
  return (
    <MiniChart
      title={title}
      points={growth.daily.map((day) => ({
        key: day.date,
        value: day[series],
        axisLabel: day.date.slice(5),
        tooltipTitle: day.date,
        tooltipRows: [{ label, value: `${countText(day[series])} 人` }],
      }))}
      peakLabel={`峰值 ${countText(Math.max(0, ...growth.daily.map((day) => day[series])))}`}
      barStyle={barStyle}
      plotClassName="h-32"
      onSelect={(date) => onShowDay(series, date)}
    />
  );
}
