/*
 * Draws the panel of usage figures for public resources. The chosen span of days drives one
 * request, and the state of that request picks between the figures, a loading line and an alert.
 * Loaded data goes to `Body`, which lays out the counters and derives two rates from them; it
 * hands the two retention windows on to `Retention`. The last two components keep no state and
 * draw only what they are given.
 */
import { useState } from 'react';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { getPublicResourceMetrics } from '../../client/content-api.ts';
import type { DeliveryRetentionWindow, PublicResourceMetrics } from '../../contract/content.ts';
import { percentage, retentionLabel } from '../../model/content-texts.ts';
import { usePanelState } from '../../parts/widgets/use-panel-state.ts';
import { FAILED } from './use-resource-desk.ts';

/**
 * The values are strings because the switch works with them; the request turns the chosen one into
 * a number, so '30' is sent as 30.
 */
const WINDOWS = [
  { value: '7', label: '近 7 天' },
  { value: '30', label: '近 30 天' },
] as const;

/**
 * Each pair is a key of the metrics and its label. Each inner list fills one grid of five columns,
 * and its first key serves as the React key of that grid, so a first key must not occur twice. `as
 * const` keeps the keys literal, which lets `figures[name]` pass the type check.
 */
const ROWS = [
  [
    ['detailVisitors', '详情访客'],
    ['previewVisitors', '预览访客'],
    ['intentVisitors', '下载意图'],
    ['authPromptVisitors', '遇到登录'],
    ['authReturnedVisitors', '登录返回'],
  ],
  [
    ['authReturnedNewVisitors', '新注册返回'],
    ['authReturnedExistingVisitors', '已有账号返回'],
    ['authReturnedUsers', '关联账号'],
    ['deliveryUsers', '交付账号'],
    ['deliveryResponses', '完整响应'],
  ],
] as const;

/** How the published documents are used. */
export function ResourceFigures() {
  const [days, setDays] = useState<'7' | '30'>('7');
  // `days` stands in the dependency list, so that a change of the span leads to a new request. The
  // signal is handed on to the request so that it can be cancelled.
  const { state } = usePanelState((signal) => getPublicResourceMetrics(Number(days), signal), [days], {
    fallback: FAILED,
    staysMeanwhile: true,
  });

  return (
    <Sheet aria-label="公开资源效果">
      <SheetHead
        title="公开资源效果"
        description="浏览、登录意图及返回按匿名浏览器估算；交付按登录账号统计，跨口径数据不直接相除。"
      >
        <Segmented size="sm" ariaLabel="效果统计时间" options={WINDOWS} value={days} onChange={setDays} />
      </SheetHead>
      <SheetPart className="flex flex-col gap-3 text-small">
        {state.kind === 'ready' ? (
          <Body figures={state.data} />
        ) : state.kind === 'loading' ? (
          <p role="status">正在读取效果数据…</p>
        ) : (
          <p role="alert">统计暂不可用：{state.message}</p>
        )}
        <p className="text-ink-3 text-note">
          仅展示已发布资源的前台事件；上传草稿和后台预览不计入。当前不推断文件在设备上已保存或打开。
        </p>
      </SheetPart>
    </Sheet>
  );
}

function Body({ figures }: { figures: PublicResourceMetrics }) {
  // Both rates are drawn only when their denominator is above zero. With 3 returned of 12
  // prompted, `percentage(3, 12)` is shown beside the raw 3/12; with nobody prompted the whole
  // paragraph is left out.
  const { authPromptVisitors: prompted, authReturnedVisitors: returned, deliveryRetention: retention } = figures;
  // Transfers have a collection start of their own, apart from that of the visits. Without it a
  // sentence says that there are no samples, so that zeros are not read as measurements. Once it
  // is set and `started` is still 0, the rate gives way to words while the counts remain.
  const { transferStarted: started, transferCompleted: completed } = figures;
  return (
    <>
      {figures.collectionStartedAt ? (
        ROWS.map((row) => (
          <FigureGrid key={row[0][0]} columns={5}>
            {row.map(([name, label]) => (
              <Figure key={name} label={label} value={figures[name].toLocaleString('zh-CN')} />
            ))}
          </FigureGrid>
        ))
      ) : (
        <p>尚未采集到公开资源访问；首批资源发布后才开始观察效果。</p>
      )}
      {prompted > 0 ? (
        <p>
          30 分钟登录返回率：{percentage(returned, prompted)}（{returned}/{prompted}{' '}
          个可观测浏览器）。新注册按账号创建时间晚于登录提示判定；同一浏览器多次尝试可出现在两个分类中，分类数不可相加。
        </p>
      ) : null}
      <p>
        {figures.transferCollectionStartedAt
          ? `原文件传输完成率：${started > 0 ? percentage(completed, started) : '暂无样本'}（完成 ${completed} / 开始 ${started} 次；中断 ${figures.transferInterrupted}、失败 ${figures.transferFailed}、进行中 ${figures.transferInFlight}）。按服务端请求统计，不能证明文件已在设备保存。`
          : '原文件传输质量尚无样本；历史完整响应数没有开始/中断记录，不用于计算传输完成率。'}
      </p>
      {retention ? (
        <section aria-label="原件再次交付留存">
          <h3 className="font-semibold text-ink">原件再次交付留存</h3>
          <p>
            按北京时间，以首次完整原件交付的教师为 cohort；D7/D30
            只认对应自然日再次完整交付。观察中的教师不计入分母；这不是工具使用或学校圈复用率。
          </p>
          <div className="mt-2 grid gap-3 md:grid-cols-2">
            <Retention name="D7" shown={retention.d7} />
            <Retention name="D30" shown={retention.d30} />
          </div>
        </section>
      ) : null}
    </>
  );
}

/**
 * Shows one retention window with its rate and the counts behind it. Teachers still under
 * observation are printed apart from the denominator, and the line about unknown earlier
 * deliveries appears only when there are such users.
 */
function Retention({ name, shown }: { name: string; shown: DeliveryRetentionWindow }) {
  return (
    <div className="rounded-control bg-sunken px-4 py-3">
      <h4 className="flex flex-wrap justify-between gap-x-3 text-ink">
        {name} 再交付 <strong className="font-semibold">{retentionLabel(shown)}</strong>
      </h4>
      <p>
        首次交付：{shown.cohortStartsOn} 至 {shown.cohortEndsOn}
      </p>
      <p>
        再次交付 {shown.returnedUsers} / 成熟首交付 {shown.denominator} 人；观察中 {shown.observingUsers} 人。
      </p>
      {shown.unknownPriorUsers > 0 ? <p>另有 {shown.unknownPriorUsers} 位历史首次交付时间不可核实，未纳入。</p> : null}
    </div>
  );
}
