import type { LessonTone } from '../../parts/grid/lesson-tone.ts';

/** The colours of a class's subjects. */
// biome-ignore format: a table, one row a line
export const classSubjectPalette: readonly LessonTone[] = [
  { background: '#fff1f2', border: 'rgba(251, 113, 133, 0.45)', color: '#be123c' },
  { background: '#fffbeb', border: 'rgba(251, 191, 36, 0.45)', color: '#92400e' },
  { background: '#f7fee7', border: 'rgba(163, 230, 53, 0.55)', color: '#3f6212' },
  { background: '#ecfdf5', border: 'rgba(52, 211, 153, 0.45)', color: '#047857' },
  { background: '#f0f9ff', border: 'rgba(56, 189, 248, 0.45)', color: '#0369a1' },
  { background: '#eef2ff', border: 'rgba(129, 140, 248, 0.45)', color: '#4338ca' },
  { background: '#f5f3ff', border: 'rgba(167, 139, 250, 0.45)', color: '#6d28d9' },
  { background: '#fdf4ff', border: 'rgba(232, 121, 249, 0.45)', color: '#a21caf' },
];
