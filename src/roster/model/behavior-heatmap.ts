import { type Behavior, type BehaviorCountMap, defaultBehaviors } from '#growth/model/behavior-counts.ts';

/** The usual behaviors, then the class's own, as far as they were ever counted. */
export function heatmapBehaviorList(counts: BehaviorCountMap, own: readonly Behavior[]): Behavior[] {
  const usual = new Set(defaultBehaviors.flatMap(({ id, aliases = [] }) => [id, ...aliases]));
  const byStudent = Object.values(counts).flatMap((ofDay) => Object.values(ofDay));
  const counted = new Set(byStudent.flatMap((ofStudent) => Object.keys(ofStudent)).filter((id) => !usual.has(id)));
  const named = own.filter(({ id }) => id.startsWith('custom-') && counted.has(id));
  const nameless = [...counted].filter((id) => !own.some((behavior) => behavior.id === id));
  return [...defaultBehaviors, ...named, ...nameless.map((id) => ({ id, name: id.replace(/^custom-/, '自定义行为') }))];
}
