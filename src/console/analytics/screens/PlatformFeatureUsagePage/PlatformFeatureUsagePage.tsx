/*
 * Reports how often features are used and pages visited within a chosen window, and opens a sheet
 * for a single feature. The page holds the window, the selected feature and the offset in that
 * feature's list of teachers. The report depends on the window alone; the sheet makes its own
 * request from all three. Whatever changes the feature or the window must therefore also set the
 * offset back to 0.
 */
import { useState } from 'react';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { fetchFeatureAnalysis } from '../../../client/platform-api.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { WindowDaysSwitch } from '../../../parts/widgets/WindowDaysSwitch.tsx';
import type { FeatureAnalysisReport } from '../../contract/features.ts';
import { FeatureSheet } from './FeatureSheet.tsx';
import { failureCoverageLabel, failuresText } from './feature-texts.ts';

/** How the workbench's features are used. Looks at pages are counted apart. */
export default function PlatformFeatureUsagePage({ title = '功能使用' }: { title?: string }) {
  // Shared by the report and the sheet, so that both always cover the same number of days.
  const [days, setDays] = useState(30);
  // The key of the feature shown in the sheet; null while it is closed.
  const [selected, setSelected] = useState<string | null>(null);
  const [offset, setOffset] = useState(0);
  // Selecting a feature or turning a page of teachers isn't among the dependencies, so the report
  // isn't read again for it.
  const { state, reload } = usePanelState((signal) => fetchFeatureAnalysis(days, signal), [days]);

  // The offset belongs to the list of one feature. Without the reset, opening a feature after
  // reading the third page of another would start at offset 100 and might show an empty list.
  function select(key: string | null) {
    setSelected(key);
    setOffset(0);
  }

  // The sheet stands beside PanelStateView, not inside it, so it doesn't depend on the state of
  // the report. Closing it clears the selection and leaves the offset as it is; the next selection
  // goes through select, which resets it.
  return (
    <PageShell title={title} description="页面浏览单独统计；成功、明确失败、触达教师与重复使用按已提交的业务动作计算。">
      <PanelStateView
        state={state}
        loadingTitle="正在读取功能使用数据"
        loadingDescription="正在汇总页面访问与已提交的功能动作。"
        onRetry={reload}
      >
        {(report) => (
          <>
            <div className="flex flex-wrap items-center justify-between gap-3 max-md:px-4">
              <p className="text-small">
                窗口内活跃教师{' '}
                <span className="font-semibold text-ink">{formatMetricNumber(report.activeTeachers)}</span> 人
              </p>
              <WindowDaysSwitch
                days={days}
                onChange={(next) => {
                  // Another window has another list of teachers, so the offset can't be carried
                  // over. React batches both updates in this handler, so the sheet isn't rendered
                  // with the new window and the old offset.
                  setDays(next);
                  setOffset(0);
                }}
              />
            </div>
            <FeatureTable report={report} onSelect={select} />
            <PageVisits report={report} />
          </>
        )}
      </PanelStateView>
      <FeatureSheet
        featureKey={selected}
        days={days}
        offset={offset}
        onPage={setOffset}
        onClose={() => setSelected(null)}
      />
    </PageShell>
  );
}

/**
 * Lists the features in the order of the report. The name is a real button, which makes the sheet
 * reachable by keyboard, and hands over the feature's key, not its label. Failures go through
 * failuresText instead of the plain number format, because a failure that wasn't collected must
 * not appear as 0, as the note under the page visits promises. Where no start of coverage is
 * known, the cell gets no title attribute.
 */
function FeatureTable({ report, onSelect }: { report: FeatureAnalysisReport; onSelect: (key: string) => void }) {
  return (
    <Sheet>
      <SheetHead
        title="功能动作"
        description={`触达表示至少发生过一次相关流程；重复使用表示同一教师完成两次或以上不同成功操作。失败采集自 ${momentText(report.failureCollectionStartedAt)} 开始。`}
      />
      <Table scroll className="min-w-175">
        <thead>
          <tr>
            <th>功能</th>
            <th data-number>成功操作</th>
            <th data-number>明确失败</th>
            <th data-number>触达教师</th>
            <th data-number>重复使用教师</th>
            <th>失败覆盖</th>
          </tr>
        </thead>
        <tbody>
          {report.features.map((feature) => (
            <tr key={feature.key}>
              <td>
                <button
                  type="button"
                  onClick={() => onSelect(feature.key)}
                  className="text-primary hover:underline max-md:min-h-11"
                >
                  {feature.label}
                </button>
              </td>
              <td data-number>{formatMetricNumber(feature.successes)}</td>
              <td data-number>{failuresText(feature.failures)}</td>
              <td data-number>{formatMetricNumber(feature.reachedTeachers)}</td>
              <td data-number>{formatMetricNumber(feature.repeatUsers)}</td>
              <td title={feature.coverageSince ? `自 ${momentText(feature.coverageSince)} 开始` : undefined}>
                {failureCoverageLabel(feature.failureCoverage)}
              </td>
            </tr>
          ))}
        </tbody>
      </Table>
    </Sheet>
  );
}

/**
 * The window in the footer comes from the report, not from the switch, so it names the days these
 * figures were really counted over.
 */
function PageVisits({ report: { pages, generatedAt, windowDays } }: { report: FeatureAnalysisReport }) {
  // The footer is outside the choice between list and empty text, so the time of the report is
  // told even when no page was viewed. The list runs down two columns on wide screens, and an
  // entry isn't split between them.
  return (
    <Sheet>
      <SheetHead title="页面访问" description="页面刷新只增加访问次数，不会增加成功操作。" />
      {pages.length === 0 ? (
        <SheetPart>
          <p className="py-6 text-center text-ink-3 text-small">窗口内没有页面浏览记录。</p>
        </SheetPart>
      ) : (
        <ul className="columns-2 gap-0 border-line border-t max-lg:columns-1">
          {pages.map(({ key, label, teachers, views }) => (
            <li key={key} className="flex break-inside-avoid justify-between gap-3 px-5 py-2 max-md:px-4">
              <span className="text-ink">{label}</span>
              <span className="text-small">
                {formatMetricNumber(teachers)} 位教师 · {formatMetricNumber(views)} 次访问
              </span>
            </li>
          ))}
        </ul>
      )}
      <SheetPart>
        <p className="text-ink-3 text-note">
          统计时间 {momentText(generatedAt)} · 近 {windowDays} 天 · 未明确采集到的失败不会推算，也不会显示为 0。
        </p>
      </SheetPart>
    </Sheet>
  );
}
