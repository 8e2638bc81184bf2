const KEY = 'kelvo.navigation.v1.expanded-domains';

type ExpandedDomains = {
  ids: ReadonlySet<string>;
  /** False until the teacher has opened or closed a domain herself. */
  persisted: boolean;
};

export function readExpandedDomains(knownIds: readonly string[], currentId: string): ExpandedDomains {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? 'null');
    if (Array.isArray(stored) && stored.every((id) => typeof id === 'string')) {
      return { ids: new Set(stored.filter((id) => knownIds.includes(id))), persisted: true };
    }
  } catch {
    // Nothing stored, or nothing readable.
  }
  return { ids: new Set([currentId]), persisted: false };
}

export function writeExpandedDomains(ids: ReadonlySet<string>): void {
  try {
    localStorage.setItem(KEY, JSON.stringify([...ids].sort()));
  } catch {
    // The groups stay as they are until the page is reloaded.
  }
}
