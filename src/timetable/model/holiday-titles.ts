/** How calendars of holidays name a weekend day on which there is school. */
const IS_MADE_UP = /上班|补班|补课|工作日|[（(]班[）)]/;
const SAYS_FREE = /休|假/;
const STATUTORY = '(?:元旦|春节|除夕|清明|劳动节|端午|中秋|国庆)';
const IS_STATUTORY = new RegExp(STATUTORY);
/** Nothing but its name, perhaps with figures and signs: 国庆汇演 is held at school. */
const IS_NAME_OF_STATUTORY = new RegExp(`^(?:(?:国际|五一|和|\\P{L})*${STATUTORY}节?)+\\P{L}*$`, 'u');

/**
 * What the days of a calendar of holidays mean for a school, by their titles; null for those that are only named, as 秋分.
 * Most calendars mark the free ones, but often not the feast itself. Where none is marked, these are the statutory ones,
 * and without those all there are.
 */
export function readHolidayTitles(titles: readonly string[]): ('WORKDAY' | 'HOLIDAY' | null)[] {
  const others = titles.filter((title) => !IS_MADE_UP.test(title));
  const isMarked = others.some((title) => SAYS_FREE.test(title));
  const isStatutory = others.some((title) => IS_STATUTORY.test(title));
  const isFree = (title: string) =>
    isMarked ? SAYS_FREE.test(title) || IS_NAME_OF_STATUTORY.test(title) : !isStatutory || IS_STATUTORY.test(title);
  return titles.map((title) => {
    if (IS_MADE_UP.test(title)) return 'WORKDAY';
    return isFree(title) ? 'HOLIDAY' : null;
  });
}
