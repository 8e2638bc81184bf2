import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { lazy } from '#core/lazy.tsx';
import { addCalendarDays, calendarDaysBetween } from '#core/school-dates.ts';
import { useClock } from '#core/use-clock.ts';
import { defaultPeriodLabel } from '../../model/periods.ts';
import { blankPersonalTimetableEntry } from '../../model/personal-course-draft.ts';
import { personalOccurrencesOn } from '../../model/personal-day.ts';
import { periodIndexForEntry } from '../../model/personal-entry-look.ts';
import { lessonInPicture, type TimetablePicture } from '../../model/timetable-picture.ts';
import { shownWeekdays, withRowsInUse } from '../../model/timetable-rows.ts';
import {
  personalTermStart,
  weekdayColumnOffset,
  weekdayLabel,
  weekRangeLabel,
  weekStartOf,
} from '../../model/weeks.ts';
import { defaultTimetableView } from '../default-view.ts';
import { printScale } from '../print-scale.ts';
import { useTermAndPeriods } from '../use-term-and-periods.ts';
import { useTimetableDisplay } from '../use-timetable-display.ts';
import { NowBanner } from './NowBanner.tsx';
import { PersonalDay } from './PersonalDay.tsx';
import type { PersonalDialog } from './PersonalDialogs.tsx';
import { PersonalToolbar } from './PersonalToolbar.tsx';
import { PersonalWeek } from './PersonalWeek.tsx';
import { TermChip } from './TermChip.tsx';
import { useClassTargets } from './use-class-targets.ts';
import { useOpening } from './use-opening.ts';
import { usePersonalTimetable } from './use-personal-timetable.ts';

const PersonalDialogs = lazy(async () => (await import('./PersonalDialogs.tsx')).PersonalDialogs);

const views = [
  { value: 'day', label: '日' },
  { value: 'week', label: '周' },
] as const;

/** 我的课表: what a teacher teaches now, next and every week. `compact` is its form on the dashboard. */
export function PersonalTimetablePage({ compact = false }: { compact?: boolean }) {
  const { opening, open, close } = useOpening<PersonalDialog>();
  const timetable = usePersonalTimetable(opening?.isOpen === true);
  const { entries } = timetable;
  useClassTargets(); // read along, so that the dialogs open with their choices
  const school = useTermAndPeriods();
  const display = useTimetableDisplay();
  const { weekStart } = display;
  const today = useClock(localDateString);

  const [view, setView] = useState(defaultTimetableView);
  // Each view keeps a day of its own; none is today, also in a tab left open overnight.
  const [chosen, setChosen] = useState<{ day: string | null; week: string | null }>({ day: null, week: null });
  const day = chosen.day ?? today;
  const firstDay = weekStartOf(chosen.week ?? today, weekStart);

  const periods = withRowsInUse(school.periods, entries);
  const termStart = school.termStart && personalTermStart(school.termStart, weekStart);
  const lessonsOn = (date: string, ignoreParity = false) =>
    personalOccurrencesOn(entries, date, termStart, ignoreParity, weekStart);
  const days = shownWeekdays(weekStart, display.weekend).map((weekday) => ({
    weekday,
    date: addCalendarDays(firstDay, weekdayColumnOffset(weekday, weekStart)),
  }));
  const lacksTerm = !termStart && entries.some(({ kind, weekParity }) => kind === 'WEEKLY' && weekParity !== 'ALL');

  const isWeek = view === 'week';
  const lessonsOfDay = isWeek ? [] : lessonsOn(day);
  const addOn = (date: string) => open({ kind: 'course', entry: blankPersonalTimetableEntry('DATE_ADD', date) });

  function turn(direction: 1 | -1) {
    const current = chosen[view] ?? today;
    setChosen({ ...chosen, [view]: addCalendarDays(current, direction * (isWeek ? 7 : 1)) });
  }

  function shownRange(): string {
    const [first = firstDay, last = firstDay] = [days[0]?.date, days.at(-1)?.date];
    if (isWeek) return weekRangeLabel(first, calendarDaysBetween(first, last) + 1);
    if (day === today) return '今日课表';
    return display.showDates ? day.slice(5).replace('-', '/') : '当天课表';
  }

  /** The real lessons of the week shown, one for each place. */
  function picture(): TimetablePicture {
    const ofDays = days.map(({ date }) => lessonsOn(date, display.showNonCurrentWeek));
    return {
      title: '我的课表',
      days: days.map(({ weekday }) => weekdayLabel(weekday)),
      rows: periods.map(({ label, periodNo }, row) => ({
        label: label || defaultPeriodLabel(periodNo),
        lessons: ofDays.map((lessons) => {
          const lesson = lessons.find((one) => periodIndexForEntry(one, periods) === row);
          return lesson ? lessonInPicture(lesson.subject ?? lesson.title ?? '', lesson.location) : '';
        }),
      })),
    };
  }

  const [rows, rowHeight] = isWeek ? [periods.length, 17] : [Math.max(1, lessonsOfDay.length), 18];
  return (
    <Sheet className="timetable-print-target" style={printScale(rows, rowHeight)}>
      <SheetHead
        title="我的课表"
        count={
          <span className="flex items-center gap-3">
            {timetable.isLoaded ? <StatusBadge>已同步</StatusBadge> : null}
            <TermChip today={today} termStart={termStart} weekStart={weekStart} />
          </span>
        }
      >
        <Segmented size="sm" ariaLabel="个人课表视图" options={views} value={view} onChange={setView} />
        <PersonalToolbar
          onAdjustDay={() => addOn(isWeek ? firstDay : day)}
          onSetUp={compact ? undefined : () => open({ kind: 'class-lessons' })}
          picture={picture}
        />
      </SheetHead>
      <NowBanner lessons={lessonsOn(today)} periods={periods} />
      {timetable.message ? (
        <StatusPanel
          compact
          tone="error"
          className="mx-5 my-3"
          title={timetable.message}
          action={
            <Button variant="secondary" size="sm" loading={timetable.isLoading} onClick={timetable.reload}>
              重新加载
            </Button>
          }
        />
      ) : null}
      {lacksTerm ? (
        <p className="timetable-screen-only bg-warn-soft px-5 py-2 text-small text-warn max-md:px-4">
          单双周课程需要校历确定学期第一周；当前无法判定的课程不会显示。请先完成校历设置。
        </p>
      ) : null}
      {timetable.isLoaded ? (
        <>
          {entries.length === 0 ? (
            <EmptyTimetable compact={compact} onSetUp={() => open({ kind: 'class-lessons' })} />
          ) : null}
          <div className="timetable-print-meta flex min-h-12 items-center gap-1 px-5 py-1 max-md:px-2">
            <IconButton label={isWeek ? '上一周' : '前一天'} onClick={() => turn(-1)}>
              <ChevronLeft />
            </IconButton>
            <Button
              variant="ghost"
              className="font-semibold text-ink max-md:flex-1"
              onClick={() => setChosen({ ...chosen, [view]: null })}
            >
              {shownRange()}
            </Button>
            <IconButton label={isWeek ? '下一周' : '后一天'} onClick={() => turn(1)}>
              <ChevronRight />
            </IconButton>
            <p className="ml-auto text-note max-md:hidden">
              {isWeek ? '提示：直接点击表格空项可快速加课' : `共 ${lessonsOfDay.length} 节教学安排`}
            </p>
          </div>
          {isWeek ? (
            <PersonalWeek
              days={days}
              today={today}
              entries={entries}
              periods={periods}
              lessonsOn={lessonsOn}
              display={display}
              onOpen={({ id }) => openCourse(id)}
              onAdd={(slot) => open({ kind: 'slot', slot })}
            />
          ) : (
            <PersonalDay
              day={day}
              today={today}
              lessons={lessonsOfDay}
              periods={periods}
              showDayParts={display.showDayParts}
              onOpen={({ id }) => openCourse(id)}
              onAdd={() => addOn(day)}
            />
          )}
        </>
      ) : timetable.message ? null : (
        <p role="status" className="grid min-h-60 place-items-center border-line border-t text-ink-3 text-small">
          正在读取你的个人课表…
        </p>
      )}
      {opening ? (
        <PersonalDialogs
          key={opening.number}
          dialog={opening.content}
          open={opening.isOpen}
          onClose={close}
          onOpen={open}
          timetable={timetable}
          termStart={termStart}
          weekStart={weekStart}
        />
      ) : null}
    </Sheet>
  );

  function openCourse(id: string) {
    const entry = entries.find((one) => one.id === id);
    if (entry) open({ kind: 'course', entry });
  }
}

function EmptyTimetable({ compact, onSetUp }: { compact: boolean; onSetUp: () => void }) {
  if (compact) {
    return (
      <StatusPanel
        compact
        className="mx-5 my-3"
        title="暂无个人课程"
        description="添加后会在这里显示今天和本周安排。"
      />
    );
  }
  return (
    <StatusPanel
      className="mx-5 my-3"
      title="从空课表开始安排教学"
      description="直接点击下方时间格添加课程，或在课表设置中从任教班级导入已有安排。"
      action={<Button onClick={onSetUp}>课表设置</Button>}
    />
  );
}
