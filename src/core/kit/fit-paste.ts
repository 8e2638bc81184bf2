/**
 * What a field holds after a paste that would pass its limit: the pasted text is cut, what stood behind the caret stays.
 * Null when the paste fits as it is.
 */
export function fitPaste(
  value: string,
  start: number,
  end: number,
  pasted: string,
  maxLength: number,
): { text: string; caret: number } | null {
  const before = value.slice(0, start);
  const after = value.slice(end);
  const room = Math.max(0, maxLength - before.length - after.length);
  if (pasted.length <= room || !pasted) return null;
  // Half an emoji would be no valid text.
  const kept = pasted.slice(0, room).replace(/[\ud800-\udbff]$/, '');
  return { text: before + kept + after, caret: start + kept.length };
}
