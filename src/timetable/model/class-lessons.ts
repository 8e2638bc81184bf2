import type { PeriodDefinition, TimetableLesson } from '../contract.ts';
import { periodNameOf } from './periods.ts';
import { weekdayLabel } from './weeks.ts';

/**
 * The first lesson that stands in another's way, in words; null when there is none. A period holds one lesson of every
 * week, or one of odd weeks and one of even ones. With the school's periods it is told by their names.
 */
export function findLessonSlotConflict(
  lessons: readonly TimetableLesson[],
  periods: readonly PeriodDefinition[] = [],
): string | null {
  const taken = new Set<string>();
  for (const { dayOfWeek, periodNo, weekParity } of lessons) {
    const slot = `${dayOfWeek} ${periodNo}`;
    const others = weekParity === 'ALL' ? ['ALL', 'ODD', 'EVEN'] : ['ALL', weekParity];
    if (others.some((parity) => taken.has(`${slot} ${parity}`))) {
      return `${weekdayLabel(dayOfWeek)}${periodNameOf(periodNo, periods)} 存在时段冲突（单双周与每周课程不能同时占用）`;
    }
    taken.add(`${slot} ${weekParity}`);
  }
  return null;
}

/** Of `size` colours, the one that a subject has on every device as long as no other subject wants it too. */
export function subjectPreferredColorSlot(subject: string, size: number): number {
  if (size <= 0) return 0;
  const name = subject.trim();
  let hash = 0;
  for (let index = 0; index < name.length; index++) hash = (hash * 31 + name.charCodeAt(index)) >>> 0;
  return hash % size;
}

/** Gives the subjects of a timetable different colours for as long as there are some. */
export function subjectColorSlots(subjects: readonly string[], size: number): Map<string, number> {
  const wanted = [...new Set(subjects.map((subject) => subject.trim()).filter(Boolean))]
    .map((subject) => ({ subject, slot: subjectPreferredColorSlot(subject, size) }))
    .sort((a, b) => a.slot - b.slot || (a.subject < b.subject ? -1 : 1));
  const taken = new Set<number>();
  return new Map(
    wanted.map(({ subject, slot }) => {
      const free = Array.from({ length: size }, (_, step) => (slot + step) % size).find((other) => !taken.has(other));
      const own = free ?? slot;
      taken.add(own);
      return [subject, own];
    }),
  );
}
