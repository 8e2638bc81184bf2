import { expect, test } from 'vitest';
import { readHolidayTitles } from './holiday-titles.ts';

test.each([
  [
    'marked by the calendar',
    ['国庆节（休）', '国庆节（调休工作日）', '国庆节', '教师节'],
    ['HOLIDAY', 'WORKDAY', null, null],
  ],
  ['statutory', ['国庆节', '国庆节（班）', '秋分', '国际劳动妇女节'], ['HOLIDAY', 'WORKDAY', null, null]],
  ["all of a school's own", ['校庆', '开放日', '周六补课'], ['HOLIDAY', 'HOLIDAY', 'WORKDAY']],
])('free days: those %s', (_, titles, types) => {
  expect(readHolidayTitles(titles)).toEqual(types);
});
