/*
 * Collects the figures of a class report from five sources at once and wraps each in a state, so
 * that a failed or refused source does not hide the others. The readers fetch and add up; `settle`
 * turns their outcome into `ready`, `empty`, `refused` or `error`. An aborted reading is the
 * exception: it rejects the whole report.
 */
import { fetchAttendanceHealth } from '#attendance/client/attendance-insights.ts';
import { hasStatus, isAbortError } from '#core/request/errors.ts';
import { listTaskSubmissions } from '#grades/client/checkin-tasks.ts';
import { listClassCheckinTasks } from '#grades/client/class-tasks.ts';
import { listClassStudents } from '#roster/client/students.ts';
import { loadBehaviorStats } from '../../client/behavior-stats.ts';
import { listGrowthBalancesForPeriod } from '../../client/growth-ledger.ts';
import type { GrowthBalancePeriod } from '../../contract/growth-ledger.ts';
import {
  attendanceTotals,
  behaviorReportRows,
  homeworkTotals,
  isDueHomework,
  type ReportRange,
} from '../../model/class-report.ts';

/** Why a part of the report has no figures: `refused` and `unsupported` stay so, however often it is read again. */
export type SourceGap = 'empty' | 'error' | 'refused' | 'unsupported';

/** What one part of the report is made of. Nothing stands in for what could not be read. */
export type ReportSource<Data> = { state: 'ready'; data: Data } | { state: SourceGap };

/** Everything of one class and period, read at once; each source may fail alone. */
export async function readClassReport(
  classId: string,
  range: ReportRange,
  window: GrowthBalancePeriod | null,
  signal: AbortSignal,
) {
  // Requested once and awaited twice: as the roster and inside `readBehavior`. If this request
  // fails, the behaviour part therefore fails with it, and a 403 here marks both as refused.
  const students = listClassStudents(classId, signal);
  const [roster, attendance, homework, behavior, growth] = await Promise.all([
    settle(students, (list) => list.length === 0),
    settle(
      fetchAttendanceHealth(classId, range.startDate, range.endDate, signal).then(attendanceTotals),
      ({ days }) => days === 0,
    ),
    settle(readHomework(classId, range, signal), ({ tasks }) => tasks === 0),
    settle(readBehavior(classId, range, students, signal)),
    window
      ? settle(readGrowth(classId, window, signal), ({ moved }) => moved === 0)
      : ({ state: 'unsupported' } as const),
  ]);
  return { roster, attendance, homework, behavior, growth, readAt: new Date() };
}

export type ClassReport = Awaited<ReturnType<typeof readClassReport>>;

/**
 * Without an `isEmpty` check, data that was read is `ready` even when it holds nothing.
 */
async function settle<Data>(
  reading: Promise<Data>,
  isEmpty: (data: Data) => boolean = () => false,
): Promise<ReportSource<Data>> {
  try {
    const data = await reading;
    return isEmpty(data) ? { state: 'empty' } : { state: 'ready', data };
  } catch (error) {
    // A cancelled reading says nothing about the source, so it must not be recorded as an error of
    // it.
    if (isAbortError(error)) throw error;
    return { state: hasStatus(error, 403) ? 'refused' : 'error' };
  }
}

async function readHomework(classId: string, range: ReportRange, signal: AbortSignal) {
  const tasks = await listClassCheckinTasks(classId, signal, { dueFrom: range.startDate, dueTo: range.endDate });
  const due = tasks.filter((task) => isDueHomework(task, range, new Date()));
  // One failed request rejects the whole list, so homework becomes a gap instead of a total that
  // lacks some tasks.
  const answers = await Promise.all(due.map(({ id }) => listTaskSubmissions(id, signal)));
  return homeworkTotals(answers.map(({ submissions }) => submissions));
}

/** The counts are those of the present students. */
async function readBehavior(
  classId: string,
  range: ReportRange,
  students: Promise<{ id: string }[]>,
  signal: AbortSignal,
) {
  const [{ state }, present] = await Promise.all([loadBehaviorStats(classId, signal), students]);
  return behaviorReportRows(
    state,
    present.map(({ id }) => id),
    range,
  );
}

async function readGrowth(classId: string, window: GrowthBalancePeriod, signal: AbortSignal) {
  const rows = await listGrowthBalancesForPeriod(classId, window, signal);
  // Balances of 5 growth and 0 beans, 0 and -2, and 0 and 0 give growthValue 5, beans -2, grown 1
  // and moved 2. When `moved` is 0 the caller reports the ledger as empty.
  return {
    growthValue: rows.reduce((sum, row) => sum + row.growthValueBalance, 0),
    beans: rows.reduce((sum, row) => sum + row.beanBalance, 0),
    grown: rows.filter((row) => row.growthValueBalance > 0).length,
    /** For how many students something was booked that shows. */
    moved: rows.filter((row) => row.growthValueBalance !== 0 || row.beanBalance !== 0).length,
  };
}
