/*
 * Shows the check-ins of one class: a class picker, a list of tasks and the details of the
 * selected one. The class comes from useTaskClass, and its id feeds useChainCheckin, whose result
 * holds tasks, selection and loading state for both the list and the detail pane. Messages from
 * loading, creating and the detail pane go through one shared line above the content. Demo builds
 * and guests get a static panel instead.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { HubActions } from '#core/kit/HubFrame.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { chainModeLabels, chainStatusLabel, isChainOpen } from '../../../model/chain-rows.ts';
import { formatTaskTime } from '../../../model/task-labels.ts';
import { EarlierTasks } from '../../../parts/EarlierTasks.tsx';
import { MessageLine } from '../../../parts/MessageLine.tsx';
import { NoTaskAccess } from '../../../parts/NoTaskAccess.tsx';
import { useMessage } from '../../../parts/use-message.ts';
import { useTaskClass } from '../../../parts/use-task-class.ts';
import { ChainDetail } from './ChainDetail.tsx';
import { CreateChainDialog } from './CreateChainDialog.tsx';
import { type ChainCheckin, useChainCheckin } from './use-chain-checkin.ts';

/** A quick collection: every student of the class confirms something, and the teacher sees who is missing. */
export function ChainCheckinPage() {
  // The check sits in a component of its own so that the hooks in ChainCheckins, which deal with
  // classes and tasks, don't run at all in a preview.
  if (isDemoBuild || isGuestPreview()) {
    return (
      <StatusPanel
        title="打卡预览"
        description="发布后按当前班级名册显示学生记录；名单确认可点击卡片登记，文字和图片任务由学生提交。"
      />
    );
  }
  return <ChainCheckins />;
}

function ChainCheckins() {
  const { load: classLoad, classes, currentClass, closedClass, openClass } = useTaskClass();
  // Empty while no class is selected. The picker then shows its placeholder option, whose value is
  // also empty, and the refresh button is disabled.
  const classId = currentClass?.id ?? '';
  const className = currentClass?.name ?? '当前班级';
  // Any other access, or no current class, counts as not managing: creating is disabled here, and
  // the detail pane blocks ticking.
  const canManage = currentClass?.access === 'MANAGE';
  const [message, say] = useMessage();
  const chain = useChainCheckin(classId, say);
  const { tasks, task, list } = chain;
  // Belongs to the task list, unlike classLoad above, which belongs to the classes. The two fail
  // and retry separately.
  const { load } = list;
  const [isCreating, setCreating] = useState(false);
  // Built once and placed in one of two spots: among the hub actions when there are tasks, or
  // inside the panel that says there are none. The conditions exclude each other, so the button
  // isn't shown twice.
  const create = (
    <Button
      disabled={!canManage}
      onClick={() => {
        // Clears the last message, so that an old success or failure isn't left standing behind
        // the new dialog.
        say(null);
        setCreating(true);
      }}
    >
      <Plus />
      新建打卡
    </Button>
  );

  // Picks the one panel that fits, and the order of the checks carries meaning: problems with the
  // classes come before problems with the tasks, since without a class there is nothing to read
  // tasks for.
  function content() {
    if (classLoad.isError) {
      return (
        <ServiceErrorPanel error={classLoad.error} fallbackMessage="暂时无法读取教师班级" onRetry={classLoad.refetch} />
      );
    }
    if (closedClass) return <NoTaskAccess of={closedClass} />;
    // An empty list alone isn't enough, as it may also mean that the classes are still loading.
    // Only a finished load proves there are none.
    if (classLoad.isSuccess && classes.length === 0) {
      return <StatusPanel title="暂无可管理班级" description="请先创建班级，或由班主任授予任务权限。" />;
    }
    // A failed refresh replaces the content just when there is nothing to show. With 5 tasks
    // already listed, those 5 stay on screen.
    if (load.isError && tasks.length === 0) {
      return <ServiceErrorPanel error={load.error} fallbackMessage="暂时无法读取打卡" onRetry={load.refetch} />;
    }
    // Has to come before the empty check below, or a list that hasn't been read yet would be
    // announced as having no check-ins.
    if (!list.isRead) return <StatusPanel tone="loading" title="正在读取打卡" description="正在同步班级与打卡记录。" />;
    // Earlier check-ins may still exist although this list is empty, so the panel offers them next
    // to the create button.
    if (tasks.length === 0) {
      return (
        <StatusPanel
          title="还没有打卡"
          description={`${className} 的打卡任务会显示在这里。新建后会自动使用当前有效班级名册。`}
          action={
            <>
              {create}
              {list.hasEarlier && <EarlierTasks list={list} label="查看更早的打卡" />}
            </>
          }
        />
      );
    }
    // The detail pane is keyed by task id and chain.opening. A change of either remounts it, which
    // resets its filter and search instead of carrying them into another task.
    return (
      <div className="@container">
        <div className="grid items-start gap-4 max-md:gap-2 @min-[900px]:grid-cols-[280px_minmax(0,1fr)]">
          <ChainList chain={chain} className={className} />
          {task && (
            <ChainDetail
              key={`${task.id} ${chain.opening}`}
              chain={chain}
              task={task}
              className={currentClass?.name ?? '班级'}
              canManage={canManage}
              say={say}
            />
          )}
        </div>
      </div>
    );
  }

  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      {tasks.length > 0 && <HubActions>{create}</HubActions>}
      <header className="flex flex-wrap items-end justify-between gap-x-4 gap-y-2 max-md:px-4">
        <div>
          <p className="text-ink-3 text-note">班级打卡</p>
          <h2 className="font-semibold text-ink text-lead">打卡</h2>
          <p className="text-small">按班级名册收集作业、回执和确认，学生身份自动匹配。</p>
        </div>
        <div className="flex gap-2 max-md:w-full">
          <Select
            aria-label="选择班级"
            value={classId}
            disabled={classes.length === 0}
            onChange={(event) => openClass(event.target.value)}
            className="w-52 max-md:flex-1"
          >
            {!currentClass && (
              <option value="">
                {classLoad.isLoading ? '正在加载…' : classes.length > 0 ? '请选择班级' : '暂无可管理班级'}
              </option>
            )}
            {classes.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </Select>
          <IconButton
            variant="secondary"
            label="刷新"
            disabled={!classId || load.isFetching}
            onClick={() => void chain.reload()}
          >
            <RefreshCw />
          </IconButton>
        </div>
      </header>
      <MessageLine message={message} />
      {content()}
      <CreateChainDialog
        classId={classId}
        open={isCreating}
        onClose={() => setCreating(false)}
        onCreated={(made) => {
          // Opening isn't awaited, so the success message can appear before the new check-in has
          // finished loading.
          void chain.open(made);
          say('good', '打卡已发布，学生名单已准备完成。');
        }}
      />
    </div>
  );
}

/**
 * Keeps no state of its own: the selection comes from the chain, and a press goes back through
 * select. That way the highlighted entry and the detail pane follow the same task.
 */
function ChainList({
  chain: { tasks, task: current, select, list },
  className,
}: {
  chain: ChainCheckin;
  className: string;
}) {
  return (
    <Sheet aria-label="我的打卡">
      <SheetHead title="我的打卡" count={`${tasks.length} 项 · ${className}`} />
      <ul className="max-h-90 overflow-y-auto overscroll-contain @min-[900px]:max-h-none">
        {tasks.map((task) => (
          <li key={task.id} className="border-line border-t">
            <button
              type="button"
              aria-current={task.id === current?.id}
              onClick={() => select(task.id)}
              className={classNames(
                'w-full px-5 py-2.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
                task.id === current?.id
                  ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]'
                  : 'hover:bg-sunken',
              )}
            >
              <span className="flex items-start gap-2">
                <span className="min-w-0 flex-1 break-words font-semibold text-ink">{task.name}</span>
                <StatusBadge tone={isChainOpen(task) ? 'success' : 'muted'} className="mt-px">
                  {chainStatusLabel(task)}
                </StatusBadge>
              </span>
              <span className="flex justify-between gap-2 text-note">
                <span>
                  {chainModeLabels[task.mode]?.label ?? '打卡'} · 截止 {formatTaskTime(task.dueAt)}
                </span>
                <span className="shrink-0">
                  {task.stats.submittedCount}/{task.stats.studentCount} 已填
                </span>
              </span>
            </button>
          </li>
        ))}
        {list.hasEarlier && (
          <li className="border-line border-t px-5 py-2.5 max-md:px-4">
            <EarlierTasks list={list} label="查看更早的打卡" />
          </li>
        )}
      </ul>
    </Sheet>
  );
}
