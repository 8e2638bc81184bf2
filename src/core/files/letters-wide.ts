/** How many Latin letters wide a line is in a table; a Chinese character is two of them. */
export const lettersWide = (line: string) =>
  Array.from(line).reduce((sum, one) => sum + (one.charCodeAt(0) > 255 ? 2 : 1), 0);
