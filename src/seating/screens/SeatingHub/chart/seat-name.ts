/** Latin letters are about half as wide as Chinese characters. */
const widthOf = (text: string) => [...text].reduce((sum, letter) => sum + (letter < '\u2e80' ? 0.6 : 1), 0);

/** How large a name is written: its largest size, how many characters its lines hold, and how many lines it takes. */
export function seatNameSize(name: string): { size: number; width: number; lines: number } {
  const width = widthOf(name);
  const lines = width <= 4 ? 1 : 2;
  return { size: width <= 3 ? 20 : width <= 5 ? 17 : 14, width: Math.max(3, Math.ceil(width / lines)), lines };
}
