/*
 * Shows one funnel in full: its cohort facts, a notice when the figures are not final, the steps,
 * the largest loss and the optional branches. Data comes in through props, and what is chosen
 * lives with the caller. A press on a step goes up through onStage and comes back as stageKey,
 * which marks the matching Step as pressed. Dropoff and Step are plain views over the same funnel
 * object.
 */
import { TriangleAlert } from 'lucide-react';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import type { Funnel, FunnelStep } from '../../contract/funnels.ts';
import { collectionLabel, evidenceLabel, formatFunnelPercent, stepBarWidth } from '../../model/funnel-texts.ts';
import { beijingText } from '../../parts/PersonList.tsx';

/**
 * Fixed to Shanghai time, so that the day does not depend on the reader's computer: an instant at
 * 17:00 UTC is 01:00 there and shows as the next day.
 */
const day = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'medium', timeZone: 'Asia/Shanghai' });
const span = (from: string, to: string) => `${day.format(new Date(from))} 至 ${day.format(new Date(to))}`;

export function FunnelDetail({
  funnel,
  generatedAt,
  completionDays,
  stageKey,
  onStage,
}: {
  funnel: Funnel;
  generatedAt: string;
  completionDays: number;
  stageKey: string | null;
  onStage: (key: string) => void;
}) {
  const { title, cohort, collection, definitionVersion, steps, branches } = funnel;
  // True when nobody has matured yet but somebody is being observed: 0 mature and 12 observing
  // gives true, 5 and 12 gives false, and 0 and 0 gives false. It then brings up the notice even
  // for a complete collection, and its text wins over the one about partly collected steps.
  const isObservedAlone = cohort.matureUsers === 0 && cohort.observingUsers > 0;
  // The two ranges share entryEndsAt: where the mature entries end, the observed ones begin.
  // Labels also serve as React keys below, so they have to differ from one another.
  const facts = [
    ['成熟入组区间', span(cohort.entryStartsAt, cohort.entryEndsAt)],
    ['观察中区间', span(cohort.entryEndsAt, cohort.observingEndsAt)],
    ['数据采集起点', beijingText(collection.startsAt)],
    ['本次生成时间', beijingText(generatedAt)],
  ];
  return (
    <Sheet aria-label={`${title}漏斗详情`}>
      <SheetHead title={title} description={`入组：${cohort.entryDefinition} · 口径版本 ${definitionVersion}`}>
        <StatusBadge>{collectionLabel(collection.state)}</StatusBadge>
        <span className="text-small">
          成熟 {formatMetricNumber(cohort.matureUsers)} · 观察中 {formatMetricNumber(cohort.observingUsers)}
        </span>
      </SheetHead>
      <dl className="grid grid-cols-4 gap-x-5 gap-y-2 border-line border-t px-5 py-3 max-xl:grid-cols-2 max-md:px-4">
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt className="text-ink-3 text-note">{label}</dt>
            <dd className="text-ink text-small">{value}</dd>
          </div>
        ))}
      </dl>
      {collection.state !== 'COMPLETE' || isObservedAlone ? (
        <p role="status" className="border-line border-t bg-warn-soft px-5 py-2.5 text-small text-warn max-md:px-4">
          {isObservedAlone
            ? `当前用户仍在 ${completionDays} 天完成窗口内，成熟后才会计入转化率和流失。`
            : '部分步骤仍依赖近期开始采集的页面或动作事件；观察中的用户不会计入最终转化率或流失。'}
        </p>
      ) : null}
      <ol aria-label="漏斗步骤">
        {steps.map((step, index) => (
          <Step
            key={step.key}
            order={index + 1}
            step={step}
            isSelected={step.key === stageKey}
            onSelect={() => onStage(step.key)}
          />
        ))}
      </ol>
      <Dropoff funnel={funnel} />
      {branches ? (
        <SheetPart>
          <h3 className="font-semibold text-ink text-small">可选子路径</h3>
          <div className="mt-2 grid grid-cols-4 gap-3 max-xl:grid-cols-2">
            {branches.map((branch) => (
              <div key={branch.key} className="rounded-control border border-line px-3 py-2">
                <p className="text-ink">{branch.title}</p>
                {branch.steps?.length ? (
                  branch.steps.map(({ key, label, users, rateOfEntry }) => (
                    <p key={key} className="flex flex-wrap justify-between gap-x-2 text-note">
                      <span>{label}</span>
                      <span>
                        {formatMetricNumber(users)} 人 · {formatFunnelPercent(rateOfEntry)}
                      </span>
                    </p>
                  ))
                ) : (
                  <p className="text-ink-3 text-note">暂无采集步骤</p>
                )}
              </div>
            ))}
          </div>
        </SheetPart>
      ) : null}
    </Sheet>
  );
}

/**
 * One step as a full-width button. Its bar is hidden from assistive technology, because the count
 * and both rates stand beside it as text. The first rate is measured against the funnel's entry,
 * the second against the step before.
 */
function Step({
  order,
  step,
  isSelected,
  onSelect,
}: {
  /**
   * Position in the list counted from 1, for display; choosing a step goes by its key, not by this
   * number.
   */
  order: number;
  step: FunnelStep;
  isSelected: boolean;
  onSelect: () => void;
}) {
  return (
    <li className="border-line border-t">
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={onSelect}
        className="flex w-full items-center gap-4 px-5 py-2.5 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-pressed:bg-primary-soft max-md:px-4"
      >
        <span className="w-5 shrink-0 text-center text-ink-3 text-small">{order}</span>
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-2">
            <span className="text-ink">{step.label}</span>
            <StatusBadge>{evidenceLabel(step.evidence)}</StatusBadge>
          </span>
          <span aria-hidden="true" className="mt-1.5 block h-1.5 overflow-hidden rounded-full bg-sunken">
            <span className="block h-full rounded-full bg-chart-1" style={{ width: `${stepBarWidth(step)}%` }} />
          </span>
        </span>
        <span className="w-44 shrink-0 text-right max-md:w-30">
          <span className="block font-semibold text-ink">{formatMetricNumber(step.users)} 人</span>
          <span className="block text-ink-3 text-note">
            <span className="whitespace-nowrap">首步 {formatFunnelPercent(step.rateOfEntry)} ·</span>{' '}
            <span className="whitespace-nowrap">上步 {formatFunnelPercent(step.rateOfPrevious)}</span>
          </span>
        </span>
      </button>
    </li>
  );
}

/**
 * Names the step pair with the largest loss, as the report gives it; nothing is compared or
 * computed here. A funnel without such a pair gets no line at all.
 */
function Dropoff({ funnel: { steps, largestDropoff } }: { funnel: Funnel }) {
  if (!largestDropoff) return null;
  const { fromStepKey, toStepKey, users, rate } = largestDropoff;
  // The loss carries step keys, so the labels are looked up among the funnel's own steps. A key
  // that is missing or matches no step yields the general wording for previous or next step, and
  // the sentence stays whole.
  const labelOf = (key: string | undefined, otherwise: string) =>
    steps.find((step) => step.key === key)?.label ?? otherwise;
  return (
    <p className="flex items-center gap-2 border-line border-t px-5 py-3 text-small text-warn max-md:px-4">
      <TriangleAlert aria-hidden="true" className="shrink-0" />
      <span>
        最大流失：{labelOf(fromStepKey, '上一步')} → {labelOf(toStepKey, '下一步')}，{formatMetricNumber(users ?? 0)}{' '}
        人（{formatFunnelPercent(rate)}）。点击步骤可查看到达或流失用户。
      </span>
    </p>
  );
}
