/*
 * Puts together the task board of the current class. The class id feeds `useClassTasks`, whose
 * selected task feeds `useTaskDetail`, and the task that comes out goes to both the detail panel
 * and its own row in the list. Status messages from these hooks, the dialog and the panels share
 * one `say` and one message line. In a demo build the list shows preview entries, and selecting or
 * removing one just answers with a message.
 */
import { Plus } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { HubActions } from '#core/kit/HubFrame.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { lazy } from '#core/lazy.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useLatest } from '#core/use-latest.ts';
import { EarlierTasks } from '../../../parts/EarlierTasks.tsx';
import { MessageLine } from '../../../parts/MessageLine.tsx';
import { NoTaskAccess } from '../../../parts/NoTaskAccess.tsx';
import { useMessage } from '../../../parts/use-message.ts';
import { useTaskClass } from '../../../parts/use-task-class.ts';
import type { TaskBoardFraming } from '../framing.ts';
import { useTodayAbsences } from '../register/use-today-absences.ts';
import { ClassBar } from './ClassBar.tsx';
import { NoTaskChosen, TaskDetailPanel } from './TaskDetailPanel.tsx';
import { TaskListPanel } from './TaskListPanel.tsx';
import { previewEntries, toEntry } from './task-entries.ts';
import { useClassTasks } from './use-class-tasks.ts';
import { useTaskActions } from './use-task-actions.ts';
import { useTaskDetail } from './use-task-detail.ts';

/**
 * The import is unwrapped to the named component, because the loader is handed the component
 * itself and not a module with a default export.
 */
const CreateTaskDialog = lazy(async () => (await import('../create/CreateTaskDialog.tsx')).CreateTaskDialog);
const CollaboratorPanel = lazy(async () => (await import('./CollaboratorPanel.tsx')).CollaboratorPanel);

/** The tasks of a class: a list, the students of the one that is looked at, and what can be done with it. */
export function TasksBoard({ framing }: { framing: TaskBoardFraming }) {
  // `closedClass` replaces the list and the detail with the notice that there is no access.
  const { load: classLoad, classes, currentClass, closedClass, openClass } = useTaskClass();
  // Empty as long as no class is current, so the hooks below can still be called on every render.
  const classId = currentClass?.id ?? '';
  const [message, say] = useMessage();
  const board = useClassTasks(classId);
  const detail = useTaskDetail(board.selected, say);
  const actions = useTaskActions(classId, board, say);
  const absences = useTodayAbsences(classId);
  // Holds the id of a class and not a flag, so the panel belongs to the class it was opened for.
  // Opened in 'c1', it disappears on a change to 'c2' and is back on a return to 'c1', unless it
  // was closed.
  const [delegatingIn, setDelegatingIn] = useState('');
  const dialogs = useDialogs<'create'>();

  // Just the first read counts as reading. A later refetch leaves the rows in place instead of
  // swapping them for the loading line.
  const isReading = board.list.load.isLoading && !board.list.isRead;
  // With a list already read, an error shows its panel above and the board stays usable. The board
  // is hidden only when there is nothing read to fall back on.
  const hasFailed = (classLoad.isError || board.list.load.isError) && !board.list.isRead;
  const canManage = currentClass?.access === 'MANAGE';
  // The check for '' is needed because `classId` is '' too while there is no class, and the two
  // would otherwise match.
  const isDelegating = delegatingIn !== '' && delegatingIn === classId;
  const entries = useMemo(
    () => (isDemoBuild ? previewEntries(board.filter) : board.shown.map(toEntry)),
    [board.filter, board.shown],
  );
  // The listed task with its stats counted anew from the students. Its id is the key of the detail
  // panel, so another task starts that panel with fresh state.
  const { task } = detail;
  // The list counts what is on its way, too, once the register has shown it: it may be long.
  const countedTask = useDeferredValue(task);
  // Replaces one entry and passes the others on as the same objects, which lets their memoized
  // rows skip drawing. If the task is not among the entries, nothing is replaced.
  const counted = useMemo(
    () => entries.map((entry) => (countedTask?.id === entry.id ? toEntry(countedTask) : entry)),
    [entries, countedTask],
  );

  // The row gives just an id, while deleting needs the whole task for its version and name. An id
  // that has left the shown list is ignored.
  const remove = useLatest((taskId: string) => {
    if (isDemoBuild) return say('good', '预览模式不执行删除。');
    const removed = board.shown.find(({ id }) => id === taskId);
    if (removed) actions.remove(removed);
  });

  const select = useLatest((taskId: string) => {
    if (isDemoBuild) return say('good', '预览任务详情尚未接入真实提交数据。');
    board.select(taskId);
    // Choosing the open task again leaves its id as it was, and so would read nothing by itself.
    // This makes a second click a refresh. `board.selected` is still the one from before the
    // click.
    if (taskId === board.selected?.id) void detail.load.refetch();
  });
  // The board makes a new `changeFilter` on each render, which would defeat the `memo` around the
  // list panel.
  const changeFilter = useLatest(board.changeFilter);

  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      <HubActions>
        <Button
          disabled={!isDemoBuild && !classes.some(({ access }) => access === 'MANAGE')}
          onClick={() => {
            // The dialog is given the same message as the page, so an old one would show up inside
            // it.
            say(null);
            dialogs.show('create');
          }}
        >
          <Plus />
          {framing.createLabel}
        </Button>
      </HubActions>

      {!isDemoBuild && (
        <ClassBar
          classes={classes}
          current={currentClass}
          isLoading={classLoad.isLoading || isReading}
          isDelegating={isDelegating}
          onChoose={openClass}
          onDelegate={() => setDelegatingIn(isDelegating ? '' : classId)}
          onRefresh={() => {
            void board.list.load.refetch();
            // Without a task the detail has an empty id and there are no students to read.
            if (task) void detail.load.refetch();
          }}
        />
      )}
      <MessageLine message={message} />
      {classLoad.isError && (
        <ServiceErrorPanel error={classLoad.error} fallbackMessage="暂时无法读取教师班级" onRetry={classLoad.refetch} />
      )}
      {board.list.load.isError && (
        <ServiceErrorPanel
          compact
          error={board.list.load.error}
          fallbackMessage="暂时无法读取任务"
          onRetry={board.list.load.refetch}
        />
      )}
      {isDelegating && <CollaboratorPanel classId={classId} say={say} onClose={() => setDelegatingIn('')} />}

      {closedClass && <NoTaskAccess of={closedClass} />}
      {!hasFailed && !closedClass && (
        <div className="@container">
          <div className="grid items-start gap-4 max-md:gap-2 @min-[900px]:grid-cols-[280px_minmax(0,1fr)]">
            <div className="flex flex-col md:@max-[900px]:max-h-90 @min-[900px]:sticky @min-[900px]:top-[calc(var(--top-bar)+16px)] @min-[900px]:max-h-[calc(100dvh-var(--top-bar)-32px)]">
              <TaskListPanel
                entries={counted}
                isLoading={!isDemoBuild && (classLoad.isLoading || isReading)}
                filter={board.filter}
                onFilter={changeFilter}
                currentId={board.selected?.id}
                onSelect={select}
                onRemove={canManage || isDemoBuild ? remove : undefined}
                more={board.hasEarlier && <EarlierTasks list={board.list} label="查看更早的作业与任务" />}
              />
            </div>
            {task ? (
              <TaskDetailPanel
                key={task.id}
                task={task}
                detail={detail}
                framing={framing}
                absences={absences}
                canManage={canManage}
                actions={actions}
                say={say}
                onClose={board.close}
              />
            ) : (
              <NoTaskChosen framing={framing} />
            )}
          </div>
        </div>
      )}

      {dialogs.openings.create && (
        <CreateTaskDialog
          framing={framing}
          classes={classes.filter(({ access }) => access === 'MANAGE')}
          classId={canManage ? classId : ''}
          open={dialogs.open === 'create'}
          onClose={dialogs.close}
          message={message}
          say={say}
        />
      )}
    </div>
  );
}
