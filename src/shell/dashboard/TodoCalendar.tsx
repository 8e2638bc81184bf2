import { useState } from 'react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { lazy } from '#core/lazy.tsx';
import { messageOf } from '#core/request/errors.ts';
import { managesSchool, useSession } from '#core/session/session.ts';
import { addCalendarDays } from '#core/time/school-dates.ts';
import { type CalendarEvent, unavailableCalendarSources } from '../calendar/calendar-events.ts';
import { calendarSourceStyles } from '../calendar/calendar-sources.ts';
import { PersonalTodoSection } from '../personal/tasks/PersonalTodoSection.tsx';
import { defaultTaskCategory, newPersonalTaskId, type PersonalTask } from '../personal/tasks/personal-task.ts';
import { TodoCalendarStrip } from '../personal/tasks/TodoCalendarStrip.tsx';
import { notKeptText, type usePersonalTasks } from '../personal/tasks/use-personal-tasks.ts';
import { useTodoCalendar } from '../personal/tasks/use-todo-calendar.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { usePreference } from '../preferences/use-preference.ts';
import { Reminders, RemindersLoading, TasksFailure } from './Reminders.tsx';
import type { ClassDay } from './use-class-day.ts';
import { buildWorkbenchReminders } from './workbench-reminders.ts';

const PersonalTaskEditDialog = lazy(
  async () => (await import('../personal/tasks/PersonalTaskEditDialog.tsx')).PersonalTaskEditDialog,
);

/**
 * Further events are only counted in the link under the list: six events give four rows and a link
 * that names 2 more.
 */
const MOST_EVENTS = 4;
/**
 * Each part brings its own line at the top, so a part that is not drawn leaves no stray line
 * behind.
 */
const part = 'border-line border-t px-4 py-3';

/** One sheet for the day: the calendar, what is on, what the teacher has to do, and what the workbench has noticed. */
export function TodoCalendar({
  day,
  ownerId,
  today,
  selectedDate,
  onSelectDate,
}: {
  day: ClassDay;
  ownerId: OwnerId;
  today: string;
  selectedDate: string;
  onSelectDate: (date: string) => void;
}) {
  const [editing, setEditing] = useState<PersonalTask | null>(null);
  const { value: enabled } = usePreference(ownerId, 'personal.dashboard.calendarSources');
  const { strip, calendar, sources, events, todos } = useTodoCalendar(selectedDate, enabled);
  const { section } = todos;

  const { classes, selectedClass, attendance, tasks, exams } = day;
  // Counts are passed only once attendance has been counted; otherwise they stay undefined, which
  // is not the same as zero. Whoever does not manage the school is told that they have not joined
  // a class, instead of being asked to create one. useSession is a hook even inside this argument,
  // so the call has to run at every render and not under a condition.
  const reminders = buildWorkbenchReminders({
    classes: day.listed,
    selectedClass,
    tasks: tasks.data,
    counts: attendance.kind === 'counted' ? attendance.counts : undefined,
    exams: exams.data?.exams,
    date: selectedDate,
    isAddedByOthers: !managesSchool(useSession()),
  });
  // A list already in day.listed counts as loaded, even while the query for the classes is
  // pending. This only shows while there are no reminders, because existing ones are drawn first.
  const isLoading = (classes.isPending && !day.listed) || tasks.isLoading;

  const quickAdd = (title: string) =>
    todos.create({
      id: newPersonalTaskId(),
      title,
      dueOn: addCalendarDays(today, 1),
      priority: 'P2',
      category: defaultTaskCategory,
      classId: selectedClass?.id ?? null,
      className: selectedClass?.name ?? null,
      remark: null,
      attachments: [],
    });

  return (
    <Sheet className="[&>header]:px-4">
      <SheetHead
        title="待办日历"
        count={
          todos.isRead && (
            <StatusBadge>{section.tasks.length + section.pendingTasks.length + reminders.length} 项</StatusBadge>
          )
        }
      >
        {selectedDate === today ? null : (
          <Button variant="ghost" size="sm" onClick={() => onSelectDate(today)}>
            回到今天
          </Button>
        )}
        <Link to="/tools/calendar" className="text-primary text-small hover:text-primary-strong">
          总设置
        </Link>
      </SheetHead>
      <SyncBanner todos={todos} />
      <div className="px-4 pb-3">
        <TodoCalendarStrip {...strip} onSelectDate={onSelectDate} />
        <CalendarStatus
          error={calendar.isLoadingError && calendar.error}
          onRetry={calendar.refetch}
          isLoading={calendar.isPending}
          missing={unavailableCalendarSources(sources, enabled).map((kind) => calendarSourceStyles[kind].label)}
        />
      </div>
      <DayEvents events={events} />
      <div className={part}>
        <PersonalTodoSection
          {...section}
          today={today}
          notice={todos.isRead ? undefined : todos.sync === 'loading' ? <TextSkeleton lines={2} /> : '—'}
          onCreate={quickAdd}
          onOpen={setEditing}
        />
      </div>
      {reminders.length > 0 || isLoading || tasks.isLoadingError ? (
        <div className={part}>
          {reminders.length > 0 ? (
            <Reminders reminders={reminders} />
          ) : isLoading ? (
            <RemindersLoading />
          ) : (
            <TasksFailure error={tasks.error} onRetry={day.reloadClass} />
          )}
        </div>
      ) : null}
      {editing ? (
        <PersonalTaskEditDialog
          task={editing}
          onClose={() => setEditing(null)}
          onSave={(id, changes) => todos.list.edit(id, changes)}
        />
      ) : null}
    </Sheet>
  );
}

/**
 * The arrow drops the click event, so that a handler passed down as it is, such as
 * calendar.refetch, does not receive it as an argument.
 */
const SmallButton = ({ onClick, children }: { onClick: () => void; children: string }) => (
  <Button variant="secondary" size="sm" onClick={() => onClick()}>
    {children}
  </Button>
);

/** Where the todos are kept, as long as that is not everywhere. */
function SyncBanner({ todos }: { todos: ReturnType<typeof usePersonalTasks> }) {
  const { sync, isRead, hasDrafts, failure, isKept, list } = todos;
  // Serves both the first sending from the local state and the retry after an error, so a retry
  // with drafts sends them instead of reading again.
  const submit = () => list.submit('personal-task-submit');
  if (sync === 'error') {
    const [title, description] = hasDrafts
      ? ['个人待办暂未提交', isKept ? '当前设备仍保留本地草稿；点击重试提交后才会写入云端。' : notKeptText]
      : [isRead ? '个人待办未能更新' : '个人待办暂时无法读取', failure];
    return (
      <StatusPanel
        compact
        tone="error"
        className="mx-4 mb-3"
        title={title}
        description={description}
        action={
          hasDrafts ? (
            <SmallButton onClick={submit}>重试提交</SmallButton>
          ) : (
            <SmallButton onClick={() => list.load()}>重试</SmallButton>
          )
        }
      />
    );
  }
  if (sync !== 'local' && sync !== 'saving') return null;
  return (
    <div
      role="status"
      className="mx-4 mb-3 flex items-center justify-between gap-3 rounded-control bg-warn-soft px-3 py-2 text-ink-2 text-note"
    >
      {sync === 'saving'
        ? '正在提交个人待办到云端…'
        : isKept
          ? '任务已保存在当前设备，点击提交后同步到云端。'
          : notKeptText}
      {sync === 'local' ? <SmallButton onClick={submit}>提交云端</SmallButton> : null}
    </div>
  );
}

function CalendarStatus({
  error,
  onRetry,
  isLoading,
  missing,
}: {
  /**
   * May also be false, as the caller passes the error only when the first load failed; that is why
   * it is tested for truth and not against null.
   */
  error: unknown;
  onRetry: () => void;
  isLoading: boolean;
  /**
   * Labels ready for display, not the kinds of the sources.
   */
  missing: string[];
}) {
  if (error) {
    return (
      <StatusPanel
        compact
        tone="error"
        className="mt-2"
        title="日历来源暂时无法读取"
        description={`${messageOf(error, '日历来源暂时无法读取')}；个人待办与工作台提醒仍可使用。`}
        action={<SmallButton onClick={onRetry}>重试</SmallButton>}
      />
    );
  }
  // Missing sources are named only after loading has ended, because until then it is not known
  // which of them will answer.
  if (isLoading) return <p className="mt-2 text-ink-3 text-note">正在同步日历来源…</p>;
  if (missing.length === 0) return null;
  return <p className="mt-2 text-note text-warn">部分来源不可用：{missing.join('、')}。 其他来源仍正常显示。</p>;
}

function DayEvents({ events }: { events: readonly CalendarEvent[] }) {
  // Without events the whole part goes, heading and line included, so a quiet day takes no room.
  if (events.length === 0) return null;
  return (
    <section aria-labelledby="day-events" className={part}>
      <header className="flex items-center justify-between text-small">
        <h3 id="day-events" className="font-semibold text-ink">
          当日日程
        </h3>
        <span className="text-ink-3 text-note">{events.length} 项</span>
      </header>
      <ul className="mt-1">
        {events.slice(0, MOST_EVENTS).map(({ id, source, title }) => (
          <li key={id} className="flex items-center gap-2 py-0.5">
            <span
              aria-hidden="true"
              className="size-2 shrink-0 rounded-full"
              style={{ backgroundColor: calendarSourceStyles[source].color }}
            />
            <span className="min-w-0 flex-1 truncate text-ink">{title}</span>
            <span className="shrink-0 text-ink-3 text-note">{calendarSourceStyles[source].label}</span>
          </li>
        ))}
      </ul>
      {events.length > MOST_EVENTS ? (
        <Link to="/tools/calendar" className="text-note text-primary">
          查看其余 {events.length - MOST_EVENTS} 项
        </Link>
      ) : null}
    </section>
  );
}
