/*
 * Loads the usage figures for one window and lists the named actions with them. The rows come from
 * `names`, not from the answer, so an action the server left out still has a row and can be
 * opened. Picking a row stores its name in `selected`, which opens the detail sheet for it.
 * Retrying is left to the parent through `onRetry`, as it is the parent that starts this component
 * over.
 */
import { useState } from 'react';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { fetchFeatureUsage } from '../../../client/platform-api.ts';
import { NamedStateView } from '../../../parts/widgets/NamedStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { UsageEventAggregate } from '../../contract/features.ts';
import {
  findUsageEventAggregate,
  formatUsageCount,
  reachRate,
  UsageEventCatalogue,
  type UsageEventName,
} from '../../model/behavior-presets-model.ts';
import { PresetActionSheet } from './PresetActionSheet.tsx';

export function PresetActions({
  days,
  names,
  onRetry,
}: {
  days: number;
  names: readonly UsageEventName[];
  onRetry: () => void;
}) {
  // Only `days` is listed, since `names` merely picks which rows are drawn; searching therefore
  // needs no new request.
  const { state } = usePanelState((signal) => fetchFeatureUsage(days, signal), [days], {
    forbidden: [401, 403],
    fallback: '预置分析暂不可用',
  });
  const [selected, setSelected] = useState<UsageEventName | null>(null);
  // Drops the selection when a search or group takes its row away, which also closes the sheet.
  // Setting state while rendering makes React render again at once, before the children; the check
  // for `selected` ends this, as it is null the second time.
  if (selected && !names.includes(selected)) setSelected(null);

  // Has to stay below the hooks above, which must run in the same order on each render. From here
  // on `state.data` is there.
  if (state.kind !== 'ready') {
    return (
      <NamedStateView
        state={state}
        name="预置分析"
        loading="正在汇总所选窗口的动作事件与触达账号。"
        onRetry={onRetry}
      />
    );
  }

  const { windowDays, activeTeachers, generatedAt, events } = state.data;
  return (
    <Sheet>
      <div className="flex flex-col gap-1 px-5 py-3 text-small max-md:px-4">
        <p className="text-ink">
          近 {windowDays} 天滚动窗口活跃账号 {formatUsageCount(activeTeachers)} 个 · 更新于 {momentText(generatedAt)}
          （本机时间）
        </p>
        <p className="text-ink-3 text-note">
          触达率 = 单个动作触达账号 ÷
          同窗口活跃账号数（发生过任意已采集事件的账号）。不同动作的触达账号可能重叠，不能相加为独立人数；事件数不是业务对象数。
        </p>
        {events.length === 0 ? (
          <p role="status" className="text-warn">
            窗口内未返回动作数据。预置动作仍可打开详情核实；未返回不直接记作 0。
          </p>
        ) : null}
      </div>
      {names.length === 0 ? (
        <StatusPanel
          title="没有匹配的预置动作"
          description="请调整关键词或动作分组；筛选不会改变统计口径。"
          className="m-4"
        />
      ) : (
        <ul aria-label="预置动作列表">
          {names.map((name) => (
            <ActionRow key={name} name={name} aggregate={state.data} onSelect={() => setSelected(name)} />
          ))}
        </ul>
      )}
      <PresetActionSheet eventName={selected} days={days} onClose={() => setSelected(null)} />
    </Sheet>
  );
}

/**
 * One action as a button over the whole row. Name, group and description come from the catalogue,
 * the figures from the aggregate.
 */
function ActionRow({
  name,
  aggregate,
  onSelect,
}: {
  name: UsageEventName;
  aggregate: UsageEventAggregate;
  onSelect: () => void;
}) {
  const { label, group, description, hasCollector } = UsageEventCatalogue[name];
  // Finds nothing when the action isn't among those returned. That is not the same as zero, so
  // null is passed on below rather than 0, and the first note tells the reader to look at the
  // details.
  const entry = findUsageEventAggregate(aggregate, name);
  // null means that there is no rate to show; it is drawn as a dash without a percent sign.
  const rate = reachRate(entry?.teachers ?? null, aggregate.activeTeachers);
  const figures = [
    ['事件数', formatUsageCount(entry?.events ?? null)],
    ['触达账号', formatUsageCount(entry?.teachers ?? null)],
    ['触达率', rate === null ? '—' : `${formatUsageCount(rate)}%`],
  ];
  // The first and the last note exclude each other, as one needs a missing entry and the other a
  // present one. So a row has two at most: an action without a collector, returned while no
  // account was active, gets the second and the third. The texts are also the React keys, so they
  // have to differ.
  const notes = [
    entry ? null : '未在本次前 50 项动作列表中返回，点击详情核实。',
    hasCollector ? null : '当前教师 Web 未挂采集；可查已有历史，0 或空白不代表无人使用。',
    entry && aggregate.activeTeachers <= 0 ? '活跃账号基数为 0，无法计算触达率。' : null,
  ].filter((note) => note !== null);

  return (
    <li className="border-line border-t">
      <button
        type="button"
        aria-label={`${label}，查看动作详情`}
        onClick={onSelect}
        className="flex w-full items-center gap-5 px-5 py-3 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:flex-wrap max-md:gap-y-2 max-md:px-4"
      >
        <span className="min-w-0 flex-1 max-md:basis-full">
          <span className="flex flex-wrap items-center gap-2">
            <span className="font-semibold text-ink">{label}</span>
            <span className="text-ink-3 text-note">{group}</span>
            {hasCollector ? null : <StatusBadge tone="warning">采集待接入</StatusBadge>}
          </span>
          <span className="block text-small">{description}</span>
          <span className="block text-ink-3 text-note">{name}</span>
        </span>
        <span className="w-72 max-md:w-full">
          <span className="grid grid-cols-3 gap-3 text-right max-md:text-left">
            {figures.map(([title, value]) => (
              <span key={title}>
                <span className="block text-ink-3 text-note">{title}</span>
                <span className="block font-semibold text-ink text-lead">{value}</span>
              </span>
            ))}
          </span>
          {notes.map((note) => (
            <span key={note} className="mt-1 block text-ink-3 text-note md:text-right">
              {note}
            </span>
          ))}
        </span>
      </button>
    </li>
  );
}
