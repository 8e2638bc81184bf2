/*
 * Lists the held and the cancelled lessons of one day together, sorted by start. For each row a
 * status is worked out from the day and the current minute, and that status decides the emphasis,
 * the badge and whether the link to the evaluation appears. Opening and adding are left to the
 * caller. The clock hook supplies the minute, so rows pass from running to over without new props.
 */
import { Fragment } from 'react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useClock } from '#core/time/use-clock.ts';
import { withClassId } from '#shell/navigation/route-links.ts';
import { timetableEntryClassLabel } from '../../model/class-targets.ts';
import { type HeldLesson, inOrderOfStart } from '../../model/course-schools.ts';
import { lessonStatusBadge, minuteOfDay } from '../../model/personal-day.ts';
import { formatEntryTimeLabel } from '../../model/personal-entry-look.ts';
import { followedLabel } from '../../model/weeks.ts';
import { DayPartLine } from '../grid/DayLines.tsx';
import { useClassTargets } from './use-class-targets.ts';

interface PersonalDayProps {
  day: string;
  today: string;
  lessons: readonly HeldLesson[];
  /** Weekly courses that aren't held on this day alone: they stay in sight, so that this can be taken back. */
  cancelled: readonly HeldLesson[];
  showDayParts: boolean;
  onOpen: (lesson: HeldLesson) => void;
  onAdd: () => void;
}

/** The lessons of one day, in their order. */
export function PersonalDay({ day, today, lessons, cancelled, showDayParts, onOpen, onAdd }: PersonalDayProps) {
  const minute = useClock(minuteOfDay);
  const { classes } = useClassTargets();
  // The spread makes a new list, so sorting leaves the caller's arrays alone. Where the order says
  // two are equal, the held lesson stays ahead of the cancelled one, as the sort is stable.
  const listed = [...lessons, ...cancelled].sort(inOrderOfStart);
  if (listed.length === 0) {
    return (
      <div className="timetable-print-content flex flex-col items-center gap-3 border-line border-t px-5 py-8">
        <p className="text-small">当天没有教学安排</p>
        <Button variant="secondary" onClick={onAdd}>
          添加当天课程
        </Button>
      </div>
    );
  }
  return (
    <ul className="timetable-print-content">
      {listed.map((lesson, index) => {
        const { dayPart, followed, startTime: start, endTime: end } = lesson;
        // Compares by identity, which works because the list holds the very objects of the
        // cancelled array. Copying lessons on the way into the list would make each cancelled one
        // look held.
        const isCancelled = cancelled.includes(lesson);
        // A cancelled lesson never gets a status from the clock, so it can't be shown as running
        // or over, and the link to the evaluation stays away from it.
        const { label, detail } = isCancelled
          ? { label: '已停课', detail: undefined }
          : lessonStatusBadge(lesson, day, [], today, minute);
        // The status is recognised by its wording. These two strings must match the labels of
        // lessonStatusBadge exactly; if one is reworded there, the emphasis and the link here fall
        // away without an error.
        const isRunning = label === '正在进行';
        const isOver = label === '已结束';
        const isQuiet = isOver || isCancelled;
        const hasClass = Boolean(lesson.classNameSnapshot);
        // The timetable goes with the teacher: a class of another of her accounts can't be opened here.
        const isWithinReach = !lesson.classGroupId || classes.some(({ id }) => id === lesson.classGroupId);
        // Fills the second line when the first is taken by the class: a lesson with a class, the
        // subject 数学 and the room 302 reads as the class, then "数学 · 302". Without a subject the
        // title is used. Without a class this is false and filtered out, as the title is already
        // the heading.
        const what = hasClass && (lesson.subject ?? lesson.title);
        // The line for a part of the day stands before the first lesson of that part, found by
        // comparing with the row before; at index 0 there is none, so the first part gets its line
        // too. This relies on the sorting. Once a lesson is over, the link takes the end of the
        // row if the class can be opened here, and otherwise the detail is left out.
        return (
          <Fragment key={lesson.id}>
            {showDayParts && dayPart && dayPart !== listed[index - 1]?.dayPart ? (
              <li className="border-line border-t">
                <DayPartLine dayPart={dayPart} />
              </li>
            ) : null}
            <li
              className={classNames(
                'timetable-print-row relative flex min-h-18 items-center gap-4 border-line border-t px-5 py-3 hover:bg-sunken max-md:px-4',
                isRunning && 'shadow-[inset_3px_0_var(--color-leaf)]',
              )}
            >
              <p className={classNames('w-16 shrink-0 text-note', isQuiet && 'text-ink-3')}>
                <span
                  className={classNames(
                    'block text-body',
                    isRunning ? 'font-semibold text-primary' : isQuiet ? '' : 'font-semibold text-ink',
                  )}
                >
                  {start ?? lesson.periodName ?? formatEntryTimeLabel(lesson)}
                </span>
                {end ? `至 ${end}` : null}
              </p>
              <button
                type="button"
                onClick={() => onOpen(lesson)}
                // The whole line is the target; what else can be pressed lies above it.
                className="min-w-0 flex-1 text-left outline-offset-0 after:absolute after:inset-0"
              >
                <span className={classNames('block truncate', isQuiet ? 'text-ink-2' : 'font-semibold text-ink')}>
                  {hasClass ? timetableEntryClassLabel(lesson) : lesson.title}
                </span>
                <span className="block truncate text-note">
                  {[what, lesson.location, followed && followedLabel(followed)].filter(Boolean).join(' · ')}
                </span>
              </button>
              <p className="flex shrink-0 flex-col items-end gap-0.5 text-note">
                <StatusBadge tone={isRunning ? 'success' : 'muted'}>{label}</StatusBadge>
                {isOver && !isWithinReach ? null : detail}
                {isOver && isWithinReach ? (
                  <Link
                    to={withClassId('/growth/evaluate', lesson.classGroupId)}
                    className="timetable-screen-only relative z-1 text-primary"
                  >
                    进入评价
                  </Link>
                ) : null}
              </p>
            </li>
          </Fragment>
        );
      })}
    </ul>
  );
}
