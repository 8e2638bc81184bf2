/** Offices in the class and clubs are names that a teacher enters. */
export const LONGEST_ENTERED_NAME = 20;
export const MOST_ENTERED_NAMES = 12;

const spelling = new Intl.Collator('zh-CN', { sensitivity: 'accent' }); // letter case makes no difference

export const tidyName = (text: string) => text.trim().replace(/\s+/g, ' ');

export const hasName = (names: readonly string[], name: string) =>
  names.some((present) => spelling.compare(present, name) === 0);
