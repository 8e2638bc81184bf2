import type { ManualTag } from '../contract/people.ts';

/** A teacher's tags once one was added or removed; `tag` is the one that the service has under that name. */
export function tagsAfter(
  held: ManualTag[],
  { name, enabled, tag }: { name: string; enabled: boolean; tag?: ManualTag },
): ManualTag[] {
  if (enabled && tag) return [...held.filter(({ id }) => id !== tag.id), tag];
  const isSame = (other: ManualTag) => other.id === tag?.id || other.name.toLowerCase() === name.toLowerCase();
  return held.filter((other) => !isSame(other));
}
