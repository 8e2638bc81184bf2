import { studentAlphabetKey } from './student-search.ts';

export interface AlphabetSection {
  /** "A" to "Z", or "#". */
  key: string;
  label: string;
  /** The id of the element to which the index scrolls. */
  targetId: string;
}

export function alphabetAnchorId(anchorPrefix: string, key: string): string {
  return `${anchorPrefix}-student-alpha-${key === '#' ? 'other' : key.toLowerCase()}`;
}

/** The sections of rows already sorted by name. The first row of each carries the anchor id. */
export function buildAlphabetSections<Row>(
  rows: readonly Row[],
  nameOf: (row: Row) => string,
  idOf: (row: Row) => string,
  anchorPrefix: string,
): { sections: AlphabetSection[]; anchorByRowId: Map<string, string> } {
  const sections = new Map<string, AlphabetSection>();
  const anchorByRowId = new Map<string, string>();
  for (const row of rows) {
    const key = studentAlphabetKey(nameOf(row));
    if (sections.has(key)) continue;
    const targetId = alphabetAnchorId(anchorPrefix, key);
    sections.set(key, { key, label: key === '#' ? '·' : key, targetId });
    anchorByRowId.set(idOf(row), targetId);
  }
  return { sections: [...sections.values()], anchorByRowId };
}
