// Offices in the class and clubs are names that a teacher enters.

const spelling = new Intl.Collator('zh-CN', { sensitivity: 'accent' }); // letter case makes no difference

export const tidyName = (text: string) => text.trim().replace(/\s+/g, ' ');

export const hasName = (names: readonly string[], name: string) =>
  names.some((present) => spelling.compare(present, name) === 0);
