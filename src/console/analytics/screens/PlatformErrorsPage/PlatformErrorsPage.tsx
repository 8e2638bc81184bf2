/*
 * Shows error totals, a daily chart and the most frequent errors for a chosen window, with a
 * detail sheet for one day or one error. Window and selection are local state: the window drives
 * the summary fetch, and a press on the chart or a list row sets the selection, from which each
 * sheet takes its own part. One selection serves both sheets, so they can't be open together.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { fetchErrorSummary } from '../../../client/platform-api.ts';
import { formatBeijingTime, formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { WindowDaysSwitch } from '../../../parts/widgets/WindowDaysSwitch.tsx';
import { ERROR_WINDOWS, type ErrorGroup } from '../../contract/errors.ts';
import { messageText, NO_ROUTE } from '../../model/error-texts.ts';
import { DailyErrorsChart } from '../../parts/DailyErrorsChart.tsx';
import { ErrorDaySheet } from './ErrorDaySheet.tsx';
import { ErrorGroupSheet } from './ErrorGroupSheet.tsx';

/**
 * The property present, date or group, tells the two kinds apart; null means neither sheet is
 * open.
 */
type Selection = { date: string; offset: number } | { group: Pick<ErrorGroup, 'message' | 'route'> } | null;

/** What went wrong in teachers' browsers, by day and by what happened where. */
export default function PlatformErrorsPage({ title = '错误看板' }: { title?: string }) {
  const [days, setDays] = useState(7);
  const [selection, setSelection] = useState<Selection>(null);
  const { state, reload } = usePanelState((signal) => fetchErrorSummary(days, signal), [days]);
  // Narrowed once, since the chart's mark, the day sheet and its paging all need it. It is null
  // while a group is selected.
  const day = selection && 'date' in selection ? selection : null;
  const close = () => setSelection(null);

  // Clears the selection along with the change, because a day picked in a longer window may lie
  // outside a shorter one, and an open group sheet would be asked for the new days at once. React
  // applies both updates in one render.
  function choose(next: number) {
    setSelection(null);
    setDays(next);
  }

  // The sheets sit outside PanelStateView, so they stay mounted whatever state the summary is in.
  // A page step copies the day and replaces only its offset, so going from 0 to 20 keeps the date.
  // The list hands over the whole group, of which the sheet's type asks just message and route.
  return (
    <PageShell title={title}>
      <div className="flex justify-end max-md:px-4">
        <WindowDaysSwitch days={days} options={ERROR_WINDOWS} onChange={choose} />
      </div>
      <PanelStateView
        state={state}
        loadingTitle="正在读取错误数据"
        loadingDescription="正在汇总窗口内的前端错误。"
        onRetry={reload}
      >
        {({ totals, daily, top, generatedAt, windowDays }) => (
          <>
            <FigureGrid columns={3}>
              <Figure label="错误总数" value={formatMetricNumber(totals.events)} />
              <Figure label="受影响用户" value={formatMetricNumber(totals.affectedUsers)} />
              <Figure label="未处理" value={formatMetricNumber(totals.unresolved)} />
            </FigureGrid>
            <Sheet className="px-5 py-4 max-md:px-4">
              <DailyErrorsChart
                title="每日错误数"
                daily={daily}
                selectedKey={day?.date}
                onSelect={(date) => setSelection({ date, offset: 0 })}
              />
            </Sheet>
            <Sheet>
              <SheetHead title="高频错误" />
              {top.length === 0 ? (
                <SheetPart className="text-center text-small">窗口内没有错误记录。</SheetPart>
              ) : (
                <ul className="divide-y divide-line border-line border-t">
                  {top.map((group) => (
                    <li key={`${group.route} ${group.message}`}>
                      <GroupButton group={group} onPress={() => setSelection({ group })} />
                    </li>
                  ))}
                </ul>
              )}
            </Sheet>
            <p className="text-ink-3 text-note max-md:px-4">
              统计时间 {formatBeijingTime(generatedAt)} · 含今天在内的 {windowDays} 个自然日
            </p>
          </>
        )}
      </PanelStateView>
      <ErrorDaySheet day={day} onPage={(offset) => day && setSelection({ ...day, offset })} onClose={close} />
      <ErrorGroupSheet group={selection && 'group' in selection ? selection.group : null} days={days} onClose={close} />
    </PageShell>
  );
}

/**
 * The icon's box keeps its size when empty, so the texts of groups with and without unresolved
 * errors line up.
 */
function GroupButton({ group, onPress }: { group: ErrorGroup; onPress: () => void }) {
  const { message, route, events, affectedUsers, unresolved, lastSeenAt } = group;
  return (
    <button
      type="button"
      onClick={onPress}
      className="flex w-full items-start gap-2.5 px-5 py-3 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:px-4"
    >
      <span className="mt-1 size-4 shrink-0">
        {unresolved ? <TriangleAlert aria-label="有未处理" className="size-4 text-warn" /> : null}
      </span>
      <span className="min-w-0">
        <span className="wrap-anywhere line-clamp-2 text-ink">{messageText(message)}</span>
        <span className="wrap-anywhere block text-ink-3 text-note">
          {route ?? NO_ROUTE} · {formatMetricNumber(events)} 次 · {formatMetricNumber(affectedUsers)} 人 · 最近{' '}
          {formatBeijingTime(lastSeenAt)}
        </span>
      </span>
    </button>
  );
}
