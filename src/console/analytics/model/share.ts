/** In percent with one decimal; nobody can be a share of nobody. Dividing first would make 14 of 29 of 200. */
export const share = (part: number, whole: number): number | null =>
  whole > 0 ? Math.round((part * 1000) / whole) / 10 : null;
