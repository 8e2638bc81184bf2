/*
 * Lays out the report of one class and period as a sheet for the screen and for print: header, key
 * figures, a section for each source, the teacher's note and a footer. Attendance, homework,
 * behaviour and growth arrive as separate sources, each with its own state, so one that cannot be
 * read leaves a panel in its section while the others still show. The component fetches nothing
 * itself; a retry goes back through `readAgain` of the page. The note is held by the caller, and
 * what is typed goes up through `onNoteChange`.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useSession } from '#core/session/session.ts';
import { padTwoDigits } from '#core/time/school-dates.ts';
import { type BehaviorReportRow, completionRate, longDate } from '../../model/class-report.ts';
import { NO_RIGHT } from './ReportReview.tsx';
import { ReportSourcePanel } from './ReportSourcePanel.tsx';
import type { ClassReport, ReportSource } from './read-class-report.ts';
import { reportTitles } from './report-titles.ts';
import type { ReportPage } from './use-class-report.ts';

/**
 * Counted as the browser counts `maxLength` and as `note.length` does, in UTF-16 units, so the
 * counter and the limit agree.
 */
const LONGEST_NOTE = 120;
/**
 * Further rows are summed up in one line below the table, which keeps the section short.
 */
const MOST_BEHAVIORS = 5;

/**
 * Hours and minutes in the time zone of the browser, as 08:05 for five past eight.
 */
const timeOf = (moment: Date) => `${padTwoDigits(moment.getHours())}:${padTwoDigits(moment.getMinutes())}`;

/** The report itself: on paper it stands alone. */
export function ClassPeriodReport({
  page,
  report,
  className,
  note,
  onNoteChange,
}: {
  /**
   * Carries the range, the gaps and the retry; the figures themselves come in `report`.
   */
  page: ReportPage;
  report: ClassReport;
  /** Of the school class. */
  className: string;
  /**
   * On screen this fills the textarea. In print the textarea is hidden and a paragraph takes its
   * place, keeping the line breaks, or saying that nothing was filled in.
   */
  note: string;
  onNoteChange: (note: string) => void;
}) {
  const { session } = useSession();
  const { range, period, hasData, missing, refused, classId, readAgain } = page;
  const { roster, attendance, homework, behavior, growth, readAt } = report;
  // Shows a source's data when it is ready, and otherwise a panel for its state with a retry.
  // `show` runs in the ready case alone, so the sections can use the data without checking it. The
  // comma after `Data` is needed in a TSX file, where a bare type parameter would be read as a
  // tag.
  const part = <Data,>(source: ReportSource<Data>, label: string, show: (data: Data) => ReactNode) =>
    source.state === 'ready' ? (
      show(source.data)
    ) : (
      <ReportSourcePanel state={source.state} label={label} onRetry={readAgain} />
    );

  // The notice of an empty period needs both no data and no gaps, since a source that was missing
  // or refused may still hold records. The figures follow the same caution: a dash stands for a
  // source that is not ready, so that it is not mistaken for zero. The class size alone tells an
  // empty source apart and shows 0. The behaviour figure adds up the counts of all rows, not just
  // of those in the table below.
  return (
    <Sheet className="kit-paper mx-auto w-full max-w-200 p-8 max-md:p-4 print:[zoom:0.88]">
      <header className="border-line-strong border-b pb-4">
        <p className="flex justify-between gap-4 text-ink-3 text-note">
          <span>KELVO / CLASS REPORT</span>
          <span>{className}</span>
        </p>
        <h2 className="mt-1 font-semibold text-ink text-page">{reportTitles[period]}</h2>
        <p className="flex flex-wrap justify-between gap-x-4 text-small">
          <span>
            {longDate(range.startDate)} — {longDate(range.endDate)}
          </span>
          <span className="text-ink-3">统计截至 {timeOf(readAt)}</span>
        </p>
      </header>
      {!hasData && missing.length + refused.length === 0 && (
        <StatusPanel className="mt-4" title="当前周期暂无可汇总的记录" description="来源没有返回可展示的班级记录。" />
      )}
      <div className="mt-4">
        <FigureGrid>
          <ReportMetricCard
            label="班级人数"
            value={roster.state === 'ready' ? `${roster.data.length} 人` : roster.state === 'empty' ? '0 人' : '—'}
            hint="当前班级在读名册"
          />
          <ReportMetricCard
            label="考勤登记"
            value={attendance.state === 'ready' ? `${attendance.data.days} 天` : '—'}
            hint="仅统计已提交考勤的日期"
          />
          <ReportMetricCard
            label="作业完成率"
            value={homework.state === 'ready' ? completionRate(homework.data.completed, homework.data.expected) : '—'}
            hint={
              homework.state === 'ready'
                ? `${homework.data.completed} / ${homework.data.expected} 人次`
                : homework.state === 'refused'
                  ? NO_RIGHT
                  : '暂无完整作业数据'
            }
          />
          <ReportMetricCard
            label="行为观察"
            value={behavior.state === 'ready' ? `${behavior.data.reduce((sum, row) => sum + row.count, 0)} 次` : '—'}
            hint="不含考勤迟到，已扣除撤销"
          />
        </FigureGrid>
      </div>

      <ReportPart title="考勤概览" note="按已提交场次累计异常记录；无法由趋势数据推算到校率">
        {part(attendance, '考勤', ({ days, exceptions }) => (
          <FigureGrid>
            <Figure label="有记录日" value={days} />
            {exceptions.map(({ label, count }) => (
              <Figure key={label} label={label} value={count} />
            ))}
          </FigureGrid>
        ))}
      </ReportPart>
      <ReportPart title="学习情况" note="报告周期内已发布且到期作业">
        {part(homework, '作业', ({ tasks, ...counts }) => (
          <ReportTable
            head={['项目', '应完成', '已完成', '不完整', '缺交', '未登记']}
            rows={[
              [
                `全部作业（${tasks} 项）`,
                counts.expected,
                counts.completed,
                counts.incomplete,
                counts.missing,
                counts.unrecorded,
              ],
            ]}
          />
        ))}
      </ReportPart>
      <ReportPart
        title="行为观察"
        note={
          <Link to={`/growth/behavior-stats?classId=${classId}`} className="text-primary print:hidden">
            查看明细 / 制定改进
          </Link>
        }
      >
        {part(behavior, '行为统计', (rows) => (
          <BehaviorRows rows={rows} />
        ))}
      </ReportPart>
      <ReportPart title="成长评价">
        {part(growth, '成长', ({ growthValue, beans, grown }) => (
          <p>
            本周期成长值合计 {growthValue}，星粒合计 {beans}，获得成长学生 {grown} 人。数据取自成长账本的周期窗口。
          </p>
        ))}
      </ReportPart>
      <ReportPart title="班主任寄语">
        <div className="print:hidden">
          <Textarea
            aria-label="班主任寄语"
            maxLength={LONGEST_NOTE}
            placeholder="可选：写下本周期值得肯定的进步与下一步建议"
            value={note}
            onChange={(event) => onNoteChange(event.target.value)}
          />
          <p className="mt-1 text-ink-3 text-note">
            仅当前页面保留的草稿 · {note.length}/{LONGEST_NOTE} 字
          </p>
        </div>
        <p className="hidden whitespace-pre-wrap print:block">{note || '未填写'}</p>
      </ReportPart>
      <footer className="mt-6 flex flex-wrap justify-between gap-x-4 border-line-strong border-t pt-3 text-ink-3 text-note">
        <span>班级公示 · 数据来自 Kelvo</span>
        <span>
          {range.endDate} · {session?.displayName || '教师'} · {timeOf(readAt)}
        </span>
      </footer>
    </Sheet>
  );
}

/**
 * The hint goes in as the child of `Figure`, beside its label and value.
 */
const ReportMetricCard = ({ label, value, hint }: { label: string; value: string; hint: string }) => (
  <Figure label={label} value={value}>
    {hint}
  </Figure>
);

/**
 * Frame shared by the sections of the report. `note` may be text or an element, such as the link
 * to the behaviour details, which is hidden in print.
 */
function ReportPart({ title, note, children }: { title: string; note?: ReactNode; children: ReactNode }) {
  // `break-inside-avoid` asks the browser not to split a section across two printed pages.
  return (
    <section className="mt-6 break-inside-avoid">
      <div className="mb-2 flex flex-wrap items-baseline justify-between gap-x-4">
        <h3 className="font-semibold text-ink text-lead">{title}</h3>
        {note && <p className="text-ink-3 text-note">{note}</p>}
      </div>
      {children}
    </section>
  );
}

/** What a row is about, then its numbers. */
function ReportTable({ head, rows }: { head: string[]; rows: (string | number)[][] }) {
  // The first cell of a row becomes its header and its React key, so names must differ within one
  // table. The remaining cells are one place behind `head`, hence `column + 1`: number 0 belongs
  // to head[1]. In the head, `|| undefined` leaves `data-number` off the first column, because
  // React would write false out as the text "false" and the attribute would still be there.
  return (
    <div className="overflow-x-auto rounded-sheet border border-line [--top-bar:0px]">
      <Table dense className="max-md:[&_:is(th,td)]:px-1.5">
        <thead>
          <tr>
            {head.map((label, column) => (
              <th key={label} data-number={column > 0 || undefined}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(([name, ...numbers]) => (
            <tr key={name}>
              <th scope="row" className="break-keep">
                {name}
              </th>
              {numbers.map((number, column) => (
                <td key={head[column + 1]} data-number>
                  {number}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </Table>
    </div>
  );
}

/**
 * Takes the first rows as they come and does not sort them, so the line about the most frequent
 * items holds only if the caller passes the highest counts first.
 */
function BehaviorRows({ rows }: { rows: readonly BehaviorReportRow[] }) {
  // The source can be ready and still have no rows; this says so in place of a table with nothing
  // but a head.
  if (rows.length === 0) return <StatusPanel compact title="当前周期暂无行为观察" />;
  // With 8 rows, 5 are shown and the line speaks of 3 more. With 3 rows this is -2, and the line
  // is left out.
  const rest = rows.length - MOST_BEHAVIORS;
  return (
    <>
      <ReportTable
        head={['观察事项', '有效次数', '涉及学生']}
        rows={rows.slice(0, MOST_BEHAVIORS).map(({ name, count, studentCount }) => [name, count, `${studentCount} 人`])}
      />
      {rest > 0 && (
        <p className="mt-2 text-ink-3 text-note">
          展示记录最多的 {MOST_BEHAVIORS} 项，其余 {rest} 项请在行为统计查看。
        </p>
      )}
    </>
  );
}
