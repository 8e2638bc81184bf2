import { useState } from 'react';
import { useOpening } from '#core/kit/use-opening.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { deleteExam, publishExam, withdrawExam } from '../../../client/exams.ts';
import type { Exam } from '../../../contract/exams.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import { ExamPublicationDialog, type PublicationMode } from './ExamPublicationDialog.tsx';
import { ExamTaskList } from './ExamTaskList.tsx';

/** The tab 考试管理: publishing, withdrawing and archiving exams. */
export function ExamTasks({ centre }: { centre: GradeCentre }) {
  const publication = useOpening<{ exam: Exam; mode: PublicationMode }>();
  const publishing = useSaving();
  const [archivedId, setArchivedId] = useState('');
  const archiving = useSaving();

  function ask(exam: Exam, mode: PublicationMode) {
    publishing.setMessage('');
    publication.open({ exam, mode });
  }

  const publish = () =>
    publishing.save(async () => {
      if (!publication.subject) return;
      const { exam, mode } = publication.subject;
      const { status } = await (mode === 'publish' ? publishExam : withdrawExam)(exam.id);
      publication.close();
      toastSuccess(
        status === 'PUBLISHED'
          ? '成绩已私密发布：学生本人和已授权家长可以查看。'
          : '成绩已撤回，教师端记录和审计保留。',
      );
      if (await centre.readAgain()) centre.showExam(exam.id);
    }, '成绩发布状态更新失败，请稍后重试');

  async function archive(exam: Exam) {
    setArchivedId(exam.id);
    await archiving.save(async () => {
      await deleteExam(exam.id, '教师归档考试任务');
      toastSuccess('考试任务已归档。');
      if (exam.id === centre.currentExam?.id) centre.showExam(undefined);
      await centre.readAgain();
    }, '考试归档失败，请稍后重试');
    setArchivedId('');
  }

  return (
    <>
      {archiving.message ? (
        <p role="alert" className="text-bad text-small max-md:px-4">
          {archiving.message}
        </p>
      ) : null}
      <ExamTaskList
        exams={centre.exams}
        selectedExamId={centre.currentExam?.id}
        onSelectExam={centre.openScores}
        canDelete={centre.canImport}
        deletingExamId={archivedId}
        onDeleteExam={archive}
        publishingExamId={publishing.isSaving ? (publication.subject?.exam.id ?? '') : ''}
        onPublishExam={(exam) => ask(exam, 'publish')}
        onWithdrawExam={(exam) => ask(exam, 'withdraw')}
      />
      <ExamPublicationDialog
        open={publication.isOpen}
        mode={publication.subject?.mode ?? 'publish'}
        exam={publication.subject?.exam}
        busy={publishing.isSaving}
        error={publishing.message}
        onClose={publication.close}
        onSubmit={publish}
      />
    </>
  );
}
