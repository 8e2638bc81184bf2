/*
 * Lists the chores of the chosen class with their figures, and lets those who lead the class
 * publish new ones and judge the parts that were handed in. Tasks and students are loaded for the
 * current class and read again after each successful action, so the screen shows the service's
 * answer and not a guess. Failures of an action are kept apart from failures of loading, and both
 * appear in one place under the title.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { IconButton } from '#core/kit/Button.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { SignInPanel } from '#core/request/SignInPanel.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess, toastWarning } from '#core/toasts.tsx';
import { namesById } from '#roster/model/student-names.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useLeadsClass } from '#roster/parts/use-class-rights.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { isOrdinaryClass, usePageClass } from '#roster/parts/use-page-class.ts';
import { createServiceTask, listServiceTasks, verifyServiceSubtask } from '../../client/service-tasks.ts';
import type { ServiceSubtask, ServiceTaskSummary, SubtaskVerdict } from '../../contract/service-tasks.ts';
import { type NewChore, PublishForm } from './PublishForm.tsx';
import { ServiceTaskRow } from './ServiceTaskRow.tsx';

/**
 * Fixes the order and the labels of the figures; each key picks its number from the summary.
 */
const FIGURES: [keyof ServiceTaskSummary, string][] = [
  ['total', '主任务'],
  ['published', '待认领'],
  ['claimed', '已认领'],
  ['submittedSubtasks', '待核验'],
  ['completed', '已完成'],
];

/** The chores that a class does for itself. */
export default function ClassEveryone() {
  const { load: classLoad, classes, currentClass, openClass } = usePageClass(isOrdinaryClass);
  // Empty until a class is known; the condition at the end of the next line keeps the tasks from
  // being requested without one.
  const classId = currentClass?.id ?? '';
  const load = useLoad(['service-tasks', classId], (signal) => listServiceTasks(classId, signal), classId !== '');
  const roster = useClassRoster(classId);
  /** Publishes and judges. */
  const isLeader = useLeadsClass(classId);
  const names = namesById(roster.data ?? [], 'LAST_DIGITS');
  /** What a press of the teacher came to, until the next reading. */
  const [refusal, setRefusal] = useState('');

  async function readAgain() {
    // Cleared first, so an old refusal does not stay beside newly read tasks.
    setRefusal('');
    await Promise.all([load.refetch(), roster.refetch()]);
  }

  function complain(text: string) {
    setRefusal(text);
    toastError(text); // the page's head may be out of sight
  }
  // Kept apart from the judging, so that publishing a chore does not disable the verdicts, nor the
  // other way round.
  const publishing = useSaving({ say: complain });
  const judging = useSaving({ say: complain });

  const publish = ({ title, description, dueAt }: NewChore) =>
    publishing.save(async () => {
      // Removes the complaint of an earlier attempt before this one is sent.
      setRefusal('');
      await createServiceTask(classId, title, description, dueAt);
      toastSuccess('班级小事已发布');
      // Not awaited: the form is done as soon as the chore exists, and the list follows in its own
      // time.
      void readAgain();
    }, '发布失败');

  const verify = ({ id, version }: ServiceSubtask, verdict: SubtaskVerdict['status']) =>
    judging.save(async () => {
      // Sends the version that was on the screen, which tells the service which state of the part
      // the verdict is about.
      const { isSettled } = await verifyServiceSubtask(id, verdict, version);
      // The rejection is asked first because settlement matters only for an accepted part. An
      // accepted part without settlement gets a warning that stays for 4 seconds.
      if (verdict === 'REJECTED') toastSuccess('已退回分包');
      else if (isSettled) toastSuccess('分包已核验，积分已自动结算');
      else toastWarning('分包已核验；学生已离班，没有结算积分', { duration: 4_000 });
      // Awaited, unlike after publishing: the rows stay marked as verifying until they carry the
      // new versions that the next verdict has to send.
      await readAgain();
    }, '核验失败');

  // A guest whose tasks cannot be loaded gets the sign-in panel in place of an error, and the
  // publishing form is hidden.
  const isForMembers = load.isError && isGuestPreview();
  // The first that applies is shown: the refused action, then the class list, then the tasks. The
  // error of the tasks is held back while they are being fetched again.
  const failure =
    refusal ||
    (classLoad.isError && messageOf(classLoad.error, '班级列表加载失败')) ||
    (load.isError && !load.isFetching && !isForMembers && messageOf(load.error, '我为人人数据加载失败'));
  // An undefined isLeader means that the rights are not known yet. Waiting for them avoids rows
  // that appear without verdicts and gain them a moment later.
  const isReading = classLoad.isPending || load.isLoading || roster.isLoading || isLeader === undefined;
  const tasks = load.data?.tasks ?? [];
  // Undefined before the first reading, when each figure shows a dash; if that reading fails, the
  // figures are left out altogether.
  const summary = load.data?.summary;
  return (
    <PageShell
      header={
        <PageHeader
          kicker="班务管理"
          title="我为人人"
          description={
            // In the place of a line that is always there, a message moves nothing.
            failure ? (
              <span role="alert" className="text-bad">
                {failure}
              </span>
            ) : (
              '主任务、分包负责人和核验记录集中查看。'
            )
          }
          actions={
            <>
              <PageClassSelect
                classes={classes}
                current={currentClass}
                onChange={(id) => {
                  // The refusal belonged to the class that is being left.
                  setRefusal('');
                  openClass(id);
                }}
              />
              <IconButton variant="secondary" label="刷新" disabled={!classId} onClick={readAgain}>
                <RefreshCw />
              </IconButton>
            </>
          }
        />
      }
    >
      {isForMembers && <SignInPanel />}
      <PublishForm
        hidden={isLeader === false || isForMembers}
        disabled={!isLeader}
        isPublishing={publishing.isSaving}
        onPublish={publish}
      />
      {(summary || !load.isError) && (
        <FigureGrid columns={5}>
          {FIGURES.map(([key, label]) => (
            <Figure key={key} label={label} value={summary?.[key] ?? '—'} />
          ))}
        </FigureGrid>
      )}
      {isReading ? (
        <StatusPanel compact tone="loading" title="正在读取班级小事" />
      ) : tasks.length > 0 ? (
        <Sheet aria-label="班级小事">
          {tasks.map((task) => (
            <ServiceTaskRow
              key={task.id}
              task={task}
              names={names}
              isVerifying={judging.isSaving}
              onVerify={isLeader ? verify : undefined}
            />
          ))}
        </Sheet>
      ) : classLoad.isError || load.isError ? null : (
        <StatusPanel compact title="还没有班级小事" description="发布第一件小事后，班干部即可在学生端认领并分包。" />
      )}
    </PageShell>
  );
}
