import { Leaf } from '#core/kit/Leaf.tsx';
import { useClock } from '#core/time/use-clock.ts';
import type { PeriodDefinition } from '../../contract.ts';
import { timetableEntryClassLabel } from '../../model/class-targets.ts';
import {
  findActiveAndNextOccurrence,
  minuteOfDay,
  type PersonalOccurrence,
  relativeMinutesLabel,
} from '../../model/personal-day.ts';

const classOrTitle = (lesson: PersonalOccurrence) =>
  lesson.classNameSnapshot ? timetableEntryClassLabel(lesson) : lesson.title;

/** The lesson that is on, or else the next one of today. */
export function NowBanner({
  lessons,
  periods,
}: {
  lessons: readonly PersonalOccurrence[];
  periods: readonly PeriodDefinition[];
}) {
  useClock(minuteOfDay);
  const { active, next } = findActiveAndNextOccurrence(lessons, periods);
  if (active) {
    const { occurrence, minutes, period } = active;
    return (
      <Banner title={`正在上课：${relativeMinutesLabel(minutes, 'end')}`}>
        {classOrTitle(occurrence)} ({occurrence.subject ?? '通用'})
        {period ? ` · 第${period.periodNo}节 (${period.startTime.slice(0, 5)}–${period.endTime.slice(0, 5)})` : null}
        {occurrence.location ? ` @ ${occurrence.location}` : null}
      </Banner>
    );
  }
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
