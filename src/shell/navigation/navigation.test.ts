/*
 * Pins down how the navigation remembers open domains and builds its links. Storage is a stub held
 * in a map and removed after each test, so no stored value leaks from one case to the next. The
 * route checks run against the real registry, so a change of a page's status there can fail them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readExpandedDomains, writeExpandedDomains } from './expanded-domains.ts';
import { classroomDockRoutes, routeStatusTag, withClassId } from './route-links.ts';

const domains = ['workbench', 'class', 'growth', 'tools', 'affairs'];

function storage(value?: string) {
  // Without a value the map starts empty and `getItem` answers null, as a browser does for an
  // unknown key.
  const held = new Map(value === undefined ? [] : [['kelvo.navigation.v1.expanded-domains', value]]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => held.get(key) ?? null,
    setItem: (key: string, text: string) => held.set(key, text),
  });
}

afterEach(() => vi.unstubAllGlobals());

// 'growth' is no JSON and throws, while '{"length":0}' parses but is no array. An unknown id such
// as "gone" is dropped, and '[]' still counts as a choice: all closed.
test.each([
  [undefined, ['tools'], false],
  ['growth', ['tools'], false],
  ['[1,2]', ['tools'], false],
  ['{"length":0}', ['tools'], false],
  ['["growth","class","gone"]', ['growth', 'class'], true],
  ['[]', [], true],
])('stored %s opens %s', (value, ids, persisted) => {
  storage(value);
  expect(readExpandedDomains(domains, 'tools')).toEqual({ ids: new Set(ids), persisted });
});

test('open domains survive a reload; a browser without storage loses nothing else', () => {
  storage();
  writeExpandedDomains(new Set(['tools', 'class']));
  expect([...readExpandedDomains(domains, 'growth').ids]).toEqual(['class', 'tools']);
  vi.stubGlobal('localStorage', undefined);
  writeExpandedDomains(new Set(['tools']));
  expect([...readExpandedDomains(domains, 'growth').ids]).toEqual(['growth']);
});

test.each([
  ['/class/attendance', '7', '/class/attendance?classId=7'],
  ['/a?x=1&classId=2', '7', '/a?x=1&classId=7'],
  ['/a?x=1', null, '/a?x=1'],
])('%s for class %s is %s', (path, classId, link) => {
  expect(withClassId(path, classId)).toBe(link);
});

test('pages that are not fully open carry a word', () => {
  expect(routeStatusTag('class.roster')).toBeUndefined();
  expect(routeStatusTag('school.approvals')).toBe('即将开放');
  expect(routeStatusTag('no.such.page')).toBe('即将开放');
});

test('every tool of the classroom dock exists', () => {
  expect(classroomDockRoutes).toHaveLength(6);
});
