import { Fragment } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { useClock } from '#core/time/use-clock.ts';
import type { PeriodDefinition } from '../../contract.ts';
import { classDayPlace, type OpenedPlace } from '../../model/class-week.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { currentPeriodNo, startsDayPart } from '../../model/timetable-rows.ts';
import { weekdayLabel } from '../../model/weeks.ts';
import { BreakLine, DayPartLine } from '../../parts/grid/DayLines.tsx';
import { dimmedLessonLook, lessonColors, lessonLook } from '../../parts/grid/lesson-tone.ts';
import type { TimetableDisplay } from '../../parts/use-timetable-display.ts';
import type { ClassDay, ClassDays } from './class-days.ts';

interface ClassDayListProps {
  day: ClassDay;
  isToday: boolean;
  periods: readonly PeriodDefinition[];
  of: ClassDays;
  display: TimetableDisplay;
  /** Null for who may only look. */
  onEdit: ((place: OpenedPlace) => void) | null;
}

/** The periods of one day of a class, one below the other. */
export function ClassDayList({ day, isToday, periods, of, display, onEdit }: ClassDayListProps) {
  const current = useClock((now) => (isToday ? currentPeriodNo(periods, now) : null));
  const { weekday, parity, marked } = day;
  const Control = onEdit ? 'button' : 'div';
  return (
    <ul className="timetable-print-content border-line border-t">
      {periods.map((period, index) => {
        const { periodNo, label: periodLabel, startTime, breakLabel } = period;
        const place = classDayPlace(of.lessonsIn(weekday, periodNo), parity, display.showNonCurrentWeek);
        const { lesson } = place;
        const isCurrent = periodNo === current;
        return (
          <Fragment key={periodNo}>
            {display.showDayParts && startsDayPart(periods, index) ? (
              <li>
                <DayPartLine dayPart={period.dayPart} />
              </li>
            ) : null}
            <li
              className={classNames(
                'timetable-print-row flex items-stretch gap-3 border-line border-b px-5 py-1.5 max-md:px-4',
                isCurrent && 'bg-primary-soft/45',
              )}
            >
              <p
                className={classNames(
                  'w-14 shrink-0 self-center text-small',
                  isCurrent ? 'font-semibold text-primary' : 'text-ink',
                )}
              >
                {periodLabel}
                <span className="block text-note">{startTime.slice(0, 5)}</span>
              </p>
              <Control
                {...(onEdit && {
                  type: 'button',
                  'aria-label': `${weekdayLabel(weekday)}${periodLabel}：${lesson?.subject ?? '暂无课程'}，点击编辑`,
                  onClick: () => onEdit({ dayOfWeek: weekday, period, weekParity: place.parity, lesson }),
                })}
                style={lesson && lessonColors(of.toneOf(lesson.subject))}
                className={classNames(
                  'flex min-h-13 min-w-0 flex-1 items-center gap-3 rounded-control px-3 py-1 text-left transition-colors',
                  lesson && (marked?.type === 'HOLIDAY' ? dimmedLessonLook : lessonLook),
                  !lesson && 'timetable-screen-only text-ink-3 text-small',
                  onEdit && !lesson && 'border border-dashed hover:bg-sunken',
                  !lesson && (isToday ? 'border-leaf' : 'border-line-strong'),
                  lesson && isCurrent && 'border-leaf ring-1 ring-leaf dark:border-leaf',
                )}
              >
                {lesson ? (
                  <>
                    <span className="min-w-0 flex-1">
                      <span className="flex items-center gap-2 font-semibold">
                        <span className="truncate">{lesson.subject}</span>
                        {lesson.weekParity === 'ALL' ? null : <Tag>{parityLabels[lesson.weekParity]}</Tag>}
                      </span>
                      {lesson.location ? <span className="block truncate text-note">{lesson.location}</span> : null}
                    </span>
                    {display.showTeachers ? <span className="shrink-0 text-small">{lesson.teacherName}</span> : null}
                  </>
                ) : onEdit ? (
                  '点击编辑课程'
                ) : (
                  '暂无课程'
                )}
              </Control>
            </li>
            {breakLabel?.trim() ? (
              <li>
                <BreakLine label={breakLabel.trim()} />
              </li>
            ) : null}
          </Fragment>
        );
      })}
    </ul>
  );
}
