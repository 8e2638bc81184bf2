/*
 * Shows the details of one preset action in a sheet, which is open as long as an `eventName` is
 * given. The parent owns the selection: closing only calls `onClose`, and the parent then passes
 * null. The name and description come from the local catalogue and can be shown before the request
 * answers; the figures come from the loaded detail, which `Detail` draws.
 */
import { findRouteByPath } from '#core/registries/routes.ts';
import { momentText } from '#core/time/moment-text.ts';
import { fetchFeatureUsageDetail } from '../../../client/platform-api.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { DetailMetricTiles } from '../../../parts/widgets/detail-contents.tsx';
import { MiniChart } from '../../../parts/widgets/MiniChart.tsx';
import type { UsageEventDetail } from '../../contract/features.ts';
import {
  formatUsageCount,
  UsageEventCatalogue,
  type UsageEventName,
  usageRouteLabel,
} from '../../model/behavior-presets-model.ts';

export function PresetActionSheet({
  eventName,
  days,
  onClose,
}: {
  eventName: UsageEventName | null;
  days: number;
  onClose: () => void;
}) {
  // null while nothing is selected; the title then falls back to a general one and the description
  // leaves out its first part.
  const event = eventName && UsageEventCatalogue[eventName];
  return (
    <DetailSheet
      open={eventName !== null}
      onOpenChange={(open) => !open && onClose()}
      title={event ? event.label : '动作详情'}
      description={`${event ? `${event.description} ` : ''}只展示聚合统计，不含账号名单或个人资料。`}
      load={(signal) => fetchFeatureUsageDetail(eventName ?? '', days, signal)}
      requestKey={`${days}:${eventName}`}
    >
      {(detail: UsageEventDetail) => <Detail detail={detail} hasCollector={!event || event.hasCollector} />}
    </DetailSheet>
  );
}

/**
 * Draws the answer for one action. `hasCollector` comes from the catalogue, not from the answer,
 * and adds a warning that a zero may only mean that nothing is collected. The note on zero events
 * is separate, so both can appear together.
 */
function Detail({ detail, hasCollector }: { detail: UsageEventDetail; hasCollector: boolean }) {
  // `totals` cover a rolling window of hours, `daily` covers calendar days, so the points of the
  // chart needn't add up to the totals. Accounts can't be added up over days either: one account
  // active on three days counts three times in such a sum. `windowDays` is the window the answer
  // was made for, and the texts use it rather than the `days` that were asked for.
  const { windowDays, totals, calendarTimeZone, daily, routes, generatedAt } = detail;
  // The time zone may be missing; the text then says so, instead of letting the reader take the
  // days for local ones.
  const zone = calendarTimeZone ?? '服务端时区未提供';
  // The 0 is for an empty `daily`: without it Math.max would give -Infinity, and the label would
  // show that. With events of 3, 8 and 5 the peak is 8.
  const peak = Math.max(0, ...daily.map(({ events }) => events));
  return (
    <div className="flex flex-col gap-4">
      <section aria-label="动作滚动窗口汇总">
        <h3 className="mb-2 font-semibold text-ink text-small">近 {windowDays} 天滚动窗口汇总</h3>
        <DetailMetricTiles
          items={[
            { label: '事件数', value: formatUsageCount(totals.events) },
            { label: '触达账号', value: formatUsageCount(totals.teachers) },
            { label: '未登录事件', value: formatUsageCount(totals.guestEvents) },
          ]}
        />
      </section>
      {totals.events === 0 ? (
        <p role="status" className="text-small">
          详情已确认：滚动窗口内该动作事件数为 0。
        </p>
      ) : null}
      {hasCollector ? null : (
        <p className="text-small text-warn">
          当前动作采集待接入。这里只查询已有历史，事件数为 0 不代表无人使用该功能。
        </p>
      )}
      <p className="text-ink-3 text-note">
        下方曲线含今日的 {windowDays} 个自然日，时区：{zone}。上方汇总和页面排行为最近 {windowDays}×24
        小时，窗口不同，曲线不可相加核对滚动汇总；每日触达不能累加为去重人数。
      </p>
      <section aria-label="动作每日曲线">
        <MiniChart
          variant="line"
          plotClassName="h-32"
          title={`每日趋势（${zone}）`}
          peakLabel={`峰值 ${formatUsageCount(peak)}`}
          emptyLabel="未返回自然日曲线数据。"
          points={daily.map(({ date, events, teachers }) => ({
            key: date,
            value: events,
            axisLabel: date.slice(5),
            tooltipTitle: date,
            tooltipRows: [
              { label: '事件数', value: formatUsageCount(events) },
              { label: '触达账号', value: formatUsageCount(teachers) },
            ],
          }))}
        />
      </section>
      <section aria-label="动作发生页面">
        <h3 className="font-semibold text-ink text-small">发生页面排行 · 前 20 项</h3>
        <p className="text-ink-3 text-note">
          仅展示已有路由聚合的页面名称，不展示原始路径；不同路由的触达账号不可相加。
        </p>
        {routes.length === 0 ? (
          <p className="py-6 text-center text-ink-3 text-small">该动作没有记录页面排行。</p>
        ) : (
          <ul className="mt-1 divide-y divide-line">
            {routes.map(({ route, events, teachers }) => (
              <li key={route} className="flex items-center gap-3 py-2">
                <span className="min-w-0 flex-1 text-ink">{usageRouteLabel(route, findRouteByPath)}</span>
                <span className="text-right">
                  <span className="block text-ink text-small">{formatUsageCount(events)} 次</span>
                  <span className="block text-ink-3 text-note">{formatUsageCount(teachers)} 个账号</span>
                </span>
              </li>
            ))}
          </ul>
        )}
      </section>
      <p className="text-ink-3 text-note">
        详情更新于 {momentText(generatedAt)}
        （本机时间）。事件未完整送达、未接入动作和历史采集缺口不会被补造为业务事实。
      </p>
    </div>
  );
}
