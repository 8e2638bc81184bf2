/*
 * Runs the report page: it settles on a class, lets the teacher pick a period and a date, and
 * shows the report with its check line and a print button. The outer component deals with the
 * classes and the cases in which there is none to show. The inner one turns class, period and date
 * into one `useClassReport` page, which the check line, the review and the report all share. The
 * teacher's notes are kept here as well, so they outlast a switch of period or date.
 */
import { Printer, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { PageHeader, PageShell, PhoneActions } from '#core/kit/PageShell.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useClock } from '#core/time/use-clock.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { isOrdinaryClass, usePageClass } from '#roster/parts/use-page-class.ts';
import type { ReportPeriod } from '../../model/class-report.ts';
import { ClassPeriodReport } from './ClassPeriodReport.tsx';
import { DataCheck } from './DataCheck.tsx';
import { ReportReview } from './ReportReview.tsx';
import { reportTitles } from './report-titles.ts';
import { useClassReport } from './use-class-report.ts';

/**
 * `as const` keeps the three values as literals and not as plain strings, so that they fit the
 * period state that `setPeriod` takes.
 */
const PERIODS = (['DAY', 'WEEK', 'MONTH'] as const).map((value) => ({ value, label: reportTitles[value] }));

/** The day, week or month of a class on paper. */
export default function ReportCentrePage() {
  const { load, classes, currentClass, openClass } = usePageClass(isOrdinaryClass);
  // Tested before the state of the load, so that reading the classes again, or failing to, does
  // not replace an open report as long as a class is current.
  if (currentClass) {
    return (
      <ReportOfClass
        classes={classes}
        currentClass={currentClass}
        onClassChange={openClass}
        onRefresh={() => void load.refetch()}
      />
    );
  }
  // Fetching is tested before the error, so a retry after a failure shows the loading panel and
  // not the old message.
  return (
    <PageShell title="报告中心">
      {load.isPending || load.isFetching ? (
        <StatusPanel tone="loading" title="正在读取班级" />
      ) : load.isError ? (
        <StatusPanel
          tone="error"
          title="班级暂时不可用"
          description={messageOf(load.error, '班级读取失败')}
          action={
            <Button variant="secondary" onClick={() => load.refetch()}>
              重试
            </Button>
          }
        />
      ) : (
        <StatusPanel title="暂无可用班级" description="请先创建或加入一个班级。" />
      )}
    </PageShell>
  );
}

function ReportOfClass({
  classes,
  currentClass,
  onClassChange,
  onRefresh,
}: {
  /**
   * For the class picker; the report itself is built from `currentClass`.
   */
  classes: readonly ClassRecord[];
  currentClass: ClassRecord;
  onClassChange: (classId: string) => void;
  /** The report is read again, and with it the classes. */
  onRefresh: () => void;
}) {
  // Comes from a clock hook and not from a single call, so the date can move on while the page
  // stays open.
  const today = useClock(todayIsoDate);
  const [period, setPeriod] = useState<ReportPeriod>('DAY');
  // Empty means that no date was chosen.
  const [chosenDate, setDate] = useState('');
  // Today is not copied into the state, so without a choice the report follows the clock, and
  // clearing the choice returns to today.
  const date = chosenDate || today;
  const page = useClassReport(currentClass.id, period, date, today);
  const { startDate, endDate } = page.range;
  // Two separate reads are started, the sources of the report and the list of classes; neither
  // waits for the other.
  function refresh() {
    page.readAgain();
    onRefresh();
  }
  /** What the teacher writes to each class and period, as long as the page is open. */
  const [notes, setNotes] = useState<Record<string, string>>({});
  // Built from the resulting range and not from the chosen date. Two dates in the same week
  // therefore share the note of the weekly report, while the report of a single day has its own.
  const noteKey = [currentClass.id, startDate, endDate].join(':');

  // Printing hands the page to the browser's own dialog and is disabled until `isPrintable` holds.
  // The tooltip that explains this sits on the span around the button, since a disabled button may
  // not react to the pointer, and is dropped once printing is possible. Until there is a report, a
  // loading panel takes its place, while period, date and check line stay usable.
  return (
    <PageShell
      header={
        <PageHeader
          title="报告中心"
          description="先核对班级记录，再生成可打印的周期摘要。"
          actions={
            <>
              <PageClassSelect label="选择报告班级" classes={classes} current={currentClass} onChange={onClassChange} />
              <PhoneActions>
                <IconButton variant="secondary" label="刷新报告数据" onClick={refresh}>
                  <RefreshCw />
                </IconButton>
                <span
                  className="max-md:*:w-full"
                  data-tooltip={page.isPrintable ? undefined : '请等待数据读取完成，或刷新缺失的数据来源'}
                >
                  <Button disabled={!page.isPrintable} onClick={() => window.print()}>
                    <Printer />
                    打印 / 另存 PDF
                  </Button>
                </span>
              </PhoneActions>
            </>
          }
        />
      }
      scope={
        <>
          <Segmented ariaLabel="报告周期" options={PERIODS} value={period} onChange={setPeriod} />
          <DateInput aria-label="报告日期" clearable value={date} onChange={setDate} className="max-w-40" />
          <DataCheck page={page} />
        </>
      }
    >
      <ReportReview page={page} />
      {page.report ? (
        <ClassPeriodReport
          page={page}
          report={page.report}
          className={currentClass.name}
          note={notes[noteKey] ?? ''}
          onNoteChange={(note) => setNotes({ ...notes, [noteKey]: note })}
        />
      ) : (
        <StatusPanel tone="loading" title="正在整理报告" description="核对完当前班级和周期的数据后显示打印预览。" />
      )}
    </PageShell>
  );
}
