import { classNames } from '#core/kit/class-names.ts';
import type { WeekParity } from '../../contract.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { dimmedLessonLook, type LessonTone, lessonColors, lessonLook } from './lesson-tone.ts';

interface GridLesson {
  title: string;
  /** Of which weeks, when it isn't held in every one. */
  parity?: WeekParity;
  /** When it begins, where its row doesn't say it. */
  time?: string | null;
  note?: string | null;
  /** At the lower right, as who teaches it. */
  aside?: string | null;
  tone: LessonTone;
  isRunning?: boolean;
  isDimmed?: boolean;
}

/** One place for a lesson; without one it offers to add it, to who may. */
export interface GridPlace {
  /** Its name, where the lesson's own words don't say enough. */
  label?: string;
  lesson?: GridLesson;
  /** Null: there is only something to read. */
  onPress: (() => void) | null;
}

interface GridButtonProps {
  place: GridPlace;
  showAdd: boolean;
  isToday: boolean;
  /** It shares its cell with that of the other weeks. */
  isHalf: boolean;
}

// Not the icon: a week has some thirty places, and most show it only when they are pointed at.
const plus =
  'before:size-2.5 before:bg-[linear-gradient(currentcolor_0_0),linear-gradient(currentcolor_0_0)] before:bg-[length:100%_1.5px,1.5px_100%] before:bg-center before:bg-no-repeat';

export function GridButton({ place, showAdd, isToday, isHalf }: GridButtonProps) {
  const { label, lesson, onPress } = place;
  if (!onPress && !lesson) return null;
  const Control = onPress ? 'button' : 'div';
  return (
    <Control
      {...(onPress && { type: 'button', 'aria-label': label, onClick: onPress })}
      style={lesson && lessonColors(lesson.tone)}
      className={classNames(
        'flex min-h-0 min-w-0 flex-1 rounded-control transition-colors focus-visible:outline-offset-1',
        lesson
          ? classNames(
              lesson.isDimmed ? dimmedLessonLook : lessonLook,
              'relative flex-col justify-center py-0.5 text-left',
              isHalf ? 'px-1 md:px-1.5' : 'px-2',
              lesson.isRunning && 'border-leaf ring-1 ring-leaf dark:border-leaf',
            )
          : classNames(
              'timetable-screen-only items-center justify-center border border-dashed text-ink-3 hover:bg-sunken hover:text-primary',
              plus,
              isToday ? 'border-leaf' : 'border-line-strong',
              !showAdd && 'opacity-0 hover:opacity-100 focus-visible:opacity-100',
            ),
      )}
    >
      {lesson ? (
        <>
          <span className="flex w-full flex-wrap items-baseline gap-x-1 text-small">
            <span className="max-w-full truncate font-semibold">{lesson.title}</span>
            {lesson.time ? <span className="shrink-0 text-note">{lesson.time}</span> : null}
            {lesson.parity && lesson.parity !== 'ALL' ? (
              <abbr title={parityLabels[lesson.parity]} className="shrink-0 text-note no-underline">
                {parityLabels[lesson.parity].charAt(0)}
              </abbr>
            ) : null}
          </span>
          {lesson.note || lesson.aside ? (
            <span className="flex w-full justify-end gap-1 text-note">
              {lesson.note ? <span className="min-w-0 flex-1 truncate">{lesson.note}</span> : null}
              {lesson.aside ? <span className="min-w-0 truncate">{lesson.aside}</span> : null}
            </span>
          ) : null}
        </>
      ) : null}
    </Control>
  );
}
