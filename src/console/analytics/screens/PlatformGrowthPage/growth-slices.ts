/*
 * Turns a bar or row of the overview into the texts the side sheet shows. A day's slice starts as
 * "loading" with the number already known; withPeople later adds the list, or the page marks it as
 * failed. The other slices have no list to wait for and are complete from the start, with the
 * state "none". The functions are pure and return new objects, so an earlier slice is never
 * altered.
 */
import { formatFenAsYuan, formatShortLocalTime } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import type { DetailRow } from '../../../parts/widgets/detail-contents.tsx';
import type { GrowthDay, GrowthDetail, GrowthSeries } from '../../contract/growth.ts';
import type { RevenueDay } from '../../contract/revenue.ts';

/** What the sheet beside the overview shows of one bar or row. */
export interface GrowthSlice {
  /**
   * Tells slices apart. The page compares it before it accepts a late answer, so it must differ
   * between days and series and stay the same when people are added.
   */
  key: string;
  title: string;
  description: string;
  metrics: { label: string; value: string }[];
  listState: 'none' | 'loading' | 'ready' | 'error';
  list?: { heading: string; rows: DetailRow[]; emptyLabel: string };
  note: string;
}

/**
 * The outer names must match the fields of a GrowthDay, since the same series also reads the
 * number from the day. The inner key only starts the slice's key, as in "active-2026-05-12".
 */
const SERIES = {
  activeTeachers: {
    key: 'active',
    title: '每日活跃教师',
    metric: '活跃教师',
    heading: '当日活跃用户',
    emptyLabel: '当天没有匹配到活跃用户。',
    note: '活跃教师按当日有有效教学操作的教师去重统计。',
  },
  newUsers: {
    key: 'newUsers',
    title: '每日新增注册',
    metric: '新增注册',
    heading: '当日注册用户',
    emptyLabel: '当天没有匹配到注册用户。',
    note: '新增注册按账号首次注册时间归因，不代表已完成教学空间初始化。',
  },
} as const;

/** The slice of a day, as it is shown while its people are read. */
export function daySlice(series: GrowthSeries, day: GrowthDay): GrowthSlice {
  const { key, title, metric, note } = SERIES[series];
  return {
    key: `${key}-${day.date}`,
    title: `${day.date} · ${title}`,
    description: '增长趋势中的单日切片。点击后会加载该日对应的具体用户列表。',
    metrics: [
      { label: '日期', value: day.date },
      { label: metric, value: countText(day[series]) },
      { label: '统计窗口', value: '近 30 天' },
    ],
    listState: 'loading',
    note,
  };
}

/**
 * Spreading the slice keeps its key, title and metrics. The heading tells the total, which can
 * exceed the rows listed: with 501 people and a truncated answer it says 501, and the note adds
 * that the list is cut.
 */
export function withPeople(slice: GrowthSlice, series: GrowthSeries, detail: GrowthDetail): GrowthSlice {
  const { heading, emptyLabel } = SERIES[series];
  // An empty displayName gives way to the email, which is why || stands here and not ??. The
  // second line depends on the series: a registration time for new users, a number of actions for
  // active ones.
  const rows = detail.users.map(({ userId, displayName, email, eventCount, observedAt }) => {
    const time = formatShortLocalTime(observedAt);
    return {
      key: String(userId),
      primary: displayName || email,
      secondary: `${email} · ${series === 'newUsers' ? `注册时间 ${time}` : `${eventCount} 次操作`}`,
      value: time,
    };
  });
  return {
    ...slice,
    listState: 'ready',
    list: { heading: `${heading}（${countText(detail.totalUsers)}）`, rows, emptyLabel },
    note: detail.truncated ? `${slice.note} 当前仅展示前 500 位用户。` : slice.note,
  };
}

/**
 * Callers cannot set listState themselves, as the type leaves it out.
 */
const aggregate = (slice: Omit<GrowthSlice, 'listState'>): GrowthSlice => ({ ...slice, listState: 'none' });

/** An action, or a page, that teachers have reached. */
export function reachSlice(
  kind: 'event' | 'route',
  { name, teachers, events }: { name: string; teachers: number; events: number },
): GrowthSlice {
  // The kind chooses the wording and also begins the key, so an action and a page of the same name
  // remain two slices.
  const isEvent = kind === 'event';
  return aggregate({
    key: `${kind}-${name}`,
    title: `${isEvent ? '功能动作' : '页面访问'} · ${name}`,
    description: isEvent
      ? '近 30 天功能事件的聚合切片，不含教师名单。'
      : '近 30 天页面访问的聚合切片，不含访问用户名单。',
    metrics: [
      { label: isEvent ? '触达教师' : '访问教师', value: `${countText(teachers)} 人` },
      { label: isEvent ? '事件次数' : '访问次数', value: `${countText(events)} 次` },
      { label: '数据类型', value: isEvent ? '功能事件' : '页面访问' },
    ],
    note: isEvent
      ? '触达教师按去重账号统计，事件次数包含同一教师的重复操作。'
      : '访问教师按去重账号统计，访问次数包含同一教师的重复浏览。',
  });
}

/**
 * The amount arrives in fen, a hundredth of a yuan, and is converted for the text alone: 12345 fen
 * are 123.45 yuan. Points spent are a metric of their own and are not added to it.
 */
export const revenueSlice = ({ date, paidOrders, paidAmountFen, pointsSpent }: RevenueDay) =>
  aggregate({
    key: `revenue-${date}`,
    title: `${date} · 每日现金支付订单`,
    description: '现金收入数据中的单日切片。岚币消费单独统计；金额的权威单位为分，此处仅作显示换算。',
    metrics: [
      { label: '日期', value: date },
      { label: '现金支付订单', value: `${countText(paidOrders)} 单` },
      { label: '现金收款', value: `¥${formatFenAsYuan(paidAmountFen)}` },
      { label: '岚币消费', value: `${countText(pointsSpent)} 岚币` },
    ],
    note: '这里显示已支付订单；需要查看订单清单时可进入“订单概览”页面。',
  });

/**
 * Takes only a date and a count, so no detail of an error can get into the sheet from here.
 */
export const errorSlice = ({ date, events }: { date: string; events: number }) =>
  aggregate({
    key: `errors-${date}`,
    title: `${date} · 每日系统错误`,
    description: '系统健康趋势中的单日切片，仅展示聚合数量。',
    metrics: [
      { label: '日期', value: date },
      { label: '错误事件', value: `${countText(events)} 次` },
      { label: '数据类型', value: '系统健康' },
    ],
    note: '为避免跨组织暴露现场信息，这里不展示堆栈、组件现场或用户明细。',
  });
