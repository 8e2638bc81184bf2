import { Download, MousePointerClick, X } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { saveFile } from '#core/files/save-file.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { StateDot } from '#core/kit/Stamp.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { usePrinting } from '#core/kit/use-printing.ts';
import { messageOf } from '#core/request/errors.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { useSession } from '#core/session/session.ts';
import { useLatest } from '#core/use-latest.ts';
import { homeworkStatusBadge } from '#roster/model/homework-status.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import type { CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import { descriptionOf, isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { takesTicks, whyNoTicks } from '../../../model/chain-rows.ts';
import {
  assignmentTypeLabel,
  SUBMISSION_MODE_LABELS,
  taskPeriod,
  taskStatusLabel,
} from '../../../model/task-labels.ts';
import { namesOf, stateOf } from '../../../model/task-submissions.ts';
import { useIsPast } from '../../../parts/use-is-past.ts';
import type { Say } from '../../../parts/use-message.ts';
import type { TaskBoardFraming } from '../framing.ts';
import { submissionsFile } from '../register/export-submissions.ts';
import { StudentEditor } from '../register/StudentEditor.tsx';
import { StateLegend, StudentRegister } from '../register/StudentRegister.tsx';
import type { Absences } from '../register/use-today-absences.ts';
import { LifecycleActions } from './LifecycleActions.tsx';
import type { useTaskActions } from './use-task-actions.ts';
import type { useTaskDetail } from './use-task-detail.ts';

export function NoTaskChosen({ framing }: { framing: TaskBoardFraming }) {
  return (
    <Sheet className="flex flex-col items-center px-5 py-12 text-center">
      <MousePointerClick className="size-6 text-ink-3" />
      <p className="mt-2 font-semibold text-ink text-lead">{framing.emptySelectionHint}</p>
      <p className="text-small">从左侧选择作业后查看完成情况。</p>
    </Sheet>
  );
}

export function TaskDetailPanel({
  task,
  detail,
  framing,
  absences,
  canManage,
  actions,
  say,
  onClose,
}: {
  task: CheckinTask;
  detail: ReturnType<typeof useTaskDetail>;
  framing: TaskBoardFraming;
  absences: Absences;
  canManage: boolean;
  actions: ReturnType<typeof useTaskActions>;
  say: Say;
  onClose: () => void;
}) {
  const { load, submissions } = detail;
  const { session } = useSession();
  const preferences = usePreference(session?.publicId || session?.id, 'personal.teachingPreferences');
  const numberLength = preferences.value.classStudentNumberLength;
  const isOpen = canManage && task.lifecycleStatus === 'PUBLISHED';
  const isChain = isChainCheckinTask(task);
  const isRegisterOpen = isOpen && (!isChain || takesTicks(task));

  const [editor, setEditor] = useState({ opening: 0, studentId: '', isShown: false });
  const edited = submissions?.find(({ studentId }) => studentId === editor.studentId);
  const onPress = useLatest(detail.press);
  const onOpen = useLatest(({ studentId }: TaskSubmission) =>
    setEditor({ opening: editor.opening + 1, studentId, isShown: true }),
  );
  const closeEditor = () => setEditor({ ...editor, isShown: false });

  function whyClosed() {
    if (!canManage) return '当前为只读权限，不能登记状态。';
    return isChain ? whyNoTicks(task) : '发布后才可登记状态；结束或提交后停止登记。';
  }

  const saveExport = () =>
    submissions && saveFile(submissionsFile(task, submissions, numberLength), `${task.name}-提交明细.csv`);

  const isPhone = usePhone();
  const buttons = (
    <LifecycleActions task={task} canManage={canManage} actions={actions}>
      <Button
        variant="secondary"
        data-tooltip="导出当前作业已加载的学生状态"
        disabled={!submissions?.length}
        onClick={saveExport}
      >
        <Download />
        导出
      </Button>
    </LifecycleActions>
  );

  return (
    <Sheet aria-label="作业明细">
      <header className="flex flex-wrap items-start gap-x-3 gap-y-2 px-5 py-3 max-md:px-4">
        <div className="min-w-60 flex-1">
          <p className="text-ink-3 text-note">{framing.detailEyebrow}</p>
          <h2 className="flex flex-wrap items-center gap-x-2 font-semibold text-ink text-lead">
            <span className="min-w-0 break-words">{task.name}</span>
            {task.taskType === 'ASSIGNMENT' && (
              <StatusBadge tone={task.assignmentType === 'ELECTRONIC' ? 'info' : 'muted'}>
                {assignmentTypeLabel(task)}
              </StatusBadge>
            )}
          </h2>
          <TaskFacts task={task} />
        </div>
        {!isPhone && <div className="flex flex-wrap items-center gap-2">{buttons}</div>}
        <IconButton label="关闭提交明细" onClick={onClose}>
          <X />
        </IconButton>
      </header>

      <Completion key={submissions ? 'read' : 'unread'} task={task} submissions={submissions} onOpen={onOpen} />

      {load.isError && (
        <SheetPart>
          <ServiceErrorPanel
            compact
            error={load.error}
            fallbackMessage={messageOf(load.error, '暂时无法读取提交明细')}
            onRetry={load.refetch}
          />
        </SheetPart>
      )}
      {!submissions && load.isFetching && (
        <SheetPart role="status" className="py-8 text-center text-ink-3">
          正在读取提交明细…
        </SheetPart>
      )}
      {submissions?.length === 0 && <SheetPart className="py-8 text-center text-ink-3">当前班级还没有学生。</SheetPart>}
      {submissions && submissions.length > 0 && (
        <>
          <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 border-line border-t px-5 py-2 text-note max-md:px-4">
            <p>按学号排列；点击学生方框依次切换完成状态。</p>
            <StateLegend task={task} />
          </div>
          <StudentRegister
            task={task}
            submissions={submissions}
            numberLength={numberLength}
            absences={absences}
            isOpen={isRegisterOpen}
            onPress={onPress}
            onOpen={onOpen}
          />
          {!isRegisterOpen && <p className="border-line border-t px-5 py-2.5 text-note max-md:px-4">{whyClosed()}</p>}
        </>
      )}

      {isPhone && <SheetPart className="flex gap-2 py-3! *:flex-1">{buttons}</SheetPart>}

      {edited && (
        <StudentEditor
          key={editor.opening}
          task={task}
          row={edited}
          isOpen={isOpen}
          open={editor.isShown}
          onClose={closeEditor}
          onSaved={(saved, notice) => {
            detail.show(edited, saved);
            say('good', notice);
            closeEditor();
          }}
          onStale={load.refetch}
        />
      )}
    </Sheet>
  );
}

function TaskFacts({ task }: { task: CheckinTask }) {
  const isOverdue = useIsPast(task.dueAt) && task.taskType === 'ASSIGNMENT';
  const description = descriptionOf(task);
  const facts = [SUBMISSION_MODE_LABELS[task.mode], taskPeriod(task), taskStatusLabel(task), isOverdue && '已截止'];
  return (
    <>
      <p className="text-note">{facts.filter(Boolean).join(' · ')}</p>
      {description && (
        // A holiday's list must not push the register away.
        <p className="mt-0.5 max-h-37.5 overflow-y-auto overscroll-contain whitespace-pre-line break-words text-small print:max-h-none">
          {description}
        </p>
      )}
    </>
  );
}

/** How far the class is, and who is missing: their names lead to them. */
function Completion({
  task,
  submissions,
  onOpen,
}: {
  task: CheckinTask;
  submissions: readonly TaskSubmission[] | undefined;
  onOpen: (row: TaskSubmission) => void;
}) {
  const { submittedCount, studentCount, completionRate } = task.stats;
  const names = namesOf(submissions ?? [], usePrinting() ? 'LAST_DIGITS' : 'WHOLE');
  const open = submissions?.filter((row) => stateOf(task, row) !== 'COMPLETED');
  const toReview = task.enableReview ? (submissions ?? []).filter(({ status }) => status === 'SUBMITTED') : [];
  return (
    <div className="flex flex-wrap border-line border-t">
      <div className="min-w-70 flex-1 px-5 py-3 max-md:px-4 md:max-w-80">
        <p className="text-small">
          <span className="font-semibold text-figure text-ink">{submittedCount}</span> / {studentCount} 名学生已完成 ·
          完成率 {completionRate}%
        </p>
        <div className="mt-1 flex items-center gap-2 text-note">
          <ProgressBar percent={completionRate} label={`完成率 ${completionRate}%`} />
          {completionRate}%
        </div>
      </div>
      <Names title="尚未完成" task={task} rows={open} names={names} onOpen={onOpen} />
      {toReview.length > 0 && <Names title="待批改" task={task} rows={toReview} names={names} onOpen={onOpen} />}
    </div>
  );
}

function Names({
  title,
  task,
  rows,
  names,
  onOpen,
}: {
  title: string;
  task: CheckinTask;
  /** Undefined until they are read. */
  rows: readonly TaskSubmission[] | undefined;
  names: ReadonlyMap<string, string>;
  onOpen: (row: TaskSubmission) => void;
}) {
  const [ruler, box] = useHeightOfOpening();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <div
      role="group"
      aria-label={rows ? `${title} ${rows.length} 人` : title}
      // The browser must not scroll the page after a name that moves up.
      className="min-w-70 flex-1 border-line-strong border-l border-dashed px-5 py-3 [overflow-anchor:none] max-md:border-t max-md:border-l-0 max-md:px-4"
    >
      <p className="font-semibold text-ink text-note">
        {!rows ? title : rows.length > 0 ? `${title}（${rows.length}）` : '全部已完成'}
      </p>
      <div ref={ruler} />
      <div
        ref={box}
        className="mt-1 flex max-h-90 min-h-14 flex-wrap content-start gap-1 overflow-y-auto overscroll-contain pb-2"
      >
        {rows?.map((row) => (
          <button key={row.studentId} type="button" onClick={() => onOpen(row)}>
            <Tag className="gap-1.5 hover:text-ink max-md:h-8">
              <StateDot look={homeworkStatusBadge(stateOf(task, row)).dot} />
              {names.get(row.studentId)}
            </Tag>
          </button>
        ))}
      </div>
    </div>
  );
}

/**
 * The box keeps the height that it has when it is first drawn, for as long as it is as wide: the register below must not
 * move under the pointer while names come and go. One more line of them shows its upper edge. `ruler` has the width alone.
 */
function useHeightOfOpening() {
  const ruler = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => {
      if (!box.current) return;
      box.current.style.height = '';
      box.current.style.height = `${box.current.offsetHeight}px`;
    });
    if (ruler.current) observer.observe(ruler.current);
    return () => observer.disconnect();
  }, []);
  return [ruler, box] as const;
}
