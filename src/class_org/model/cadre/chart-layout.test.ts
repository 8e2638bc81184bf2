/*
 * Pins the geometry of the chart and the order of the list with exact numbers, worked out from the
 * constants of the layout. A change to a width, gap or line height there is meant to show up here.
 * The names map holds one usable name and one blank, which must be treated like a student who
 * isn't found.
 */
import { expect, test } from 'vitest';
import { buildCadreListDocument } from './cadre-list.ts';
import { type CadreStore, createDefaultCadreStore } from './cadre-store.ts';
import { layoutCadreChart } from './chart-layout.ts';
import { addCadreRole, editCadreNode } from './edit-cadre-store.ts';

const store = createDefaultCadreStore('');
const names = new Map([
  ['s1', '陈思远'],
  ['s2', ' '],
]);
const empty: CadreStore = { ...store, initialNode: null, groups: [] };

test('the default chart has its known measures', () => {
  const { width, height, nodes, links } = layoutCadreChart(store, names);
  // Three departments of 384 with two gaps of 28 and margins of 32 make 1272. The levels are 110,
  // 204 and 332 high; with two gaps of 56 and the margins that is 822.
  expect([width, height]).toEqual([1272, 822]);
  expect(nodes.map((node) => [node.x, node.y, node.width, node.height])).toEqual([
    [492, 32, 288, 110],
    [444, 198, 384, 204],
    [32, 458, 384, 204],
    [444, 458, 384, 332],
    [856, 458, 384, 332],
  ]);
  expect(nodes[3]?.roles.map((card) => [card.x, card.y, card.height])).toEqual([
    [10, 74, 116],
    [198, 74, 116],
    [10, 202, 116],
  ]);
  // The first child lies straight below its parent, so its link is one vertical line. It ends at
  // 190, 8 above the box at 198.
  expect(links.slice(0, 2).map(({ path }) => path)).toEqual([
    'M 636 142 V 190',
    'M 636 402 V 414 Q 636 430 620 430 H 240 Q 224 430 224 446 V 450',
  ]);
});

test('small charts keep a least size', () => {
  expect(layoutCadreChart(empty, names)).toEqual({ nodes: [], links: [], width: 352, height: 180 });
  // The initial node with its margins is 288 + 64 = 352 wide, just the least width.
  expect(layoutCadreChart({ ...store, groups: [] }, names)).toMatchObject({ width: 352, nodes: [{ x: 32 }] });
});

test('texts are wrapped by characters, and cards grow with their names', () => {
  const long = '一二三四五六七八九十'.repeat(2);
  // 25 characters need three lines of ten, so the second is cut to nine and an ellipsis. 𠮷 takes
  // two UTF-16 units, and a split by units would tear it apart.
  const named = addCadreRole(addCadreRole(store, 'core', `${long}一二三四五`), 'core', '𠮷'.repeat(11));
  const filled = { ...named, assignments: { 班长: ['s1'], 副班长: ['s1', 's2'] } };
  const core = layoutCadreChart(editCadreNode(filled, 'rename', 'core', '班级\n核心', ''), names).nodes[1];
  expect(core).toMatchObject({ headerHeight: 66, assignedCount: 3 });
  const [monitor, deputy, longest, rare] = core?.roles ?? [];
  expect(monitor).toMatchObject({ height: 116, studentBadges: [{ width: 57, height: 20 }] });
  // Two badges of 20 with a gap of 4 make 44, and 64 + 44 + 10 = 118 exceeds the least height of
  // 116.
  expect(deputy).toMatchObject({ height: 118, studentBadges: [{}, { name: '名册未找到该学生' }] });
  expect(longest?.lines).toEqual(['一二三四五六七八九十', '一二三四五六七八九…']);
  expect(rare?.lines).toEqual(['𠮷'.repeat(10), '𠮷']);
});

test('the list follows the departments down, those under the class first', () => {
  const alone = { id: 'a', label: '独立', roles: [], parentId: null, annotation: '' };
  const filled = {
    ...store,
    groups: [alone, ...store.groups],
    assignments: { 班长: ['s1'], 学习委员: ['s1'] },
    roleMeta: { 班长: { description: ' ', startDate: '2026-09-01', endDate: '' } },
  };
  const { rows, ...counts } = buildCadreListDocument(filled, names);
  expect(counts).toMatchObject({ departmentCount: 5, roleCount: 10, assignedCount: 2 });
  expect(rows[0]).toMatchObject({
    role: '班长',
    responsibility: '未填写岗位职责',
    startDate: '2026-09-01',
    studentNames: ['陈思远'],
  });
  expect(rows[2]).toMatchObject({
    role: '学习委员',
    startDate: '',
    departmentSegments: [{ id: 'core' }, { id: 'learning' }],
  });
  expect(rows[2]?.responsibility).toBe('学习委员负责协助班主任推进班级事务。');
  // First in the store but last in the list, because it doesn't stand below the class.
  expect(rows.at(-1)).toMatchObject({ role: null, departmentSegments: [{ id: 'a' }] });
  expect(buildCadreListDocument(empty, names)).toMatchObject({ rows: [], departmentCount: 0 });
});
