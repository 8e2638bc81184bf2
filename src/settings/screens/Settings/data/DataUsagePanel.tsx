/*
 * Shows two usage cards, one for stored courseware and one for the month's uploads, both fed by a
 * single load of the courseware list. The quota supplies used and total bytes, and the space card
 * also gets a breakdown by category. UsageCard turns these into figures, a bar and a legend, and
 * takes its heading and link from the settings registry by id.
 */
import type { ReactNode } from 'react';
import { type SettingsItem, SettingsRegistry } from '#core/registries/settings-items.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { coursewareRetentionDays } from '#shell/personal/courseware/courseware.ts';
import { listCourseware } from '#shell/personal/courseware/courseware-client.ts';
import { formatStorageSize, type UsageCategory, usageByCategory } from '../../../model/storage-usage.ts';
import { PageLink } from '../permissions/PageLink.tsx';

/** How full the space is in which a teacher passes files from one device to another. */
export function DataUsagePanel() {
  // Until the load succeeds, space and quota are undefined and the cards fall back on their
  // defaults of 0 and an empty breakdown; isPending makes them show a dash instead of those zeros.
  const { data: space, error, isPending } = useLoad(['courseware-usage'], listCourseware);
  const quota = space?.quota;
  return (
    <section aria-label="数据" className="pb-5">
      <div className="grid overflow-hidden rounded-sheet border border-line md:grid-cols-2">
        <UsageCard
          id="data.space"
          used={quota?.usedBytes}
          capacity={quota?.quotaBytes}
          isPending={isPending}
          parts={space && usageByCategory(space)}
        >
          课件传递账号空间容量；文件保留 {coursewareRetentionDays} 天，删除后立即释放。
        </UsageCard>
        <UsageCard
          id="data.flow"
          used={quota?.uploadUsedBytes}
          capacity={quota?.uploadQuotaBytes}
          isPending={isPending}
        >
          每月上传流量额度与当月已用量；流量按上传字节数累计，月初清零。
        </UsageCard>
      </div>
      {error ? (
        <p role="alert" className="mt-2 text-bad text-small">
          {messageOf(error, '空间数据暂时无法读取')}
        </p>
      ) : null}
    </section>
  );
}

/**
 * One colour for each category, shared by the bar and the legend so that they match. The Record
 * type makes a new category fail to compile until it has a colour.
 */
const partColors: Record<UsageCategory, string> = { 图片: 'bg-chart-1', 文档: 'bg-chart-3', 其他附件: 'bg-chart-2' };

function UsageCard({
  id,
  used = 0,
  capacity = 0,
  isPending,
  parts = [],
  children,
}: {
  /**
   * Must be registered in SettingsRegistry, because the card reads the item's label without a
   * check.
   */
  id: string;
  used?: number;
  /** Without one there is no limit. */
  capacity?: number;
  isPending: boolean;
  /**
   * Without parts the bar is a single stretch and there is no legend.
   */
  parts?: ReturnType<typeof usageByCategory>;
  children: ReactNode;
}) {
  const item = SettingsRegistry.get(id) as SettingsItem;
  // A percentage capped at 100: 50 of 200 bytes gives 25, and 300 of 200 gives 100. A capacity of
  // 0 would divide by zero, so both uses sit behind a check that it is above 0.
  const shareOf = (bytes: number) => Math.min(100, (bytes / capacity) * 100);
  const left = `剩余 ${capacity > 0 ? formatStorageSize(capacity - used) : '不限额'}`;
  // With parts, each category gets its own segment, and the flexible last one fills what is left
  // and carries the remaining space as its tooltip. Without a limit there is nothing to measure
  // against, so no coloured segment is drawn, though the legend still lists the sizes.
  return (
    <div className="-mt-px -ml-px flex min-w-0 flex-col gap-2 border-line-strong border-t border-l border-dashed p-4">
      <h3 className="font-semibold text-ink">{item.label}</h3>
      <p>
        <span className="font-semibold text-figure text-ink">{isPending ? '—' : formatStorageSize(used)}</span>
        <span className="ml-1 text-ink-3">
          / {capacity > 0 ? formatStorageSize(capacity) : isPending ? '—' : '不限额'}
        </span>
      </p>
      <div
        role="img"
        aria-label={`${item.label}占用分布`}
        className="flex h-1.5 w-full overflow-hidden rounded-full bg-sunken"
      >
        {capacity > 0 && parts.length === 0 ? (
          <span className="bg-primary" style={{ width: `${Math.round(shareOf(used))}%` }} />
        ) : null}
        {capacity > 0
          ? parts.map(({ category, bytes }) => (
              <span
                key={category}
                title={`${category} ${formatStorageSize(bytes)}`}
                className={partColors[category]}
                style={{ width: `${shareOf(bytes)}%` }}
              />
            ))
          : null}
        {parts.length > 0 ? <span title={left} className="flex-1" /> : null}
      </div>
      {parts.length > 0 ? (
        <ul className="flex flex-wrap gap-x-3 gap-y-0.5 text-note">
          {parts.map(({ category, bytes }) => (
            <li key={category} className="flex items-center gap-1.5">
              <span aria-hidden="true" className={`size-2 rounded-full ${partColors[category]}`} />
              {category} {formatStorageSize(bytes)}
            </li>
          ))}
          <li className="text-ink-3">{left}</li>
        </ul>
      ) : null}
      <p className="text-note">{children}</p>
      <div className="mt-auto pt-1">
        <PageLink to={item.href ?? ''}>进入课件传递</PageLink>
      </div>
    </div>
  );
}
