import { useLoad } from '#core/request/load.tsx';
import { ledgerWindow, type ReportPeriod, reportRange } from '../../model/class-report.ts';
import { type ClassReport, readClassReport, type SourceGap } from './read-class-report.ts';

const SOURCES = {
  roster: '名册',
  attendance: '考勤',
  homework: '作业',
  behavior: '行为观察',
  growth: '成长账本',
} satisfies Partial<Record<keyof ClassReport, string>>;

/** The report of a class, and whether it may be printed: not while anything is missing that she could read. */
export function useClassReport(classId: string, period: ReportPeriod, date: string, today: string) {
  const range = reportRange(period, date);
  const window = ledgerWindow(period, range, today);
  const load = useLoad(['growth', 'class-report', classId, range, window], (signal) =>
    readClassReport(classId, range, window, signal),
  );
  const report = load.isFetching ? undefined : load.data;
  const labelsOf = (gap: SourceGap) =>
    Object.entries(SOURCES)
      .filter(([name]) => report?.[name as keyof typeof SOURCES].state === gap)
      .map(([, label]) => label);
  const missing = labelsOf('error');
  const hasData =
    report !== undefined &&
    ([report.attendance, report.homework, report.growth].some(({ state }) => state === 'ready') ||
      (report.behavior.state === 'ready' && report.behavior.data.length > 0));

  return {
    classId,
    period,
    range,
    /** Nothing while it is read: the figures of an earlier reading are not those of now. */
    report,
    missing,
    refused: labelsOf('refused'),
    hasData,
    isPrintable: hasData && missing.length === 0,
    readAgain: () => void load.refetch(),
  };
}

export type ReportPage = ReturnType<typeof useClassReport>;
