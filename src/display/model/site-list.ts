const separators = /[\s,，]+/;

export const splitSites = (text: string): string[] => text.split(separators).filter(Boolean);

/** Sites as they stand in their box, one per line. */
export interface TypedSites {
  sites: readonly string[];
  caret: number;
  /** Where a separator was typed that doesn't show yet: what is typed there begins a new site. */
  gap: number | null;
}

const endsSite = (text: string) => /[\s,，]$/.test(text);
const beginsSite = (text: string) => /^[^\s,，]/.test(text);

/** What comes of a change of the box, which is then written anew, without separators that separate nothing. */
export function typeSites(former: TypedSites, typed: string, typedCaret: number): TypedSites {
  let before = typed.slice(0, typedCaret);
  let after = typed.slice(typedCaret);
  const { gap } = former;
  const shown = former.sites.join('\n');
  const isTypedInGap =
    gap !== null && typedCaret > gap && before.startsWith(shown.slice(0, gap)) && after === shown.slice(gap);
  if (isTypedInGap) {
    before = `${before.slice(0, gap)}\n${before.slice(gap)}`;
    if (gap === 0) after = `\n${after}`;
  }

  const sites = splitSites(before + after);
  const text = splitSites(before).join('\n');
  const isSeparated = endsSite(before);
  // A separator shows as a line's end where a site follows it.
  if (text && isSeparated && beginsSite(after)) return { sites, caret: text.length + 1, gap: null };
  return { sites, caret: text.length, gap: isSeparated ? text.length : null };
}
