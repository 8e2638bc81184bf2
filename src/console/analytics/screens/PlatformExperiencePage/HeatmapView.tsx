/*
 * Reads click and scroll aggregates for one page, time window and viewport, and shows them side by
 * side. The three choices are local state; changing one reads both aggregates anew. Each aggregate
 * has its own status, which statusNotice turns into either a notice or null, and Part shows the
 * notice in place of the content. A failed request is another matter: it replaces both parts
 * through PanelStateView.
 */
import { type ReactNode, useState } from 'react';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { RouteRegistry } from '#core/registries/routes.ts';
import { visualBehaviorPageIds } from '#shell/visual-behavior/observations.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { RankedBarList } from '../../../parts/widgets/RankedBarList.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { WindowDaysSwitch } from '../../../parts/widgets/WindowDaysSwitch.tsx';
import { fetchScrollDepth, fetchVisualHeatmap } from '../../client/visual-behavior-api.ts';
import { type HeatmapGrid, VIEWPORT_LABELS, VISUAL_WINDOWS } from '../../contract/visual-behavior.ts';
import { RefreshButton } from '../../parts/RefreshButton.tsx';
import { heatmapCells, segmentLabel, statusNotice } from './heatmap-texts.ts';

/** Where teachers press on a page, and how far they scroll. */
export function HeatmapView() {
  // The choices live in component state and not in the address, so they return to these defaults
  // when the view is mounted again. The select can display an id just when it is among
  // visualBehaviorPageIds.
  const [pageId, setPageId] = useState<string>('workbench.home');
  const [days, setDays] = useState<number>(7);
  // Its options are the keys of VIEWPORT_LABELS, so this default has to be one of them for the
  // select to show it.
  const [viewport, setViewport] = useState<string>('standard');
  // The dependency list repeats the three values the loader closes over. A further filter has to
  // be added in both places, or changing it would leave the old figures on screen.
  const { state, reload } = usePanelState(
    async (signal) => {
      // Both requests get the same filters and signal, so the two parts describe the same
      // selection. Promise.all rejects as soon as one fails, so the view shows both aggregates or
      // neither, unlike the summary, where sources fail apart.
      const [heatmap, scroll] = await Promise.all([
        fetchVisualHeatmap(pageId, days, viewport, signal),
        fetchScrollDepth(pageId, days, viewport, signal),
      ]);
      return { heatmap, scroll };
    },
    [pageId, days, viewport],
  );

  // The filter bar stands outside PanelStateView, so another page or window can be chosen while a
  // reading is running or after it has failed.
  return (
    <PageShell
      title="热力图与滚动轨迹"
      description="仅面向平台后台的教师 Web 页面聚合分析，不阻断页面进入；采集默认按白名单、匿名、采样和阈值展示。"
    >
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 max-md:px-4">
        <Choice label="页面" value={pageId} onChange={setPageId}>
          <option value="" disabled>
            选择页面
          </option>
          {visualBehaviorPageIds.map((id) => (
            <option key={id} value={id}>
              {RouteRegistry.get(id)?.label ?? id}
            </option>
          ))}
        </Choice>
        <WindowDaysSwitch days={days} options={VISUAL_WINDOWS} onChange={setDays} />
        <Choice label="视口" value={viewport} onChange={setViewport}>
          {Object.entries(VIEWPORT_LABELS).map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Choice>
        <RefreshButton onClick={reload} className="ml-auto" />
      </div>
      <PanelStateView
        state={state}
        loadingTitle="正在读取视觉行为聚合"
        loadingDescription="正在读取匿名点击网格和滚动深度摘要。"
        onRetry={reload}
      >
        {({ heatmap, scroll }) => (
          <>
            <section className="text-ink-3 text-note max-md:px-4">
              <h2 className="font-semibold text-ink-2">匿名与最小化说明</h2>
              <p>
                仅展示服务端聚合后的归一化网格和滚动桶；不展示原始坐标、元素、文字、DOM、连续轨迹或单个访问。有效样本需达到{' '}
                {heatmap.minSampleThreshold} 条，数据保留 {heatmap.retentionDays} 天。
              </p>
            </section>
            <div className="grid items-start gap-4 max-md:gap-2 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
              <Part
                title="点击热力图"
                note="20 × 40 归一化网格；低于阈值的网格不展示"
                samples={heatmap.sampleCount}
                notice={statusNotice(heatmap.status, 'click')}
              >
                <ClickGrid cells={heatmap.cells} />
              </Part>
              <Part
                title="滚动深度"
                note="按最大深度、方向和停留时间归桶"
                samples={scroll.sampleCount}
                notice={statusNotice(scroll.status, 'scroll')}
              >
                <RankedBarList
                  rows={scroll.segments.map((segment) => ({
                    key: `${segment.depthBucket}:${segment.direction}:${segment.dwellBucket}`,
                    label: segmentLabel(segment),
                    value: segment.sampleCount,
                    hint: `${formatMetricNumber(segment.sampleCount)} 条`,
                  }))}
                  emptyLabel="达到阈值的滚动分布为空。"
                />
              </Part>
            </div>
          </>
        )}
      </PanelStateView>
    </PageShell>
  );
}

/**
 * Wrapping the select in the label names it without an id. The value goes up as a plain string,
 * and the select is controlled: it shows the new choice once the parent has stored it.
 */
function Choice({
  label,
  value,
  onChange,
  children,
}: {
  label: string;
  value: string;
  onChange: (value: string) => void;
  children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the select is in it
    <label className="flex items-center gap-2 text-small">
      {label}
      <Select small className="w-40" value={value} onChange={(event) => onChange(event.target.value)}>
        {children}
      </Select>
    </label>
  );
}

/**
 * Frames one aggregate. The notice wins over the children, so a withheld aggregate shows no grid
 * or list, while the sample count in the head stays visible. The children are still built by the
 * caller beforehand: the scroll rows are mapped whatever the status, so segments must be an array
 * even when nothing may be shown.
 */
function Part({
  title,
  note,
  samples,
  notice,
  children,
}: {
  title: string;
  note: string;
  /**
   * Null means the count isn't told and shows as a dash; 0 is a real count and is printed as such.
   */
  samples: number | null;
  /**
   * Taken from statusNotice itself, so that its fields can be spread into StatusPanel and a change
   * there is checked here.
   */
  notice: ReturnType<typeof statusNotice>;
  children: ReactNode;
}) {
  return (
    <Sheet aria-label={title}>
      <SheetHead title={title} description={note}>
        <span className="text-ink-3 text-note">{samples === null ? '—' : `${formatMetricNumber(samples)} 条样本`}</span>
      </SheetHead>
      <SheetPart>{notice ? <StatusPanel compact {...notice} /> : children}</SheetPart>
    </Sheet>
  );
}

/**
 * Draws the flat list from heatmapCells, which runs row by row, and lets CSS break it into rows.
 * The 20 columns of the class must therefore equal the column count used there: with 20, the cell
 * at index 20 opens the second row, while with another number the rows would shift sideways. Cells
 * without data are transparent but still rendered, since leaving them out would move those after
 * them. For assistive technology the grid is one labelled image, with its 800 cells hidden.
 */
function ClickGrid({ cells }: Pick<HeatmapGrid, 'cells'>) {
  return (
    <figure className="mx-auto max-w-md text-ink-3 text-note">
      <p aria-hidden="true" className="mb-1 flex justify-between">
        <span>页面顶部</span>
        <span>页面底部</span>
      </p>
      <div
        role="img"
        aria-label="点击归一化热力图"
        className="grid grid-cols-20 overflow-hidden rounded-control border border-line bg-sunken/40"
      >
        {heatmapCells(cells).map(({ key, opacity, title }) => (
          <span
            key={key}
            aria-hidden="true"
            data-tooltip={title}
            data-tooltip-soon={title ? true : undefined}
            className="aspect-square bg-primary"
            style={{ opacity }}
          />
        ))}
      </div>
      <figcaption className="mt-2 flex items-center justify-between gap-2">
        低频
        <span className="flex items-center gap-1.5">
          <span aria-hidden="true" className="size-3 rounded-stamp bg-primary opacity-25" />
          有效网格仅显示达到阈值的聚合
        </span>
        高频
      </figcaption>
    </figure>
  );
}
