export const defaultClassPositions = [
  '班长',
  '副班长',
  '学习委员',
  '纪律委员',
  '生活委员',
  '体育委员',
  '劳动委员',
  '卫生委员',
  '文娱委员',
  '电教委员',
];

const LONGEST_POSITION = 20;
const MOST_POSITIONS = 100;

export function normalizeClassPosition(position: string): string {
  return position.normalize('NFKC').trim().replace(/\s+/g, ' ');
}

/** One tidy list of several; an entry that is too long for an office is left out. */
export function mergeClassPositions(...lists: readonly (readonly string[])[]): string[] {
  const positions = lists
    .flat()
    .map(normalizeClassPosition)
    .filter((position) => position !== '' && position.length <= LONGEST_POSITION);
  return [...new Set(positions)].slice(0, MOST_POSITIONS);
}

/** The offices in one cell of a list, as 班长、数学科代表. */
export function parseClassPositionsText(text: string | null | undefined): string[] {
  return mergeClassPositions((text ?? '').split(/[，,、；;\n\r|]/));
}

/** 数学 gives 数学科代表. */
export function subjectRepresentativeSuggestions(subjectNames: readonly string[]): string[] {
  const positions = subjectNames
    .map((name) => name.trim())
    .filter(Boolean)
    .map((name) => `${name}科代表`);
  return [...new Set(positions)].filter((position) => position.length <= LONGEST_POSITION);
}
