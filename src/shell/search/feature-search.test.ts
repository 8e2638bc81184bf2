/*
 * Checks search ranking against the real route registry rather than made-up entries, so a renamed,
 * reordered or added page can change what is expected here. Most cases go through the teacher's
 * entries; the last one also builds a console's list.
 */
import { expect, test } from 'vitest';
import { RouteRegistry } from '#core/registries/routes.ts';
import { buildFeatureSearchEntries, rankFeatureSearch } from './feature-search.ts';
import { teacherSearchEntries } from './teacher-search-entries.ts';

/**
 * Labels in ranked order, at most eight because the default limit applies.
 */
function found(query: string): string[] {
  return rankFeatureSearch(teacherSearchEntries, query).map((entry) => entry.label);
}

test('an empty query offers the first pages in their order', () => {
  expect(found('  ')).toEqual([
    '开启学校圈',
    '创建团队',
    '学校广场',
    '资源专区',
    '工作台',
    '学生名册',
    '学生评价',
    '待办日历',
  ]);
});

// ROSTER stands in no Chinese label: trimmed and lowercased, it matches through the path.
test.each([
  ['考勤', '考勤点名'],
  ['设置', '设置'],
  [' ROSTER ', '学生名册'],
])('"%s" finds %s first', (query, first) => {
  expect(found(query)[0]).toBe(first);
});

test('the name of a domain finds its pages', () => {
  const tools = rankFeatureSearch(teacherSearchEntries, '工具');
  // Eight is the limit of the ranking, not the size of the domain.
  expect(tools).toHaveLength(8);
  expect(new Set(tools.map((entry) => entry.domainLabel))).toEqual(new Set(['工具']));
});

test('a page outside the navigation is found by its name, after all others', () => {
  expect(found('回收站')).toEqual(['班级回收站']);
  expect(found('花边')).toEqual(['花边字']);
  // A name-only entry scores 1, while the weakest ordinary match scores 40.
  expect(found('行为').at(-1)).toBe('行为记录');
  // Its domain does not count for such an entry, only its label.
  expect(found('成长')).not.toContain('行为记录');
});

test('nothing matches words that stand nowhere together', () => {
  // The two spaces become one, but the path has a slash between the words.
  expect(found('class  roster')).toEqual([]);
});

test('a teacher finds no retired page and none that needs a record; a console finds only its own', () => {
  const paths = teacherSearchEntries.map((entry) => entry.path);
  expect(paths).not.toContain('/platform/growth');
  expect(paths.some((path) => path.includes(':'))).toBe(false);
  const ofSchool = buildFeatureSearchEntries(RouteRegistry.all, new Map(), 'school-admin');
  expect(ofSchool).toHaveLength(15);
  expect(ofSchool[0]?.id).toBe('school.overview');
});
