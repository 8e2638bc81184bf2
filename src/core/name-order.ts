let collator: Intl.Collator | undefined;

/**
 * The order of names, for screens and lists of the service alike: by pinyin, numbers by their value. As a surname
 * 曾 is read zēng, but the collation knows only céng.
 */
export function compareNames(a: string, b: string): number {
  // Not before something is put in order: the first one takes as long as drawing a page. See `prepareNameOrder`.
  collator ??= new Intl.Collator('zh-CN', { numeric: true, sensitivity: 'base' });
  return collator.compare(a.replaceAll('曾', '增'), b.replaceAll('曾', '增'));
}

/** For a page that is about to show names in their order. */
export const prepareNameOrder = () => void compareNames('', '');
