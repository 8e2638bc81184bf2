/*
 * Checks which day phrases parseDuePhrase takes from the start of a title, and what title, due day
 * and matched text it returns for a given today.
 */
import { expect, test } from 'vitest';
import { parseDuePhrase } from './due-phrase.ts';

const WEDNESDAY = '2026-09-02';
/**
 * The last day of the same week as the Wednesday, since weeks start on Monday: "下周天" said on it
 * means the 13th, not the 6th.
 */
const SUNDAY = '2026-09-06';

// Where no day is taken, both last values are null and the title keeps the phrase. That holds for
// "今天" with nothing after it, and for "本周一" on a Wednesday, when that Monday is past.
test.each([
  [WEDNESDAY, '明天 交材料', '交材料', '2026-09-03', '明天'],
  [WEDNESDAY, ' 后天交材料 ', '交材料', '2026-09-04', '后天'],
  [WEDNESDAY, '今天', '今天', null, null],
  [WEDNESDAY, '周三 开会', '开会', '2026-09-02', '周三'],
  [WEDNESDAY, '周一开会', '开会', '2026-09-07', '周一'],
  [WEDNESDAY, '本周日 大扫除', '大扫除', '2026-09-06', '本周日'],
  [WEDNESDAY, '本周一 开会', '本周一 开会', null, null],
  [WEDNESDAY, '下周一 开会', '开会', '2026-09-07', '下周一'],
  [WEDNESDAY, '下周 周五 班会', '班会', '2026-09-11', '下周 周五'],
  [WEDNESDAY, '周末 聚餐', '周末 聚餐', null, null],
  [WEDNESDAY, '  ', '', null, null],
  [SUNDAY, '下周天 值班', '值班', '2026-09-13', '下周天'],
  [SUNDAY, '本周日 值班', '值班', '2026-09-06', '本周日'],
])('on %s "%s" means "%s", due %s', (today, text, title, dueOn, matchedText) => {
  expect(parseDuePhrase(text, today)).toEqual({ title, dueOn, matchedText });
});
