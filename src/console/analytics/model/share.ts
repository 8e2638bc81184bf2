/** In percent with one decimal. It multiplies first: divided first, 29 of 200 make a little less than 14.5. */
export const share = (part: number, whole: number): number | null =>
  whole > 0 ? Math.round((part * 1000) / whole) / 10 : null;
