import type { CSSProperties } from 'react';

/** A text colour with the ground and edge that belong to it, for a sheet by day. */
export interface LessonTone {
  color: string;
  background: string;
  /** As rgba(52, 211, 153, 0.45). */
  border: string;
}

/** In the dark theme the edge's own colour is the text, and a little of it the ground. */
export const lessonLook =
  'timetable-lesson border bg-(--lesson-ground) border-(--lesson-edge) text-(--lesson-ink) ' +
  'dark:bg-(--lesson-hue-12) dark:border-(--lesson-hue-35) dark:text-(--lesson-hue)';

/** On a day without lessons, in place of its colours. */
export const dimmedLessonLook = 'timetable-lesson border border-line bg-sunken/55 text-ink-3';

export function lessonColors({ color, background, border }: LessonTone): CSSProperties {
  const hue = (opacity: number) => border.replace(/,[^,]*\)$/, `, ${opacity})`);
  return {
    '--lesson-ink': color,
    '--lesson-ground': background,
    '--lesson-edge': border,
    '--lesson-hue': hue(1),
    '--lesson-hue-12': hue(0.12),
    '--lesson-hue-35': hue(0.35),
  } as CSSProperties;
}
