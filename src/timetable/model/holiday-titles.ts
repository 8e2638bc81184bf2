/** How calendars of holidays name a weekend day on which there is school. */
const IS_MADE_UP = /上班|补班|补课|工作日|[（(]班[）)]/;
const SAYS_FREE = /休|假/;
const IS_STATUTORY = /元旦|春节|除夕|清明|劳动节|端午|中秋|国庆/;

/**
 * What the days of a calendar of holidays mean for a school, by their titles; null for those that are only named, as 秋分.
 * Most calendars mark the free ones. Where none is marked, these are the statutory ones, and without those all there are.
 */
export function readHolidayTitles(titles: readonly string[]): ('WORKDAY' | 'HOLIDAY' | null)[] {
  const others = titles.filter((title) => !IS_MADE_UP.test(title));
  const isFree = [SAYS_FREE, IS_STATUTORY].find((marked) => others.some((title) => marked.test(title)));
  return titles.map((title) => {
    if (IS_MADE_UP.test(title)) return 'WORKDAY';
    return !isFree || isFree.test(title) ? 'HOLIDAY' : null;
  });
}
