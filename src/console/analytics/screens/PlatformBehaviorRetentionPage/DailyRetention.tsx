/*
 * Shows how many accounts come back some days after their first recorded action, as a summary and
 * by the date of that action. Window and event name are read from the address and written back to
 * it by the filters, and a change of either leads to a new request. `DailyRetention` handles
 * filters and loading; `Report` draws the finished answer. Refreshing and retrying after a failure
 * are the same `reload`.
 */
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { fetchDailyRetention } from '../../client/behavior-api.ts';
import {
  DAILY_WINDOWS,
  type DailyRetentionReport,
  RETENTION_DAYS,
  type RetentionMetric,
} from '../../contract/behavior.ts';
import { coverageLabel } from '../../model/coverage-label.ts';
import { cohortCell, summaryNote, summaryValue } from '../../model/retention-texts.ts';
import { EventFilter, FilterSheet, WindowFilter } from '../../parts/filters.tsx';
import { numberIn, useAddressFilters } from '../../parts/use-address-filters.ts';

export function DailyRetention() {
  const [parameters, change] = useAddressFilters();
  // Falls back to 90 when the address has no `days` or one that isn't offered. Writing a new
  // window leaves the event name in the address alone.
  const days = numberIn(parameters, 'days', DAILY_WINDOWS, 90);
  // '' means that no event is chosen and the report covers any valid action. Trimming keeps a
  // blank parameter from being sent as a name.
  const eventName = parameters.get('eventName')?.trim() ?? '';
  const { state, reload } = usePanelState((signal) => fetchDailyRetention(days, eventName, signal), [days, eventName]);

  return (
    <>
      <FilterSheet label="留存分析筛选" onRefresh={reload}>
        <WindowFilter
          label="cohort 窗口"
          days={days}
          options={DAILY_WINDOWS}
          onChange={(value) => change({ days: value })}
        />
        <EventFilter
          label="首个行为事件（可选）"
          name="eventName"
          placeholder="留空统计全部有效行为"
          maxLength={64}
          applied={eventName}
          onApply={(value) => change({ eventName: value })}
        />
      </FilterSheet>
      <PanelStateView
        state={state}
        loadingTitle="正在读取行为留存"
        loadingDescription="正在按首次行为日期整理成熟与观察中的 cohort。"
        onRetry={reload}
      >
        {(report) => <Report report={report} />}
      </PanelStateView>
    </>
  );
}

/**
 * Looks a metric up by its day, not by its place in the list, so the server may send them in any
 * order or leave one out. A missing day gives undefined, which is handed on to the functions that
 * make the texts.
 */
const ofDay = (metrics: RetentionMetric[], day: number) => metrics.find((metric) => metric.day === day);

/**
 * Draws the summary and the table from one answer. The heading 统计方式 uses the event name in the
 * report, not the one in the address, so it names what was really counted. Both cohort dates may
 * be missing and then get a text of their own. Without cohorts a status text replaces the table,
 * while the summary above is still drawn.
 */
function Report({ report }: { report: DailyRetentionReport }) {
  return (
    <>
      <FigureGrid columns={3}>
        <Figure label="cohort 账号" value={formatMetricNumber(report.cohortUsers)}>
          {report.cohortStartDate ?? '暂无起始日期'} 至 {report.cohortEndDate ?? '暂无结束日期'}
        </Figure>
        <Figure
          label="统计方式"
          value={
            <span className="wrap-anywhere text-lead">
              {report.eventName ? `事件：${report.eventName}` : '全部有效行为'}
            </span>
          }
        >
          以首次有效埋点日期分组
        </Figure>
        <Figure label="采集覆盖" value={<span className="text-lead">{coverageLabel(report.coverage)}</span>}>
          更新于 {momentText(report.generatedAt)}
        </Figure>
      </FigureGrid>
      <Sheet aria-label="留存汇总">
        <SheetHead
          title="成熟 cohort 留存"
          description="百分比只使用已经达到对应观察日的账号作为分母；“观察中”账号会单独列出。"
        />
        <div className="grid grid-cols-3 overflow-hidden border-line border-t max-md:grid-cols-1">
          {RETENTION_DAYS.map((day) => {
            // The summary has metrics of its own, which are not worked out here from the rows
            // below. The head and the cells of the table run over the same `RETENTION_DAYS`, which
            // keeps them in line: if a cohort lacks the metric for one day, its cell is still
            // drawn and the later ones don't move to the left. A new day added to that list gets a
            // figure and a column without a change here, but the grid of figures is laid out for
            // three.
            const metric = ofDay(report.summary.metrics, day);
            return (
              <Figure key={day} label={`D${day} 留存`} value={summaryValue(metric)}>
                {summaryNote(metric)}
              </Figure>
            );
          })}
        </div>
      </Sheet>
      <Sheet aria-label="按日期查看留存">
        <SheetHead
          title="按首次行为日期查看"
          description="格式为“留存率（活跃账号 / 成熟分母）”；成熟前只显示观察中人数。"
        />
        {report.cohorts.length === 0 ? (
          <SheetPart>
            <p role="status" className="py-6 text-center text-small">
              窗口内暂无可用的首个行为 cohort。没有数据时不补造留存率。
            </p>
          </SheetPart>
        ) : (
          <Table scroll dense className="min-w-160">
            <thead>
              <tr>
                <th>首次行为日期</th>
                <th data-number>cohort 账号</th>
                {RETENTION_DAYS.map((day) => (
                  <th key={day} data-number>
                    D{day}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {report.cohorts.map(({ cohortDate, cohortUsers, metrics }) => (
                <tr key={cohortDate}>
                  <td>{cohortDate}</td>
                  <td data-number>{formatMetricNumber(cohortUsers)}</td>
                  {RETENTION_DAYS.map((day) => (
                    <td key={day} data-number>
                      {cohortCell(ofDay(metrics, day))}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </Table>
        )}
        <SheetPart>
          <p className="text-ink-3 text-note">
            当前结果基于已关联账号的 usage_events
            聚合，不展示账号名单、个人轨迹或原始埋点载荷。采集覆盖为部分或持续采集时，结论应视为当前观测。
          </p>
        </SheetPart>
      </Sheet>
    </>
  );
}
