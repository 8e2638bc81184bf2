import type { Behavior, BehaviorCountMap } from '#growth/model/behavior-counts.ts';

/** The one that roll calls count too. */
export const LATENESS: Behavior = { id: 'attendance-late', name: '迟到' };

export const HEATMAP_BEHAVIORS: readonly Behavior[] = [
  LATENESS,
  { id: 'late-study-restroom', name: '晚修上厕所/打水', aliases: ['late-study-water'] },
  { id: 'talking', name: '讲话' },
  { id: 'discipline', name: '趴桌' },
  { id: 'leaving-seat', name: '离开座位走动' },
];

/** The usual behaviors, then the class's own, as far as they were ever counted. */
export function heatmapBehaviorList(counts: BehaviorCountMap, own: readonly Behavior[]): Behavior[] {
  const usual = new Set(HEATMAP_BEHAVIORS.flatMap(({ id, aliases = [] }) => [id, ...aliases]));
  const byStudent = Object.values(counts).flatMap((ofDay) => Object.values(ofDay));
  const counted = new Set(byStudent.flatMap((ofStudent) => Object.keys(ofStudent)).filter((id) => !usual.has(id)));
  const named = own.filter(({ id }) => id.startsWith('custom-') && counted.has(id));
  const nameless = [...counted].filter((id) => !own.some((behavior) => behavior.id === id));
  return [
    ...HEATMAP_BEHAVIORS,
    ...named,
    ...nameless.map((id) => ({ id, name: id.replace(/^custom-/, '自定义行为') })),
  ];
}
