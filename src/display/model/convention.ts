export const CONVENTION_MAX_LENGTH = 200;
export const ARTICLE_MAX_LENGTH = 120;
export const SUBITEM_MAX_LENGTH = 80;

export interface ConventionArticle {
  id: string;
  content: string;
  subitems: readonly string[];
}

const DIGITS = [...'零一二三四五六七八九'];

/** 3 is 三, 21 is 二十一; from a hundred on the digits stay. */
export function chineseOrdinal(number: number): string {
  if (number >= 100) return String(number);
  const tens = Math.floor(number / 10);
  const unit = DIGITS[number % 10];
  if (tens === 0) return unit ?? '';
  return `${tens === 1 ? '' : DIGITS[tens]}十${number % 10 === 0 ? '' : unit}`;
}

/** Of the article or subitem at a place in its list. */
export const articleLabel = (index: number): string => `第${chineseOrdinal(index + 1)}条`;
export const subitemLabel = (index: number): string => `（${chineseOrdinal(index + 1)}）`;

export const wholeSubitems = (subitems: readonly string[]): string[] =>
  subitems.map((text) => text.trim()).filter(Boolean);

/** The whole convention as the displays show it. */
export function buildConventionSummary(articles: readonly Omit<ConventionArticle, 'id'>[]): string {
  const blocks = articles.map(({ content, subitems }, index) =>
    [
      `${articleLabel(index)} ${content.trim()}`,
      ...wholeSubitems(subitems).map((text, place) => subitemLabel(place) + text),
    ].join('\n'),
  );
  return blocks.join('\n\n');
}
