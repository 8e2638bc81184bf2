import { expect, test } from 'vitest';
import { readHolidayTitles } from './holiday-titles.ts';

test.each([
  [
    'marked by the calendar',
    ['国庆节（休）', '国庆节（调休工作日）', '教师节', '国庆汇演'],
    ['HOLIDAY', 'WORKDAY', null, null],
  ],
  [
    'marked by the calendar, and the feast itself',
    ['国庆节', '国庆节假期', '中秋节、国庆节', '五一国际劳动节', '🎉元旦 (1.1)', '国际劳动妇女节', '清明节 补班'],
    ['HOLIDAY', 'HOLIDAY', 'HOLIDAY', 'HOLIDAY', 'HOLIDAY', null, 'WORKDAY'],
  ],
  ['statutory', ['国庆节', '国庆节（班）', '秋分', '国际劳动妇女节'], ['HOLIDAY', 'WORKDAY', null, null]],
  ["all of a school's own", ['校庆', '开放日', '周六补课'], ['HOLIDAY', 'HOLIDAY', 'WORKDAY']],
])('free days: those %s', (_, titles, types) => {
  expect(readHolidayTitles(titles)).toEqual(types);
});
