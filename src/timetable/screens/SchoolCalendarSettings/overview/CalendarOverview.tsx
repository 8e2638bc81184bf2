import { CalendarDays, ChevronLeft, ChevronRight, Plus, RefreshCw, Settings2 } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { DatePicker } from '#core/kit/DatePicker.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { managesSchool, useSession } from '#core/session/session.ts';
import { addCalendarMonths, formatCalendarDate } from '#core/time/school-dates.ts';
import { eventsOnDay } from '#shell/calendar/calendar-events.ts';
import { type CalendarSourceKind, isSchoolCalendarSource } from '#shell/calendar/calendar-sources.ts';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import { CalendarSettingsSheet } from './CalendarSettingsSheet.tsx';
import { CalendarSourceToggles } from './CalendarSourceToggles.tsx';
import { MonthGrid } from './MonthGrid.tsx';
import { type EventDraft, SchoolEventDialog } from './SchoolEventDialog.tsx';
import { SelectedDayAgenda } from './SelectedDayAgenda.tsx';
import { useCalendarOverview } from './use-calendar-overview.ts';
import { useCalendarSources } from './use-calendar-sources.ts';

/** A Date of local midnight, as the date picker wants it. */
const dateOf = (day: string) => new Date(`${day}T00:00:00`);

export function CalendarOverview({ ownerId }: { ownerId: OwnerId }) {
  const overview = useCalendarOverview();
  const { today, selectedDate, selectDate, month, results, isSaving, failure } = overview;
  const choice = useCalendarSources(ownerId);
  const canChange = managesSchool(useSession());
  const [openPart, setOpenPart] = useState<'event' | 'settings' | null>(null);
  const [draft, setDraft] = useState<Partial<EventDraft>>({});
  const newEvent = { title: '', date: selectedDate, ...draft };

  function select(date: string) {
    selectDate(date);
    setDraft({ title: newEvent.title });
  }

  function showMonth(count: number) {
    const { year, monthIndex } = addCalendarMonths(month, count);
    select(formatCalendarDate(year, monthIndex, 1));
  }

  function startEvent() {
    overview.forgetFailure();
    setOpenPart('event');
  }

  async function createEvent() {
    if (!(await overview.createEvent(newEvent.title.trim(), newEvent.date))) return;
    setDraft({ ...draft, title: '' });
    setOpenPart(null);
  }

  const sources: readonly CalendarSourceKind[] = choice.sources.filter(isSchoolCalendarSource);
  const events = results.filter(({ source }) => sources.includes(source)).flatMap((result) => result.events);
  const agenda = (
    <SelectedDayAgenda
      date={selectedDate}
      events={eventsOnDay(results, selectedDate, sources)}
      isLoading={overview.isFirstLoad}
    />
  );
  const toggles = <CalendarSourceToggles choice={choice} results={results} />;
  return (
    <>
      {failure ? (
        <p role="alert" className="mb-3 text-bad text-small max-md:px-4">
          {failure.replace(/。$/, '')}。工作台个人待办不受影响。
        </p>
      ) : null}
      <Sheet>
        <header className="flex flex-wrap items-center gap-x-3 gap-y-2 px-5 py-2.5 max-md:px-4">
          <CalendarDays className="size-5 text-nav-ink" />
          <div className="min-w-0">
            <h2 className="font-semibold text-ink text-lead">统一日历</h2>
            <p className="text-ink-3 text-note">工作台待办日历的显示总设置</p>
          </div>
          <div className="ml-auto flex flex-wrap gap-2">
            <Button
              variant="ghost"
              aria-label="刷新日历"
              loading={overview.isLoading}
              loadingText="刷新"
              onClick={overview.reload}
            >
              <RefreshCw />
              刷新
            </Button>
            <Button variant="secondary" onClick={() => setOpenPart('settings')}>
              <Settings2 />
              总设置
            </Button>
            {canChange ? (
              <Button onClick={startEvent}>
                <Plus />
                创建日程
              </Button>
            ) : null}
          </div>
        </header>
        <div className="grid border-line border-t xl:grid-cols-[312px_minmax(0,1fr)]">
          <div className="border-line border-r max-xl:hidden *:border-line *:border-b *:px-4 *:py-4">
            <DatePicker
              mondayFirst
              selected={dateOf(selectedDate)}
              month={new Date(month.year, month.monthIndex, 1)}
              onSelect={(day) => select(localDateString(day))}
              onMonthChange={(day) => select(localDateString(day))}
              className="box-content"
            />
            <div>{toggles}</div>
            <div>{agenda}</div>
          </div>
          <div className="flex min-w-0 flex-col">
            <div className="flex items-center gap-1 px-4 py-2.5">
              <Button variant="secondary" size="sm" onClick={() => select(today)}>
                今天
              </Button>
              <IconButton label="上个月" size="icon-sm" onClick={() => showMonth(-1)}>
                <ChevronLeft />
              </IconButton>
              <IconButton label="下个月" size="icon-sm" onClick={() => showMonth(1)}>
                <ChevronRight />
              </IconButton>
              <h3 className="ml-1 font-semibold text-ink">
                {month.year}年{month.monthIndex + 1}月
              </h3>
              <StatusBadge className="ml-auto">月</StatusBadge>
            </div>
            <MonthGrid
              month={month}
              events={events}
              today={today}
              selectedDate={selectedDate}
              isLoading={overview.isFirstLoad}
              onSelect={select}
            />
            <div className="border-line border-t px-4 py-4 xl:hidden">{agenda}</div>
          </div>
        </div>
      </Sheet>
      <SchoolEventDialog
        open={openPart === 'event'}
        draft={newEvent}
        isSaving={isSaving}
        message={overview.saveFailure}
        onChange={setDraft}
        onSave={createEvent}
        onClose={() => setOpenPart(null)}
      />
      <CalendarSettingsSheet
        open={openPart === 'settings'}
        canChange={canChange}
        subscription={overview.subscription}
        isSaving={isSaving}
        message={overview.feedFailure}
        onSave={overview.saveFeed}
        onSync={overview.syncFeed}
        onClose={() => setOpenPart(null)}
      >
        {toggles}
      </CalendarSettingsSheet>
    </>
  );
}
