/** Where an arrow key leads in a row of `count` options, around both ends; Home and End lead to these. */
export function arrowTarget(key: string, index: number, count: number): number | null {
  if (index < 0 || count === 0) return null;
  if (key === 'ArrowRight' || key === 'ArrowDown') return (index + 1) % count;
  if (key === 'ArrowLeft' || key === 'ArrowUp') return (index - 1 + count) % count;
  if (key === 'Home') return 0;
  if (key === 'End') return count - 1;
  return null;
}
