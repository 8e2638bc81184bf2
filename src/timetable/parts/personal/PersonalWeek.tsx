import { Tag } from '#core/kit/StatusBadge.tsx';
import { useClock } from '#core/time/use-clock.ts';
import type { CourseSchool, PeriodDefinition, WeekParity } from '../../contract.ts';
import { timetableEntryClassLabel } from '../../model/class-targets.ts';
import { followedWeekday, type HeldLesson, inRowsOf, schoolOf, withMovedDays } from '../../model/course-schools.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { periodNameOf } from '../../model/periods.ts';
import { findActiveAndNextOccurrence, inOrderOfDay, type PersonalOccurrence } from '../../model/personal-day.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { entryColorStyle, personalClassColors } from '../../model/personal-entry-look.ts';
import { personalWeekCell } from '../../model/personal-week.ts';
import { currentPeriodNo, type WeekDay } from '../../model/timetable-rows.ts';
import { weekdayLabel } from '../../model/weeks.ts';
import type { GridPlace } from '../grid/GridButton.tsx';
import { TimetableGrid } from '../grid/TimetableGrid.tsx';

/** An empty place of the week: where a weekly course can be added. */
export interface Slot {
  date: string;
  /** A row of the week. */
  period: PeriodDefinition;
  parity: WeekParity;
}

interface PersonalWeekProps {
  days: readonly WeekDay[];
  today: string;
  entries: readonly PersonalTimetableEntry[];
  schools: readonly CourseSchool[];
  /** The school whose rows are shown, */
  shownSchool: CourseSchool;
  /** and these rows, with those that only lessons need. */
  periods: readonly PeriodDefinition[];
  lessonsOn: (date: string, ignoreParity?: boolean) => HeldLesson[];
  display: { showNonCurrentWeek: boolean; showDates: boolean; showDayParts: boolean };
  onOpen: (course: PersonalTimetableEntry | PersonalOccurrence) => void;
  onAdd: (slot: Slot) => void;
}

/** The week as it repeats, with a place to press for every period. */
export function PersonalWeek(props: PersonalWeekProps) {
  const { days, today, entries, schools, shownSchool, periods, lessonsOn, display, onOpen, onAdd } = props;
  const colors = personalClassColors(entries);
  const lessonsOfToday = lessonsOn(today);
  const runningId = useClock((now) => {
    const { active } = findActiveAndNextOccurrence(lessonsOfToday, [], now);
    return active?.occurrence.id ?? null;
  });
  const currentPeriod = useClock((now) => currentPeriodNo(periods, now));

  const inRows = <Course extends PersonalTimetableEntry | PersonalOccurrence>(courses: readonly Course[]) =>
    courses.map((course) => inRowsOf(shownSchool, course, schools)).sort(inOrderOfDay);
  const columns = days.map(({ weekday, date }) => {
    const followed = followedWeekday(shownSchool, date);
    return {
      weekday,
      date,
      followed,
      isToday: date === today,
      heading: weekdayLabel(weekday),
      note: (
        <span className="flex flex-wrap justify-center gap-1">
          {display.showDates ? <span className="timetable-print-date">{date.slice(5).replace('-', '/')}</span> : null}
          {followed ? <Tag>按{weekdayLabel(followed)}</Tag> : null}
        </span>
      ),
      courses: inRows(withMovedDays(entries, date, schools)),
      ofDate: inRows(lessonsOn(date, display.showNonCurrentWeek)),
    };
  });

  function cell(column: (typeof columns)[number], period: PeriodDefinition): GridPlace[][] {
    const { date, isToday, courses: ofDay, ofDate } = column;
    const row = periods.indexOf(period);
    return personalWeekCell(ofDay, ofDate, column.weekday, row, periods).map(({ parity, courses }) => {
      const weekday = column.followed ?? column.weekday;
      const parityWord = parity === 'ALL' ? '' : parityLabels[parity];
      const label = `添加${weekdayLabel(weekday)}${periodNameOf(period.periodNo, periods)}${parityWord}课程`;
      if (courses.length === 0) return [{ label, onPress: () => onAdd({ date, period, parity }) }];
      return courses.map((course) => ({
        lesson: {
          title: course.subject ?? course.title ?? '未设置学科',
          parity: course.weekParity,
          // The row says when its period begins, and nothing of a course at another time.
          time: course.periodNo && schoolOf(course, schools) === shownSchool ? null : course.startTime?.slice(0, 5),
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
