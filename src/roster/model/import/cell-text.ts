const INVISIBLE = /[\u00a0\u200b]/g;

/** A cell as it is kept: one line, without what only looks like a blank. */
export function cleanCellText(value: unknown): string {
  return String(value ?? '')
    .normalize('NFKC')
    .replace(INVISIBLE, ' ')
    .replace(/[\r\n]+/g, ' ')
    .trim();
}

/** A header as it is compared: 学号（必填） is 学号必填, Student_No is studentno. */
export function normalizeHeader(text: string): string {
  return text
    .normalize('NFKC')
    .trim()
    .toLowerCase()
    .replace(/[\s_.\-—–/\\:：,，;；()（）[\]【】]+/g, '');
}

/** Latin synonyms are short: inside another word, as id in David, they mean nothing. */
export const isLatin = (form: string) => /^[a-z0-9]+$/.test(form);

export function normalizeHeaders(texts: readonly string[]): string[] {
  return texts.map(normalizeHeader).filter(Boolean);
}
