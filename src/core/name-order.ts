/**
 * The order of names, for screens and lists of the service alike: by pinyin, numbers by their value. As a surname
 * 曾 is read zēng, but the collation knows only céng.
 */
const collator = new Intl.Collator('zh-CN', { numeric: true, sensitivity: 'base' });

export const compareNames = (a: string, b: string) =>
  collator.compare(a.replaceAll('曾', '增'), b.replaceAll('曾', '增'));
