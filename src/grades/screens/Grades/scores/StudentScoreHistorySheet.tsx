/*
 * Shows how one student did from exam to exam, in a drawer. History loads the scores, has them
 * annotated with a comparable score and the change, and then feeds the same data to a bar chart
 * and a list with the newest first. Loading, failure and an empty history each have their own
 * view. The drawer only needs to know the student; it reads nothing until there is one.
 */
import { Minus, TrendingDown, TrendingUp } from 'lucide-react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Skeleton, TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { useLoad } from '#core/request/load.tsx';
import { getStudentScoreHistory } from '../../../client/scores.ts';
import { type AnnotatedScore, annotateScoreHistory } from '../../../model/score-history.ts';
import type { StudentOfRow } from '../../../model/statistics/score-rows.ts';

/**
 * Just the fields used here, so a caller can pass any row that has these three.
 */
export type HistoryStudent = Pick<StudentOfRow, 'studentId' | 'fullName' | 'studentNo'>;

/** One student's scores over all exams, of different full marks made comparable. */
export function StudentScoreHistorySheet({
  open,
  student,
  onClose,
}: {
  open: boolean;
  student: HistoryStudent | undefined;
  onClose: () => void;
}) {
  // Left out altogether for a student without a number, so the description does not begin with an
  // empty label.
  const number = student?.studentNo ? `学号 ${student.studentNo} · ` : '';
  return (
    <Drawer
      open={open}
      onClose={onClose}
      title={student ? `${student.fullName} · 历史成绩` : '学生历史成绩'}
      description={`${number}按考试时间展示服务端授权范围内的历史快照。`}
    >
      {student ? <History key={student.studentId} studentId={student.studentId} /> : null}
    </Drawer>
  );
}

/**
 * Mounted under the student's id as its key, so another student gets a new instance. The signal is
 * passed on to let the request be cancelled.
 */
function History({ studentId }: { studentId: string }) {
  const history = useLoad(['grades', 'history', studentId], async (signal) =>
    annotateScoreHistory(await getStudentScoreHistory(studentId, signal)),
  );
  // Checked before the data, so a failure is shown even if scores from an earlier read are still
  // held.
  if (history.isError) return <HistoryFailure error={history.error} />;
  if (!history.data) {
    return (
      <div role="status" aria-label="正在读取历次考试" className="flex flex-col gap-4">
        <Skeleton className="h-40" />
        <TextSkeleton lines={3} />
      </div>
    );
  }
  if (history.data.length === 0) {
    return <StatusPanel compact title="暂无历史成绩" description="授权范围内尚无该学生的考试记录。" />;
  }
  // The list turns a copy around because reverse works in place: without the spread each render
  // would flip the loaded data, which the chart uses as well.
  return (
    <div className="flex flex-col gap-5">
      <Trend scores={history.data} />
      <ul aria-label="历次考试成绩">
        {[...history.data].reverse().map((score) => (
          <li key={score.scoreId} className="flex justify-between gap-3 border-line border-t py-2.5">
            <div className="min-w-0">
              <p className="font-semibold text-ink">{score.examTitle}</p>
              <p className="text-note">
                {score.occurredOn} · {score.subjectName} · {score.className}
              </p>
              <p className="text-ink-3 text-note">
                {score.academicYear} · {score.termName}
              </p>
            </div>
            <div className="shrink-0 text-right">
              <p className="text-ink-3">
                <span className="font-semibold text-ink text-lead">{score.rawScore ?? '—'}</span> / {score.fullScore}
              </p>
              <Change change={score.change} />
            </div>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Only statuses with a title of their own. Others, and an error without a status, which is looked
 * up as 0, fall back to the general title.
 */
const TITLES: Partial<Record<number, string>> = { 403: '当前无权查看该学生历史成绩', 404: '没有找到该学生' };

/**
 * A 403 differs from other failures in tone as well as in title, as it is a matter of permission.
 */
function HistoryFailure({ error }: { error: unknown }) {
  const { status, description } = describeServiceError(error, '学生历史成绩暂时不可用。');
  return (
    <StatusPanel
      compact
      tone={status === 403 ? 'permission' : 'error'}
      title={TITLES[status ?? 0] ?? '历史成绩暂时不可用'}
      description={description}
    />
  );
}

/** A low score still has a bar. */
const LOWEST_BAR = 4;

/**
 * Expects the scores oldest first. normalizedScore is on a scale of 100 and so serves directly as
 * the height in percent: 85 gives 85%, while 2 is raised to 4%. A score of null gets the same 4%
 * bar, and the dash above it tells the two apart. The label under a bar drops the first five
 * characters of the date, which in an ISO date are the year and its hyphen.
 */
function Trend({ scores }: { scores: readonly AnnotatedScore[] }) {
  return (
    <section aria-label="学生成绩趋势">
      <h3 className="flex items-baseline justify-between gap-3">
        <span className="font-semibold text-ink">成绩趋势</span>
        <span className="font-normal text-ink-3 text-note">统一换算为百分制</span>
      </h3>
      <div
        role="img"
        aria-label="历次考试百分制成绩柱状趋势"
        className="mt-2 flex h-40 flex-row-reverse gap-1.5 overflow-x-auto text-center text-ink-3 text-note"
      >
        {/* Reversed twice: of more than fit the newest are in view. */}
        {[...scores].reverse().map(({ scoreId, normalizedScore, occurredOn, subjectName, examTitle }) => (
          <div
            key={scoreId}
            data-tooltip={`${subjectName} · ${examTitle}`}
            className="flex w-9 shrink-0 flex-col justify-end whitespace-nowrap first:mr-auto last:ml-auto max-md:w-10"
          >
            <span className="text-ink">{normalizedScore ?? '—'}</span>
            <div className="flex flex-1 items-end justify-center border-line-strong border-b">
              <div
                className="w-4 rounded-t-[3px] bg-chart-1"
                style={{ height: `${Math.max(LOWEST_BAR, normalizedScore ?? 0)}%` }}
              />
            </div>
            <span>{occurredOn.slice(5)}</span>
          </div>
        ))}
      </div>
    </section>
  );
}

/**
 * null and 0 are different answers: null means there is no earlier score to compare with, 0 means
 * the result is unchanged. Both pass the two tests below and are told apart only at the end.
 */
function Change({ change }: { change: number | null }) {
  const look = 'inline-flex items-center gap-1 text-note';
  if (change !== null && change > 0) {
    return (
      <p className={`${look} text-good`}>
        <TrendingUp className="size-3.5" />
        进步 {change}
      </p>
    );
  }
  // The word already gives the direction, so the sign is turned: a change of -3 is shown as 3.
  if (change !== null && change < 0) {
    return (
      <p className={`${look} text-bad`}>
        <TrendingDown className="size-3.5" />
        下降 {-change}
      </p>
    );
  }
  return (
    <p className={`${look} text-ink-3`}>
      <Minus className="size-3.5" />
      {change === null ? '首次记录' : '持平'}
    </p>
  );
}
