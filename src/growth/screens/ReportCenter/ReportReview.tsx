/*
 * Draws a sheet of three links, each pairing a summary of one report part with the page where its
 * records can be checked. While the report is undefined, each card says it is being read. A
 * refused source gets the shared refusal wording; otherwise a small text function turns the
 * source's state and figures into words. The parts are worded separately, so one that failed
 * leaves the others readable.
 */
import { ChevronRight } from 'lucide-react';
import { Link } from 'react-router';
import { isPresent } from '#attendance/model/attendance-status.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import type { ClassReport } from './read-class-report.ts';
import type { ReportPage } from './use-class-report.ts';

export const NO_RIGHT = '当前账号没有查看权限';

/** What the teacher looks at before it is printed, each leading to its records. */
export function ReportReview({ page: { classId, report } }: { page: ReportPage }) {
  // The links carry the class but not the period of the report.
  const query = `?classId=${classId}`;
  const cards = [
    { title: '考勤核对', to: `/class/attendance${query}`, source: report?.attendance, text: attendanceText },
    { title: '作业跟进', to: `/tasks/assignments${query}`, source: report?.homework, text: homeworkText },
    { title: '行为复盘', to: `/growth/behavior-stats${query}`, source: report?.behavior, text: behaviorText },
  ];
  return (
    <Sheet>
      <SheetHead
        kicker="班主任工作视图"
        title="先看本期值得核对的记录"
        description="这些是记录汇总，不代表学生问题已确认或尚未处理。"
      />
      <div className="grid border-line border-t md:grid-cols-3">
        {cards.map(({ title, to, source, text }) => (
          <Link
            key={title}
            to={to}
            className="flex items-center gap-3 border-line-strong border-dashed px-5 py-3 transition-colors hover:bg-sunken focus-visible:-outline-offset-2 not-first:max-md:border-t not-first:md:border-l max-md:px-4"
          >
            <span className="min-w-0 flex-1">
              <span className="block font-semibold text-ink">{title}</span>
              <span className="block text-small">
                {!report ? '正在读取…' : source?.state === 'refused' ? NO_RIGHT : text(report)}
              </span>
            </span>
            <ChevronRight className="text-ink-3" />
          </Link>
        ))}
      </div>
    </Sheet>
  );
}

function attendanceText({ attendance }: ClassReport): string {
  if (attendance.state === 'error') return '数据未读到，请进入考勤核对';
  if (attendance.state !== 'ready') return '本期没有已提交的考勤记录';
  const { exceptions } = attendance.data;
  // Splits the exceptions by whether the student counts as present, joins their labels and adds
  // their counts: two labels counted 2 and 1 are joined by 与 and followed by "3 条". With no match
  // the label part is empty and the sum is 0.
  const inWords = (isAtSchool: boolean) => {
    const marks = exceptions.filter(({ status }) => isPresent(status) === isAtSchool);
    const sum = marks.reduce((total, { count }) => total + count, 0);
    return `${marks.map(({ label }) => label).join('与')} ${sum} 条`;
  };
  return `${inWords(false)} · ${inWords(true)}`;
}

function homeworkText({ homework }: ClassReport): string {
  if (homework.state === 'error') return '数据未读全，请进入作业核对';
  if (homework.state !== 'ready') return '本期没有已到期作业';
  const { incomplete, missing, unrecorded, tasks } = homework.data;
  return `缺交、不完整或未登记 ${incomplete + missing + unrecorded} 人次 · 共 ${tasks} 项作业`;
}

function behaviorText({ behavior }: ClassReport): string {
  if (behavior.state === 'error') return '数据未读到，请进入行为统计';
  // A class without observations still arrives as `ready` with an empty list, because this source
  // is settled without an emptiness check. The length therefore decides, not the state.
  const kinds = behavior.state === 'ready' ? behavior.data.length : 0;
  return kinds > 0 ? `本期记录 ${kinds} 类观察事项，点击查看原记录` : '本期暂无行为观察记录';
}
