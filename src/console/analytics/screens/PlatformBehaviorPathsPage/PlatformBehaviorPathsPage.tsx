/*
 * Shows the most common sequences of events, narrowed by window, depth, number of paths and an
 * optional entry event. The filters live in the address: a control calls `change`, the new address
 * is drawn, the values are read from it again, and the request follows them. The page keeps no
 * copy of the filters in state, so a link opens the same selection. The filters stand outside the
 * panel that shows loading, failure or the report, so they stay usable in each of these states.
 */
import { ArrowRight } from 'lucide-react';
import { Fragment } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { findRouteByPath } from '#core/registries/routes.ts';
import { momentText } from '#core/time/moment-text.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { fetchBehaviorPaths } from '../../client/behavior-api.ts';
import {
  type BehaviorPath,
  type BehaviorPathReport,
  PATH_DEPTHS,
  PATH_LIMITS,
  PATH_WINDOWS,
} from '../../contract/behavior.ts';
import { usageRouteLabel } from '../../model/behavior-presets-model.ts';
import { coverageLabel } from '../../model/coverage-label.ts';
import { AnalysisStack } from '../../parts/AnalysisStack.tsx';
import { ChoiceFilter, EventFilter, FilterRow, WindowFilter } from '../../parts/filters.tsx';
import { numberIn, useAddressFilters } from '../../parts/use-address-filters.ts';

/**
 * Built once, as the choices are constants. The values stay numbers here, though a pick comes back
 * from the select as text.
 */
const depths = PATH_DEPTHS.map((value) => ({ value, label: `${value} 个节点` }));
const limits = PATH_LIMITS.map((value) => ({ value, label: `前 ${value} 条` }));

/** What people do one after the other. */
export default function PlatformBehaviorPathsPage() {
  const [parameters, change] = useAddressFilters();
  // The address can hold anything, so a value counts only if it is among the choices. `days=abc`
  // becomes NaN, which equals no choice, and 30 is used; the address itself isn't corrected.
  const days = numberIn(parameters, 'days', PATH_WINDOWS, 30);
  // Closes the round trip of the select: picking 5 reports '5', which is written as `depth=5` and
  // read here as the number 5 again.
  const depth = numberIn(parameters, 'depth', PATH_DEPTHS, 5);
  const limit = numberIn(parameters, 'limit', PATH_LIMITS, 20);
  // A missing and a blank parameter both become '', which stands for no entry event and also hides
  // the clear button. Trimming here matters for addresses typed by hand, as the filter trims what
  // it applies.
  const entryEvent = parameters.get('entryEvent')?.trim() ?? '';
  // The request and the list below it name the same four values. A new filter has to be added to
  // both, or a change of it would not be followed by a new request. All four are plain numbers or
  // texts, so they compare by value from one render to the next.
  const { state, reload } = usePanelState(
    (signal) => fetchBehaviorPaths({ days, depth, limit, entryEvent }, signal),
    [days, depth, limit, entryEvent],
  );

  return (
    <AnalysisStack>
      <Sheet>
        <SheetHead
          title="路径分析"
          description="按账号事件序列聚合同一段观察路径，不展示个人时间线；这不是精确会话回放。连续事件间隔超过 30 分钟会开始新的观察段。"
        >
          <Button variant="secondary" size="sm" onClick={reload}>
            刷新
          </Button>
        </SheetHead>
        <SheetPart>
          <FilterRow label="路径分析筛选">
            <WindowFilter
              label="统计窗口"
              days={days}
              options={PATH_WINDOWS}
              onChange={(value) => change({ days: value })}
            />
            <ChoiceFilter
              label="展示深度"
              name="路径展示深度"
              choices={depths}
              value={depth}
              onChange={(value) => change({ depth: value })}
            />
            <ChoiceFilter
              label="路径数量"
              choices={limits}
              value={limit}
              onChange={(value) => change({ limit: value })}
            />
            <EventFilter
              label="入口事件（可选）"
              name="entryEvent"
              placeholder="例如 page_view"
              maxLength={100}
              applied={entryEvent}
              onApply={(value) => change({ entryEvent: value })}
            />
          </FilterRow>
        </SheetPart>
      </Sheet>
      <PanelStateView
        state={state}
        loadingTitle="正在读取行为路径"
        loadingDescription="正在按账号事件序列汇总高频路径。"
        onRetry={reload}
      >
        {(report) => <Report {...report} />}
      </PanelStateView>
    </AnalysisStack>
  );
}

/**
 * Draws one finished report. The figure for paths is the length of the returned list, which was
 * asked for with a limit, so it is not a count of all the paths there are. The list is drawn in
 * the order it came: the heading promises an order by segments, and nothing here sorts. An empty
 * list gives a status text in place of the `ol`, while the figures and the closing note stay.
 */
function Report({ totalObservedUsers, paths, coverage, collectionStartedAt, generatedAt }: BehaviorPathReport) {
  return (
    <>
      <FigureGrid columns={3}>
        <Figure label="观察账号" value={formatMetricNumber(totalObservedUsers)} />
        <Figure label="已聚合路径" value={formatMetricNumber(paths.length)} />
        <Figure label="覆盖状态" value={<span className="text-lead">{coverageLabel(coverage)}</span>}>
          采集起点：{collectionStartedAt ? momentText(collectionStartedAt) : '尚无事件采集起点'}
        </Figure>
      </FigureGrid>
      <Sheet aria-label="聚合路径列表">
        <SheetHead title="高频行为路径" description="按观察段数量排序；账号数为去重后的观察账号数，不能相加。">
          <span className="text-ink-3 text-note">更新于 {momentText(generatedAt)}</span>
        </SheetHead>
        {paths.length === 0 ? (
          <SheetPart>
            <p role="status" className="py-6 text-center text-small">
              窗口内暂无可聚合的事件路径。
            </p>
          </SheetPart>
        ) : (
          <ol>
            {paths.map((path, index) => (
              <PathLine key={path.key} order={index + 1} path={path} />
            ))}
          </ol>
        )}
        <SheetPart>
          <p className="text-ink-3 text-note">
            路径仅来自已采集且可关联到账号的事件。未登录事件、采集缺口和间隔超过 30 分钟的事件不会被拼接成同一观察段。
          </p>
        </SheetPart>
      </Sheet>
    </>
  );
}

/**
 * `order` is the position in the returned list counted from 1, not something the path itself
 * carries. An arrow stands before each node but the first, so three nodes get two arrows. The
 * arrow has a label, so that screen readers get the direction as well. A node shows the readable
 * label of its route and keeps the raw route in the tooltip.
 */
function PathLine({ order, path: { nodes, segments, users } }: { order: number; path: BehaviorPath }) {
  return (
    <li className="flex items-center gap-5 border-line border-t px-5 py-3 max-md:flex-wrap max-md:gap-y-2 max-md:px-4">
      <div className="min-w-0 flex-1 max-md:basis-full">
        <p className="text-ink-3 text-note">{order}. 路径</p>
        <p className="mt-1 flex flex-wrap items-center gap-1.5 text-small">
          {nodes.map(({ eventName, route }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a path may lead to the same place twice, and never changes
            <Fragment key={index}>
              {index > 0 ? <ArrowRight aria-label="→" className="size-3.5 shrink-0 text-ink-3" /> : null}
              <span title={route} className="wrap-anywhere rounded-control border border-line bg-sunken px-2 py-0.5">
                <span className="text-ink">{eventName}</span> · {usageRouteLabel(route, findRouteByPath)}
              </span>
            </Fragment>
          ))}
        </p>
      </div>
      <dl className="flex gap-5 text-right max-md:text-left">
        {(
          [
            ['观察段', segments],
            ['账号', users],
          ] as const
        ).map(([label, count]) => (
          <div key={label} className="min-w-12">
            <dt className="text-ink-3 text-note">{label}</dt>
            <dd className="font-semibold text-ink text-lead">{formatMetricNumber(count)}</dd>
          </div>
        ))}
      </dl>
    </li>
  );
}
