/** In the order in which they are placed. */
export const regions = [
  { name: '西北', hint: '面积大、降水少' },
  { name: '东北', hint: '黑土地与平原' },
  { name: '西南', hint: '高原与山地' },
  { name: '华北', hint: '黄河下游平原' },
  { name: '华中', hint: '长江中游平原' },
  { name: '华东', hint: '沿海与长江三角洲' },
  { name: '华南', hint: '热带、亚热带沿海' },
  { name: '青藏', hint: '世界屋脊' },
] as const;
export type Region = (typeof regions)[number];

export interface MapPuzzle {
  cards: readonly Region[];
  /** So many of the regions lie on the board. */
  placed: number;
  /** Picked out of turn. */
  marked: Region | null;
}

export function newPuzzle(random: () => number = Math.random): MapPuzzle {
  const cards: Region[] = [...regions];
  for (let last = cards.length - 1; last > 0; last -= 1) {
    const partner = Math.floor(random() * (last + 1));
    [cards[last], cards[partner]] = [cards[partner] as Region, cards[last] as Region];
  }
  return { cards, placed: 0, marked: null };
}

export const isPlaced = ({ placed }: MapPuzzle, region: Region) => regions.indexOf(region) < placed;

/** Places the region whose turn it is, and marks any other; pressed again, that is marked no longer. */
export function pressCard(puzzle: MapPuzzle, region: Region): MapPuzzle {
  if (isPlaced(puzzle, region)) return puzzle;
  if (region === regions[puzzle.placed]) return { ...puzzle, placed: puzzle.placed + 1, marked: null };
  return { ...puzzle, marked: puzzle.marked === region ? null : region };
}
