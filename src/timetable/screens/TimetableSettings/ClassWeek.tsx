/*
 * Lays out a class's week as a grid of weekday columns and period rows. Each date is first turned
 * into a column that carries its `ClassDay`, and `cell` then looks up the lessons for that column
 * and a period and turns them into what the grid draws. Pressing a place calls `onEdit` with all
 * that the editor needs.
 */
import { useClock } from '#core/time/use-clock.ts';
import type { PeriodDefinition } from '../../contract.ts';
import { classWeekCell, type OpenedPlace } from '../../model/class-week.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { currentPeriodNo, type WeekDay } from '../../model/timetable-rows.ts';
import { weekdayLabel } from '../../model/weeks.ts';
import type { GridPlace } from '../../parts/grid/GridButton.tsx';
import { TimetableGrid } from '../../parts/grid/TimetableGrid.tsx';
import type { TimetableDisplay } from '../../parts/use-timetable-display.ts';
import type { ClassDays } from './class-days.ts';
import { DayName, DayNote } from './DayHeading.tsx';

interface ClassWeekProps {
  days: readonly WeekDay[];
  today: string;
  periods: readonly PeriodDefinition[];
  of: ClassDays;
  display: TimetableDisplay;
  /** Null for who may only look. */
  onEdit: ((place: OpenedPlace) => void) | null;
}

/** A week of a class, as its days are held: with moved days, holidays and the lessons of odd and even weeks. */
export function ClassWeek({ days, today, periods, of, display, onEdit }: ClassWeekProps) {
  // Found from the clock and the periods without regard to the date, which is why `isRunning`
  // below also asks for `isToday`.
  const current = useClock((now) => currentPeriodNo(periods, now));
  const { showDates, showTeachers, showNonCurrentWeek } = display;

  // The heading leads to the settings for moved days just for those who may edit; others get the
  // bare weekday.
  const columns = days.map(({ date }) => {
    const day = of.dayOn(date);
    const isToday = date === today;
    return {
      ...day,
      isToday,
      heading: onEdit ? <DayName {...day} /> : weekdayLabel(day.weekday),
      note: <DayNote {...day} isToday={isToday} showDate={showDates} />,
    };
  });

  // One cell may hold several parts, for example when odd and even weeks differ. A part without a
  // lesson becomes a place to add one, labelled with the parity it would get.
  function cell({ weekday, parity, isToday, marked }: (typeof columns)[number], period: PeriodDefinition) {
    const { periodNo } = period;
    const place = weekdayLabel(weekday) + period.label;
    const slot = of.lessonsIn(weekday, periodNo);
    return classWeekCell(slot, parity, showNonCurrentWeek).map(
      ({ parity: weekParity, lesson, isHalf }): GridPlace[] => {
        // The weekday is the one whose lessons are held, not that of the date: pressing a Saturday
        // that follows Monday opens the lesson of weekday 1, and a change there changes Monday
        // too. Without `onEdit` this stays null.
        const onPress = onEdit && (() => onEdit({ dayOfWeek: weekday, period, weekParity, lesson }));
        if (!lesson) return [{ label: `${place}，添加${parityLabels[weekParity]}课程`, onPress }];
        const { subject, location, teacherName } = lesson;
        return [
          {
            label: `${place}${isHalf ? parityLabels[weekParity] : ''}：${subject}，点击编辑`,
            onPress,
            lesson: {
              title: subject,
              parity: lesson.weekParity,
              note: location,
              aside: showTeachers ? teacherName : null,
              tone: of.toneOf(subject),
              isRunning: isToday && periodNo === current,
              isDimmed: marked?.type === 'HOLIDAY',
            },
          },
        ];
      },
    );
  }

  return (
    <TimetableGrid
      label="班级周课表"
      corner="节次"
      columns={columns}
      periods={periods}
      cell={cell}
      currentPeriodNo={current}
      showDayParts={display.showDayParts}
      showBreaks
      showAdd
      dense={!showDates}
    />
  );
}
