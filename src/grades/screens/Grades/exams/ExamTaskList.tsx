import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import type { Exam } from '../../../contract/exams.ts';

interface ExamTaskListProps {
  /** Not there until they are read. */
  exams: readonly Exam[] | undefined;
  selectedExamId: string | undefined;
  onSelectExam: (examId: string) => void;
  canDelete: boolean;
  /** While one is archived or published, no other can be. */
  deletingExamId: string;
  onDeleteExam: (exam: Exam) => void;
  publishingExamId: string;
  onPublishExam: (exam: Exam) => void;
  onWithdrawExam: (exam: Exam) => void;
}

/** The exams of the account, and what can be done with each. */
export function ExamTaskList(props: ExamTaskListProps) {
  const { exams } = props;
  const isPhone = usePhone();
  return (
    <Sheet>
      <SheetHead title="考试与成绩任务" count={`${exams?.length ?? 0} 场考试`} />
      <p className="-mt-2 px-5 pb-3 text-ink-3 text-note max-md:px-4">
        查看明细可核对、补录或修订。归档将隐藏考试任务、保留历史记录；私密发布后仅学生本人和已授权家长可见。
      </p>
      {!exams?.length ? (
        <p className="border-line border-t px-5 py-6 text-center text-small">
          {exams ? '还没有考试任务。创建考试后即可导入成绩。' : '正在加载考试列表…'}
        </p>
      ) : isPhone ? (
        <ul>
          {exams.map((exam) => (
            <ExamEntry key={exam.id} exam={exam} {...props} />
          ))}
        </ul>
      ) : (
        <Table scroll>
          <thead>
            <tr>
              <th>考试任务</th>
              <th className="not-print:@max-[860px]:hidden">学年 / 学期</th>
              <th>学科</th>
              <th>日期</th>
              <th data-number className="not-print:@max-[760px]:hidden">
                满分
              </th>
              <th>成绩记录</th>
              <th data-number className="print:hidden">
                操作
              </th>
            </tr>
          </thead>
          <tbody>
            {exams.map((exam) => (
              <tr key={exam.id} aria-selected={exam.id === props.selectedExamId}>
                <th scope="row" className="py-1.5!">
                  {exam.title}
                  <span className="block font-mono font-normal text-ink-3 text-note">{exam.code}</span>
                </th>
                <td className="not-print:@max-[860px]:hidden">{`${exam.academicYear} · ${exam.termName}`}</td>
                <td>{exam.subjectName}</td>
                <td className="whitespace-nowrap">{exam.occurredOn}</td>
                <td data-number className="not-print:@max-[760px]:hidden">
                  {exam.fullScore}
                </td>
                <td className="whitespace-nowrap">
                  {exam.scoreCount} 条 <ExamStatusBadge status={exam.status} />
                </td>
                <td data-number>
                  <span className="inline-flex gap-2">
                    <ExamActions exam={exam} {...props} />
                  </span>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}

function ExamEntry({ exam, ...props }: ExamTaskListProps & { exam: Exam }) {
  return (
    <li className="border-line border-t px-4 py-3">
      <p className="flex items-start justify-between gap-3">
        <span className="font-semibold text-ink">{exam.title}</span>
        <ExamStatusBadge status={exam.status} />
      </p>
      <p className="text-note">
        {exam.occurredOn} · {exam.subjectName} · 满分 {exam.fullScore} · {exam.scoreCount} 条成绩
      </p>
      <div className="mt-2 flex flex-wrap gap-2">
        <ExamActions exam={exam} {...props} />
      </div>
    </li>
  );
}

function ExamStatusBadge({ status }: { status: string }) {
  if (status === 'PUBLISHED') return <StatusBadge tone="success">已私密发布</StatusBadge>;
  return <StatusBadge>{status === 'READY' ? '待发布' : status}</StatusBadge>;
}

function ExamActions({ exam, ...props }: ExamTaskListProps & { exam: Exam }) {
  const { id, title, status, scoreCount } = exam;
  const isPublishing = props.publishingExamId !== '';
  return (
    <>
      <Button variant="secondary" size="sm" onClick={() => props.onSelectExam(id)}>
        查看明细
      </Button>
      {status === 'PUBLISHED' ? (
        <Button variant="secondary" size="sm" disabled={isPublishing} onClick={() => props.onWithdrawExam(exam)}>
          撤回
        </Button>
      ) : null}
      {status === 'READY' ? (
        <Button
          variant="secondary"
          size="sm"
          disabled={isPublishing || scoreCount === 0}
          onClick={() => props.onPublishExam(exam)}
        >
          私密发布
        </Button>
      ) : null}
      {props.canDelete ? (
        <ConfirmButton
          variant="danger"
          size="sm"
          aria-label={`归档考试任务 ${title}`}
          confirmText="确认归档（保留历史）"
          disabled={props.deletingExamId !== '' || status === 'ARCHIVED'}
          onConfirm={() => props.onDeleteExam(exam)}
        >
          归档
        </ConfirmButton>
      ) : null}
    </>
  );
}
