/*
 * Shows one line above the timetable about the lesson that is running, or failing that the next
 * one, with the minutes that go with it. The model picks both from the lessons given; this code
 * only words them. With neither, nothing is drawn.
 */
import { Leaf } from '#core/kit/Leaf.tsx';
import { useClock } from '#core/time/use-clock.ts';
import { timetableEntryClassLabel } from '../../model/class-targets.ts';
import type { HeldLesson } from '../../model/course-schools.ts';
import { findActiveAndNextOccurrence, minuteOfDay, relativeMinutesLabel } from '../../model/personal-day.ts';

/**
 * An empty or absent class name falls back to the title, so a lesson without a class still has a
 * heading.
 */
const classOrTitle = (lesson: HeldLesson) =>
  lesson.classNameSnapshot ? timetableEntryClassLabel(lesson) : lesson.title;

/** The lesson that is on, or else the next one of today. */
export function NowBanner({ lessons }: { lessons: readonly HeldLesson[] }) {
  // The value isn't used: the hook is called so that the banner is drawn again as the minute
  // changes and the search below runs anew.
  useClock(minuteOfDay);
  const { active, next } = findActiveAndNextOccurrence(lessons, []);
  if (active) {
    const { occurrence, minutes } = active;
    const { periodName, startTime, endTime } = occurrence;
    return (
      <Banner title={`正在上课：${relativeMinutesLabel(minutes, 'end')}`}>
        {classOrTitle(occurrence)} ({occurrence.subject ?? '通用'})
        {periodName ? ` · ${periodName} (${startTime}–${endTime})` : null}
        {occurrence.location ? ` @ ${occurrence.location}` : null}
      </Banner>
    );
  }
  // Reached only when no lesson is running, so a running lesson hides the next one.
  if (!next) return null;
  const { occurrence, minutes } = next;
  return (
    <Banner title={`下一节课：${relativeMinutesLabel(minutes)}`}>
      （{classOrTitle(occurrence)} · {occurrence.subject ?? '课程'}）
    </Banner>
  );
}

function Banner({ title, children }: { title: string; children: React.ReactNode }) {
  return (
    <p className="timetable-screen-only flex flex-wrap items-center gap-x-2 bg-primary-soft px-5 py-2 text-small max-md:px-4">
      <Leaf className="size-3" />
      <strong className="font-semibold text-primary">{title}</strong>
      <span className="text-ink max-md:w-full max-md:pl-5">{children}</span>
    </p>
  );
}
