/*
 * Shows the timetable of one class by week or by day and lets it be edited or imported.
 * `useClassTimetable` holds the data and the saving, `useShownDays` the days on view, and
 * `classDays` turns the data into answers for the week and day views. Pressing a place or the
 * import button goes through `show`, which opens one of two dialogs. What they hand back is saved
 * as a whole list of lessons, and the dialog is closed by the `close` that is passed along with
 * it.
 */
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import { lazy } from '#core/lazy.tsx';
import { Loaded } from '#core/request/load.tsx';
import { useLeadsClass } from '#roster/parts/use-class-rights.ts';
import type { PeriodDefinition, TimetableLesson } from '../../contract.ts';
import { classPeriods, classPicture, type OpenedPlace, whyPlaceIsGone, withLesson } from '../../model/class-week.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { termWeekNumber, weekdayLabel, weekParityOf } from '../../model/weeks.ts';
import { DaysNavigation } from '../../parts/DaysNavigation.tsx';
import { defaultTimetableView } from '../../parts/default-view.ts';
import { printScale } from '../../parts/print-scale.ts';
import { TimetableActions } from '../../parts/TimetableActions.tsx';
import { type TimetableView, timetableViews, useShownDays } from '../../parts/use-shown-days.ts';
import { useTimetableDisplay } from '../../parts/use-timetable-display.ts';
import { ClassDayList } from './ClassDayList.tsx';
import { ClassWeek } from './ClassWeek.tsx';
import { type ClassDay, classDays } from './class-days.ts';
import { type ClassTimetableData, useClassTimetable } from './use-class-timetable.ts';

/**
 * The dynamic imports let the two dialogs be loaded apart from the page, which renders neither
 * until a place or the import has been opened.
 */
const ClassLessonEditor = lazy(async () => (await import('./ClassLessonEditor.tsx')).ClassLessonEditor);
const TimetableTextImport = lazy(
  async () => (await import('../../parts/class-import/TimetableTextImport.tsx')).TimetableTextImport,
);

const TITLE = '班级课表';
/**
 * One constant array for the time before the data is there, so its reference stays the same from
 * render to render.
 */
const NO_PERIODS: readonly PeriodDefinition[] = [];

interface ClassTimetablePageProps {
  classId: string;
  classes: readonly ClassRecord[];
  onClassChange: (classId: string) => void;
}

/** The one timetable that a whole class goes by: shown by week or day, and changed where it is pressed. */
export function ClassTimetablePage({ classId, classes, onClassChange }: ClassTimetablePageProps) {
  const timetable = useClassTimetable(classId);
  const { load, isSaving, message } = timetable;
  // One opening serves both dialogs: `subject` is either the word 'import' or the pressed place,
  // so the two can't be rendered together. `number` is their `key`; a new number mounts the dialog
  // afresh, which is what resets the editor's drafts.
  const { subject, number, isOpen, open, close } = useOpening<OpenedPlace | 'import'>();
  const display = useTimetableDisplay();
  const [view, setView] = useView();
  const { today, day, firstDay, days, range, turn, returnToToday } = useShownDays(view, display);

  // Null or undefined counts as a yes, so the editing controls are offered until the answer is a
  // plain false.
  const canEdit = useLeadsClass(classId) ?? true;

  const lessons = load.data?.lessons ?? [];
  // Made out of the configured periods and the lessons together. The grid, the picture, the print
  // scale and the check in `change` go by this list, while the import is given the configured
  // periods alone.
  const periods = classPeriods(load.data?.periods ?? NO_PERIODS, lessons);
  const isWeek = view === 'week';
  const of = load.data && classDays(classId, load.data);
  const dayLabel = of ? dayLabelOf(of.dayOn(day), day === today) : '';
  const place = subject && subject !== 'import' ? subject : null;
  // Cuts off the year: a day that ends in 09-07 is shown as 09/07.
  const dayAndMonth = day.slice(5).replace('-', '/');

  function show(content: OpenedPlace | 'import') {
    // The message lives in the hook, not in a dialog, so without this the failure of the last
    // opening would be shown in the next.
    timetable.forgetMessage();
    open(content);
  }

  /** Puts a lesson in the place of the one that was opened, or takes that one away. */
  function change(place: OpenedPlace, lesson?: TimetableLesson) {
    // The lessons may have been refetched while the dialog stood open, so the place is tested
    // against the present ones before anything is replaced. A refusal becomes the `message` of the
    // editor, which stays open with its drafts.
    const refusal = whyPlaceIsGone(place, lessons, periods);
    if (refusal) return timetable.refuse(refusal);
    // The list to save is made from the lessons on view: with `lesson` the new one is put in,
    // without it the opened one is dropped. `close` runs after a successful save, so a failed one
    // leaves the dialog open for another try.
    void timetable.save(withLesson(lessons, place.lesson, lesson), close);
  }

  // In the day view the badge is written twice, with the date for the screen and without it for
  // print, and the classes on the two spans choose between them. The class selector is hidden in
  // print too.
  return (
    <Sheet className="timetable-print-target" style={printScale(periods.length, 15)}>
      <div className="timetable-print-header">
        <SheetHead
          title={TITLE}
          count={
            load.data ? (
              <StatusBadge>
                {isWeek ? (
                  weekLabelOf(firstDay, load.data.config)
                ) : (
                  <>
                    <span className="timetable-screen-only print:hidden">{`${dayAndMonth} · ${dayLabel}`}</span>
                    <span className="timetable-print-only hidden print:inline">{dayLabel}</span>
                  </>
                )}
              </StatusBadge>
            ) : null
          }
        >
          <Segmented size="sm" ariaLabel="课表视图" options={timetableViews} value={view} onChange={setView} />
          {classes.length > 1 ? (
            <Select
              aria-label="切换班级"
              className="w-36 print:hidden"
              value={classId}
              onChange={({ target }) => onClassChange(target.value)}
            >
              {classes.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </Select>
          ) : null}
          <TimetableActions
            actions={canEdit ? [{ label: '导入', onClick: () => show('import') }] : []}
            picture={() => classPicture(TITLE, days, periods, lessons)}
            settingsLabel="课程表设置"
          />
        </SheetHead>
      </div>
      <div className={load.data ? undefined : 'px-5 pb-5 max-md:px-4'}>
        <Loaded load={load} name="课表">
          {() =>
            of ? (
              <>
                <DaysNavigation
                  view={view}
                  shown={isWeek ? range : day === today ? '今天' : dayAndMonth}
                  hint={!isWeek ? dayLabel : canEdit ? '点击下方空格可添加或编辑课程' : ''}
                  onTurn={turn}
                  onReturn={returnToToday}
                />
                {isWeek ? (
                  <>
                    {lessons.length === 0 ? (
                      <p className="timetable-screen-only px-5 pb-3 text-small max-md:px-4">
                        {canEdit ? '本班还没有课表，点击下方空格或加号添加课程。' : '本班还没有课表。'}
                      </p>
                    ) : null}
                    <ClassWeek
                      days={days}
                      today={today}
                      periods={periods}
                      of={of}
                      display={display}
                      onEdit={canEdit ? show : null}
                    />
                  </>
                ) : (
                  <ClassDayList
                    day={of.dayOn(day)}
                    isToday={day === today}
                    periods={periods}
                    of={of}
                    display={display}
                    onEdit={canEdit ? show : null}
                  />
                )}
              </>
            ) : null
          }
        </Loaded>
      </div>
      {subject === 'import' ? (
        <TimetableTextImport
          key={number}
          open={isOpen}
          periods={load.data?.periods ?? NO_PERIODS}
          weekend={display.weekend}
          isSaving={isSaving}
          message={message}
          onClose={close}
          onImport={(imported) => timetable.save(imported, close)}
        />
      ) : null}
      {place ? (
        <ClassLessonEditor
          key={number}
          open={isOpen}
          classId={classId}
          slot={place}
          isSaving={isSaving}
          message={message}
          onClose={close}
          onSave={(lesson) => change(place, lesson)}
          onDelete={() => change(place)}
        />
      ) : null}
    </Sheet>
  );
}

/** Named in the address when it isn't the one that this device begins with. */
function useView() {
  // Read once and kept, because `setView` leaves this view out of the address: if it changed while
  // the page stands, an address without `view` would suddenly mean another one.
  const [initialView] = useState(defaultTimetableView);
  const [query, setQuery] = useSearchParams();
  // Looked up among the known views, so a missing or unknown value in the address gives undefined
  // and falls back to the initial view.
  const asked = timetableViews.find(({ value }) => value === query.get('view'))?.value;

  function setView(view: TimetableView) {
    // Starts from a copy of the present query, so that its other parameters survive the switch.
    const next = new URLSearchParams(query);
    if (view === initialView) next.delete('view');
    else next.set('view', view);
    // Replaces the history entry, so that the Back button doesn't have to step through each switch
    // of view.
    setQuery(next, { replace: true });
  }
  return [asked ?? initialView, setView] as const;
}

/**
 * Weeks 1 to `totalWeeks` count as term, both ends included. With 20 weeks, week 3 gives its
 * number and parity, while week 0 and week 21 give the holiday label. Without a config there is no
 * start to count from, so that case is answered first.
 */
function weekLabelOf(firstDay: string, config: ClassTimetableData['config']): string {
  if (!config) return '未设置校历';
  const week = termWeekNumber(firstDay, config.semesterStartsOn);
  const isInTerm = week >= 1 && week <= config.totalWeeks;
  return isInTerm ? `第${week}周 · ${parityLabels[weekParityOf(week)]}` : '假期 / 学期外';
}

/** As 周五 · 按周五课表 · 今天. */
function dayLabelOf({ weekday, followed }: ClassDay, isToday: boolean): string {
  // `weekday` is already the one whose lessons are held, so one name serves both parts: a Saturday
  // that follows Monday is named as Monday. The filter drops null and false, which would otherwise
  // leave stray separators.
  const name = weekdayLabel(weekday);
  return [name, followed && `按${name}课表`, isToday && '今天'].filter(Boolean).join(' · ');
}
