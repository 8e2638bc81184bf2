import { useClock } from '#core/time/use-clock.ts';
import type { PeriodDefinition, WeekParity } from '../../contract.ts';
import { timetableEntryClassLabel } from '../../model/class-targets.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { defaultPeriodLabel } from '../../model/periods.ts';
import { findActiveAndNextOccurrence, type PersonalOccurrence } from '../../model/personal-day.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { entryColorStyle, personalClassColors } from '../../model/personal-entry-look.ts';
import { personalWeekCell } from '../../model/personal-week.ts';
import { currentPeriodNo, type WeekDay } from '../../model/timetable-rows.ts';
import { weekdayLabel } from '../../model/weeks.ts';
import type { GridPlace } from '../grid/GridButton.tsx';
import { TimetableGrid } from '../grid/TimetableGrid.tsx';

/** An empty place of the week: where a weekly course can be added. */
export interface Slot extends WeekDay {
  periodNo: number;
  parity: WeekParity;
}

interface PersonalWeekProps {
  days: readonly WeekDay[];
  today: string;
  entries: readonly PersonalTimetableEntry[];
  periods: readonly PeriodDefinition[];
  lessonsOn: (date: string, ignoreParity?: boolean) => PersonalOccurrence[];
  display: { showNonCurrentWeek: boolean; showDates: boolean; showDayParts: boolean };
  onOpen: (course: PersonalTimetableEntry | PersonalOccurrence) => void;
  onAdd: (slot: Slot) => void;
}

/** The week as it repeats, with a place to press for every period. */
export function PersonalWeek(props: PersonalWeekProps) {
  const { days, today, entries, periods, lessonsOn, display, onOpen, onAdd } = props;
  const colors = personalClassColors(entries);
  const lessonsOfToday = lessonsOn(today);
  const runningId = useClock((now) => {
    const { active } = findActiveAndNextOccurrence(lessonsOfToday, periods, now);
    return active?.occurrence.id ?? null;
  });
  const currentPeriod = useClock((now) => currentPeriodNo(periods, now));

  const columns = days.map(({ weekday, date }) => ({
    weekday,
    date,
    isToday: date === today,
    heading: weekdayLabel(weekday),
    note: display.showDates ? <span className="timetable-print-date">{date.slice(5).replace('-', '/')}</span> : null,
    ofDate: lessonsOn(date, display.showNonCurrentWeek),
  }));

  function cell({ weekday, date, isToday, ofDate }: (typeof columns)[number], period: PeriodDefinition): GridPlace[][] {
    return personalWeekCell(entries, ofDate, weekday, periods.indexOf(period), periods).map(({ parity, courses }) => {
      const { periodNo } = period;
      const parityWord = parity === 'ALL' ? '' : parityLabels[parity];
      const label = `添加${weekdayLabel(weekday)}${defaultPeriodLabel(periodNo)}${parityWord}课程`;
      if (courses.length === 0) return [{ label, onPress: () => onAdd({ weekday, date, periodNo, parity }) }];
      return courses.map((course) => ({
        lesson: {
          title: course.subject ?? course.title ?? '未设置学科',
          parity: course.weekParity,
          note: course.classNameSnapshot ? timetableEntryClassLabel(course) : (course.location ?? '未绑定班级'),
          tone: entryColorStyle(course, colors),
          isRunning: isToday && runningId === course.id,
        },
        onPress: () => onOpen(course),
      }));
    });
  }

  return (
    <TimetableGrid
      label="个人周课表"
      columns={columns}
      periods={periods}
      cell={cell}
      currentPeriodNo={currentPeriod}
      showDayParts={display.showDayParts}
      dense={!display.showDates}
    />
  );
}
