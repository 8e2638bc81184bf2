/*
 * Joins the school data, the chosen term and the form for new assignments into one page. The
 * foundation passed in is the single source: figures and list are both derived from it for the
 * term on display, and nothing is patched locally after a change. Creating or ending an assignment
 * therefore sends the request first and then reads the foundation again, with a status line shown
 * until that read is over. Failures of either action share one message above the figures.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageHeader, PageShell, PhoneActions } from '#core/kit/PageShell.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { createTeachingAssignment, transitionTeachingAssignment } from '../../../client/school-foundation.ts';
import type { TeachingAssignment } from '../../../contract/teaching.ts';
import {
  assignmentsOfTerm,
  emptyAssignment,
  readAssignmentDraft,
  shownTermId,
} from '../../../model/teaching-assignments.ts';
import type { CollaborationProps } from '../collaboration/ClassCollaborationPanel.tsx';
import { AssignmentForm } from './AssignmentForm.tsx';
import { AssignmentList } from './AssignmentList.tsx';

/** What the school has arranged: who teaches which class in which subject, from when to when. */
export function TeachingAssignmentsPage({ viewSwitch, foundation }: CollaborationProps) {
  const { schoolContext } = useSession();
  // Missing context or capabilities count as no permission, and a demo build is read-only for
  // everyone. This one flag governs the button, the form and the ending of rows.
  const canManage = !isDemoBuild && Boolean(schoolContext?.capabilities?.includes('school.teaching_assignment.manage'));
  const { data: bundle, isFetching } = foundation;
  // Empty until somebody picks a term; shownTermId settles which one is displayed.
  const [chosenTermId, setChosenTermId] = useState('');
  // Lives here and not in the form, so closing the form and opening it again keeps what was
  // entered.
  const [draft, setDraft] = useState(emptyAssignment);
  const [isFormOpen, setFormOpen] = useState(false);
  // The message serves the list too: its say is setFormError, so a failed ending appears in the
  // same place as a failed creation.
  const { isSaving, message: formError, setMessage: setFormError, save } = useSaving();
  /** What was done last, until the list has been read again. */
  const [done, setDone] = useState('');

  const terms = bundle?.catalog.terms ?? [];
  const termId = shownTermId(terms, chosenTermId);
  const termName = terms.find(({ id }) => id === termId)?.name;
  // Figures and list both use this selection, so they cannot disagree about the term.
  const visible = assignmentsOfTerm(bundle?.assignments ?? [], terms, termId);
  // Held back while a read is running, so an old failure is not shown next to a retry.
  const loadError = foundation.isError && !isFetching ? messageOf(foundation.error, '暂时无法读取教学任务') : '';

  // Callers don't wait for this. Their own saving state ends with the request, while the text
  // stays until the list has been read.
  async function readAgain(said: string) {
    setDone(said);
    await foundation.refetch();
    setDone('');
  }

  function create(filled: typeof draft) {
    const read = readAssignmentDraft(filled);
    // An invalid draft stops before any request, and the form stays open with the reason shown
    // above the figures.
    if ('error' in read) return setFormError(read.error);
    void save(async () => {
      // The steps below run only if this succeeds; on failure the form stays open with its draft.
      await createTeachingAssignment(read.assignment);
      setFormOpen(false);
      toastSuccess('创建成功');
      void readAgain('教学任务已创建，列表正在刷新。');
    }, '教学任务创建失败，请稍后重试');
  }

  // Catches nothing on purpose of the caller: the button in the row wraps this in its own saver,
  // which needs the rejection to show the message.
  async function end({ id, version }: TeachingAssignment, reason: string) {
    // Sends the version that came with the row, so the request names the state of the relation the
    // user was looking at.
    await transitionTeachingAssignment(id, version, 'end', reason);
    toastSuccess('已保存');
    void readAgain('任教关系已结束，历史关系仍保留为只读记录。');
  }

  function statusText() {
    // Only the first read is announced here; during later ones the earlier list stays visible.
    if (!bundle && isFetching) return '正在读取任教关系…';
    // With a failed read and nothing just done this is an empty text, because the list shows the
    // error itself.
    if (done || loadError) return done;
    // Looks at all assignments, not those of the term, so an empty term alone doesn't bring up
    // this sentence. Without a bundle the comparison is false and the line stays blank.
    return bundle?.assignments.length === 0 ? '当前账户暂无已登记的任课关系。' : '';
  }

  const header = (
    <PageHeader
      kicker="教学组织"
      title="教师协作"
      description="任课权限来源于教学任务，课表只作为时间安排，不单独授予访问范围。"
      actions={
        <>
          {viewSwitch}
          <Select
            aria-label="选择学期"
            value={termId}
            disabled={terms.length === 0}
            onChange={(event) => setChosenTermId(event.target.value)}
            fitted
            className="max-w-60"
          >
            {terms.length === 0 && <option value="">暂无学期</option>}
            {terms.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </Select>
          <IconButton
            variant="secondary"
            label="刷新教学任务"
            disabled={isFetching}
            onClick={() => void foundation.refetch()}
          >
            <RefreshCw className={classNames(isFetching && 'animate-spin')} />
          </IconButton>
          {canManage && (
            <PhoneActions>
              <Button variant={isFormOpen ? 'secondary' : 'primary'} onClick={() => setFormOpen(true)}>
                <Plus />
                新建教学任务
              </Button>
            </PhoneActions>
          )}
        </>
      }
    />
  );

  // Keeps "unknown" apart from zero: dots during any read, a dash when there is no data, otherwise
  // a number. With three active and one planned assignment in the term, the first figure says 3
  // and the last 1.
  const count = (isCounted: (assignment: TeachingAssignment) => boolean) => {
    if (isFetching) return '…';
    return bundle ? visible.filter(isCounted).length : '—';
  };

  return (
    <PageShell header={header}>
      {isFormOpen && canManage && (
        <AssignmentForm
          bundle={bundle}
          draft={draft}
          isSaving={isSaving}
          onChange={setDraft}
          onCreate={create}
          onClose={() => setFormOpen(false)}
        />
      )}
      {formError && (
        <p role="alert" className="rounded-control bg-bad-soft px-4 py-2.5 text-bad text-small max-md:rounded-none">
          ⚠️ {formError}
        </p>
      )}
      <FigureGrid columns={3}>
        <Figure label="当前学期任务" value={count(({ status }) => status === 'ACTIVE')}>
          {termName ?? '尚未配置学期'}
        </Figure>
        <Figure label="协作教学" value={count(({ duty }) => duty === 'ASSISTANT')}>
          协作任务
        </Figure>
        <Figure label="待生效任务" value={count(({ status }) => status === 'PLANNED')}>
          由具备管理权限的上级确认
        </Figure>
      </FigureGrid>
      <AssignmentList
        bundle={bundle}
        assignments={visible}
        termName={termName}
        statusText={statusText()}
        isLoading={isFetching}
        loadError={loadError}
        canManage={canManage}
        onReload={() => void foundation.refetch()}
        onEnd={end}
        say={setFormError}
      />
      <Sheet className="grid md:grid-cols-2">
        <SheetPart className="border-t-0">
          <h2 className="font-semibold text-small">任教关系规则</h2>
          <ul className="mt-1 list-disc pl-4 text-small">
            <li>任课范围根据教师档案、班级、学年、学期和学科关系计算。</li>
            <li>调课或临时代课不会转移原教师的全部权限。</li>
            <li>结束关系只改变当前状态，不删除历史记录。</li>
          </ul>
        </SheetPart>
        <SheetPart className="md:border-t-0 md:border-l">
          <h2 className="font-semibold text-small">权限说明</h2>
          <p className="mt-1 text-small">
            {canManage ? '当前角色可维护本组织教学任务。' : '当前为只读，权限调整请联系上级管理员。'}
          </p>
          <p className="text-ink-3 text-note">{bundle?.profiles.length ?? 0} 个可见教师档案</p>
        </SheetPart>
      </Sheet>
    </PageShell>
  );
}
