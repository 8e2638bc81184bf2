/*
 * Leads the user through settling exam honours in two submits: the first creates a draft from the
 * form, the second finalizes it. The dialog reads the setup when opened and shows one body for it:
 * the reason it is unavailable, missing rights, the draft or the fields. Form, draft and sending
 * belong to useExamHonours, whose state outlives a reload of the setup.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Skeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useLoad } from '#core/request/load.tsx';
import { fetchExamHonourSetup } from '../../../client/achievements.ts';
import type { ExamHonourDraft, ExamHonourSetup } from '../../../contract/achievements.ts';
import { describeGrowthError } from '../../../model/growth-errors.ts';
import { ExamHonourFields } from './ExamHonourFields.tsx';
import { areLinesValid, useExamHonours } from './use-exam-honours.ts';

/**
 * Fallback words for when the setup brings no reason of its own. READY is empty because the panel
 * is not drawn in that state; it is there so that the setup's state can index the object.
 */
const UNAVAILABLE = {
  READY: '',
  GRADE_CONFIGURATION_REQUIRED: '年级与同届成绩范围尚未配置，暂时不能结算考试荣誉。',
  COHORT_UNAVAILABLE: '当前没有可用于冻结的完整同届成绩范围，暂时不能结算考试荣誉。',
};

/** Settles which honours a class and its students have won in some exams: first a draft, then for good. */
export function ExamHonourDialog({
  classId,
  open,
  onClose,
  onSettled,
}: {
  classId: string;
  open: boolean;
  onClose: () => void;
  /**
   * Called after the final step only, not after the draft. The dialog does not close itself then;
   * that is left to the caller.
   */
  onSettled: () => void;
}) {
  // Nothing is read while the dialog is closed or no class is selected.
  const load = useLoad(
    ['growth', 'exam-honours', classId],
    (signal) => fetchExamHonourSetup(classId, signal),
    open && classId !== '',
  );
  // A setup from an earlier read is withheld during a new read and after a failed one, so nobody
  // acts on outdated exams or rights.
  const setup = load.isFetching || load.isError ? undefined : load.data;
  const settlement = useExamHonours(classId, onSettled);
  const { form, draft, isSaving, message } = settlement;
  // False while the setup is missing, which also removes the submit button.
  const isOpenToUser = setup?.state === 'READY' && setup.canManage;
  // At least one ticked exam must still be on offer: if only exam A is ticked and a new read lists
  // only B, the form is incomplete. This matters for the first step alone, as an existing draft
  // can be submitted whatever the form holds.
  const isComplete =
    form.title.trim() !== '' && setup?.eligibleExams.some(({ id }) => form.examIds.includes(id)) && areLinesValid(form);

  // The submit handler repeats the conditions of the button, so a submit that does not come from
  // the button meets the same rules.
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      width="lg"
      onSubmit={() => isOpenToUser && (draft || isComplete) && settlement.submit()}
      title="结算考试荣誉"
      description="从已发布且覆盖完整同届学生的考试中建立结算草稿。名次、成绩范围和荣誉判定会在结算时统一核对。"
      cancellable
      footer={
        isOpenToUser && (
          <Button
            type="submit"
            loading={isSaving}
            loadingText={draft ? '正在结算…' : '正在建立草稿…'}
            disabled={!draft && !isComplete}
          >
            {draft ? '确认结算并更新荣誉' : '创建结算草稿'}
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-4">
        {load.isFetching && (
          <div role="status" aria-busy="true" aria-label="正在读取考试荣誉配置" className="flex flex-col gap-4">
            <Skeleton className="h-12" />
            <Skeleton className="h-48" />
          </div>
        )}
        {load.isError && !load.isFetching && (
          <StatusPanel
            tone="error"
            title={describeGrowthError(load.error, '考试荣誉配置暂时不可用，请重试。')}
            action={
              <Button variant="secondary" onClick={() => load.refetch()}>
                重试读取
              </Button>
            }
          />
        )}
        {setup && (
          <>
            <Scope setup={setup} />
            {setup.state !== 'READY' ? (
              <StatusPanel
                title="暂不能建立考试荣誉结算"
                description={setup.unavailableReason || UNAVAILABLE[setup.state]}
              />
            ) : !setup.canManage ? (
              <StatusPanel
                tone="permission"
                title="当前账户没有结算权限"
                description="需要当前年级的成绩导入或管理员权限，提交时会再次核验。"
              />
            ) : draft ? (
              <FrozenDraft draft={draft} />
            ) : (
              <ExamHonourFields setup={setup} settlement={settlement} />
            )}
          </>
        )}
        {message && (
          <p role="alert" className="text-bad text-small">
            ⚠ {message}
          </p>
        )}
      </div>
    </Dialog>
  );
}

/**
 * Leaves out what is unknown: without a school year, a grade and a cohort of 120 give two parts
 * joined by a dot. The cohort is tested against null, so a size of 0 is still shown. If nothing is
 * known, a pending text stands in.
 */
function Scope({ setup: { className, academicYear, gradeLevel, cohortSize } }: { setup: ExamHonourSetup }) {
  const parts = [academicYear, gradeLevel, cohortSize === null ? null : `同届 ${cohortSize} 人`];
  return (
    <div className="rounded-control bg-sunken px-4 py-2.5">
      <p className="font-semibold text-ink">{className}</p>
      <p className="text-small">{parts.filter(Boolean).join(' · ') || '范围信息正在确认'}</p>
    </div>
  );
}

/**
 * Takes the place of the fields once a draft exists, so the form cannot be edited between the two
 * steps. The cohort size is that of the draft, not of the setup.
 */
function FrozenDraft({ draft: { cohortSize, comparisonAssessmentId } }: { draft: ExamHonourDraft }) {
  return (
    <StatusPanel
      tone="success"
      title="结算草稿已建立"
      description={
        <>
          已冻结同届 {cohortSize} 人的成绩范围。确认后将按已发布成绩完成结算并更新荣誉。
          {comparisonAssessmentId && <span className="block">已关联所选对比基线。</span>}
        </>
      }
    />
  );
}
