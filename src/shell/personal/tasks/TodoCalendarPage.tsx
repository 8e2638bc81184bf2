import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { lazy } from '#core/lazy.tsx';
import { messageOf } from '#core/request/errors.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useClock } from '#core/time/use-clock.ts';
import type { CalendarEvent } from '../../calendar/calendar-events.ts';
import { calendarSourceKinds } from '../../calendar/calendar-sources.ts';
import { PersonalTodoSection } from './PersonalTodoSection.tsx';
import type { PersonalTaskSyncState } from './personal-tasks.ts';
import { TodoCalendarStrip } from './TodoCalendarStrip.tsx';
import { notKeptText } from './use-personal-tasks.ts';
import { useTodoCalendar } from './use-todo-calendar.ts';

/**
 * The dialog's code is imported when it is first rendered, which the 'unused' state below puts off
 * until someone opens it.
 */
const QuickTodoDialog = lazy(async () => (await import('./QuickTodoDialog.tsx')).QuickTodoDialog);

/** The teacher's todos and the school's events, day by day. */
export default function TodoCalendarPage() {
  const today = useClock(todayIsoDate);
  // Nothing chosen means today, also in a tab that has been open overnight.
  const [chosenDate, setChosenDate] = useState<string | null>(null);
  // With null the page follows the clock: on 2026-09-02 it shows that day, and after midnight
  // 2026-09-03. A chosen 2026-09-05 stays put. The strip's handler stores null again when today is
  // picked, so that going back to today resumes the following.
  const selectedDate = chosenDate ?? today;
  // 'unused' renders no dialog at all. 'closed' keeps it mounted but shut, because the unfinished
  // draft lives in its state and would be lost if it were unmounted.
  const [dialog, setDialog] = useState<'unused' | 'open' | 'closed'>('unused');
  const { strip, calendar, events, scope, todos } = useTodoCalendar(selectedDate, calendarSourceKinds);
  // sync and hasDrafts together choose the header buttons: 'local' offers to submit, 'error' with
  // drafts offers to submit again, and 'error' without drafts offers to read again, as there is
  // nothing to send. The loading and failure panels replace the list only while there are no
  // tasks, so a reload doesn't hide those already shown.
  const { sync, failure, hasDrafts, isKept, section } = todos;
  const classes = useClasses();

  function readAgain() {
    void calendar.refetch();
    if (!hasDrafts) void todos.list.load();
  }

  return (
    <PageShell
      header={
        <>
          <p className="text-ink-3 text-note max-md:mt-4 max-md:-mb-4 max-md:px-4">待办与日程</p>
          <PageHeader
            title="待办日历"
            description="个人待办与学校日程按日查看；与工作台首页保持一致。"
            actions={
              <>
                {calendar.isLoadingError || (sync === 'error' && !hasDrafts) ? (
                  <Button variant="secondary" onClick={readAgain}>
                    重试
                  </Button>
                ) : null}
                {sync === 'local' || (sync === 'error' && hasDrafts) ? (
                  <Button variant="secondary" onClick={() => todos.list.submit('todo-calendar-submit')}>
                    {sync === 'local' ? '提交云端' : '重试提交'}
                  </Button>
                ) : null}
                <Button onClick={() => setDialog('open')}>
                  <Plus />
                  新建待办
                </Button>
              </>
            }
          />
        </>
      }
    >
      <SyncLine sync={sync} isKept={isKept} failure={failure} />
      <div className="grid items-start gap-4 max-md:gap-2 lg:grid-cols-[360px_minmax(0,1fr)]">
        <Sheet className="px-5 pt-4 pb-6 max-md:px-4">
          <TodoCalendarStrip {...strip} onSelectDate={(date) => setChosenDate(date === today ? null : date)} />
          {calendar.isFetching ? (
            // Within the sheet's edge, so that nothing moves from week to week.
            <p role="status" className="-mb-5 flex h-5 items-center gap-1.5 text-ink-3 text-note">
              <Spinner />
              正在加载日历来源…
            </p>
          ) : null}
          {calendar.isLoadingError ? (
            <p role="alert" className="mt-2 text-bad text-note">
              {messageOf(calendar.error, '日历来源暂时无法读取')}
            </p>
          ) : null}
        </Sheet>
        <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
          <Sheet>
            <SheetHead title={`${scope.label}待办`} />
            <SheetPart>
              {sync === 'loading' && todos.tasks.length === 0 ? (
                <StatusPanel compact tone="loading" title="正在加载个人待办…" />
              ) : failure && todos.tasks.length === 0 ? (
                <StatusPanel compact tone="error" title={failure} />
              ) : (
                <>
                  <PersonalTodoSection
                    {...section}
                    today={today}
                    inlineCreate={false}
                    onCreate={() => setDialog('open')}
                  />
                  {section.tasks.length === 0 ? <p className="text-ink-3 text-small">这一天没有未完成待办。</p> : null}
                </>
              )}
            </SheetPart>
          </Sheet>
          <Sheet>
            <SheetHead title={`${selectedDate} 日程`} />
            <SheetPart>{calendar.data ? <DayEvents events={events} /> : <p className="text-ink-3">—</p>}</SheetPart>
          </Sheet>
        </div>
      </div>
      {dialog !== 'unused' ? (
        <QuickTodoDialog
          open={dialog === 'open'}
          onOpenChange={(open) => setDialog(open ? 'open' : 'closed')}
          defaultDate={today}
          classes={classes.data ?? []}
          onCreate={todos.create}
        />
      ) : null}
    </PageShell>
  );
}

function SyncLine({ sync, isKept, failure }: { sync: PersonalTaskSyncState; isKept: boolean; failure: string }) {
  // Handled first because it is an alert, not a status, and may need a second line. It also
  // narrows sync, so that the table below needs only the other four states.
  if (sync === 'error') {
    return (
      <p role="alert" className="text-bad text-small max-md:px-4">
        {failure || '个人待办暂未提交，本地内容已保留。'}
        {isKept ? null : <span className="block">{notKeptText}</span>}
      </p>
    );
  }
  // 'loading' and 'synced' have empty texts and so render nothing, not even an empty status line.
  const text = {
    local: isKept ? '任务已保存在当前设备，点击“提交云端”后才会同步到其他设备。' : notKeptText,
    saving: '正在提交个人待办到云端…',
    loading: '',
    synced: '',
  }[sync];
  return text ? (
    <p role="status" className="text-small max-md:px-4">
      {text}
    </p>
  ) : null;
}

/**
 * Rendered only once calendar data is there, so an empty list means a day without events and not
 * one still loading.
 */
function DayEvents({ events }: { events: readonly CalendarEvent[] }) {
  if (events.length === 0) return <p className="text-ink-3 text-small">这一天没有已启用的学校日程。</p>;
  // The time is cut out of the text as written, with no change of time zone: "2026-09-02T08:30:00"
  // shows 08:30. An event without startsAt shows neither a time nor the all-day label.
  return (
    <ul className="flex flex-col gap-2">
      {events.map((event) => (
        <li key={event.id} className="flex justify-between gap-3">
          <span className="font-semibold text-ink">{event.title}</span>
          {event.startsAt ? (
            <span className="shrink-0 text-ink-3">{event.isAllDay ? '全天' : event.startsAt.slice(11, 16)}</span>
          ) : null}
        </li>
      ))}
    </ul>
  );
}
