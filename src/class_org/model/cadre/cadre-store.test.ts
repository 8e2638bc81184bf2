/*
 * Checks the life of a cadre store from the stored text to the edited chart: parsing and its
 * refusals, migration of the former version, the copy kept in browser storage, and the edits to
 * positions and nodes. The tests share one default store and derive changed copies from it, so an
 * edit that altered its input would disturb the tests after it. Refusals are compared by their
 * Chinese message, which makes the wording part of what is checked.
 */
import { expect, test } from 'vitest';
import { type CadreGroup, type CadreStore, createDefaultCadreStore, getCadreAssignments } from './cadre-store.ts';
import {
  addCadreRole,
  cadreDeleteBlockReason,
  deleteCadreSelection,
  editCadreNode,
  moveCadreRoleToGroup,
  moveCadreRoleWithinGroup,
} from './edit-cadre-store.ts';
import { cadreStoreKey, loadCadreStore, saveCadreStore } from './local-copy.ts';
import { parseCadreStore } from './parse-cadre-store.ts';

const store = createDefaultCadreStore('初二3班');
/**
 * A department directly below the class unless `change` says otherwise. Its label equals its id.
 */
const group = (id: string, change: Partial<CadreGroup> = {}): CadreGroup => ({
  id,
  label: id,
  roles: [],
  parentId: 'cadre-initial',
  annotation: '',
  ...change,
});
/**
 * Goes through JSON, where a key set to undefined disappears; `{ initialNode: undefined }` thus
 * tests a missing field, while null survives as a value. The class name passed on is empty.
 */
const read = (change: object, isLegacy = false) =>
  parseCadreStore(JSON.stringify({ ...store, ...change }), '', isLegacy);
const places = ({ groups }: CadreStore) => groups.map(({ id, parentId }) => [id, parentId]);
const rolesOf = ({ groups }: CadreStore, id: string) => groups.find((one) => one.id === id)?.roles;

// Each case breaks one rule of an otherwise valid store. ' 班长' clashes with '班长' although
// validateCadreStore compares names as they are, so the parser has to trim before it validates.
// The last case fails because the initial node's id counts as taken.
test.each([
  [{ version: 2 }, '班干部配置版本无法识别，原数据已保留'],
  [{ initialNode: undefined }, '班干部配置格式无效，原数据已保留'],
  [{ groups: [{ ...group('a'), annotation: undefined }] }, '班干部配置包含无效文本，原数据已保留'],
  [{ groups: [{ ...group('a'), parentId: undefined }] }, '班干部配置包含无效文本，原数据已保留'],
  [{ groups: {} }, '班干部配置列表无效，原数据已保留'],
  [{ history: [{ action: 'lost' }] }, '任命历史格式无效，原数据已保留'],
  [{ groups: [group('a', { roles: ['班长'] }), group('b', { roles: [' 班长'] })] }, '岗位名称不能为空或重复'],
  [{ groups: [group('a', { parentId: 'b' }), group('b', { parentId: 'a' })] }, '部门不能形成循环隶属关系'],
  [{ groups: [group('a', { parentId: 'nowhere' })] }, '部门的上级节点不存在'],
  [{ groups: [group('a', { label: ' ' })] }, '部门名称不能为空'],
  [{ groups: [group('cadre-initial')] }, '部门标识重复'],
])('%o is refused and kept', (change, message) => {
  expect(() => read(change)).toThrow(message);
});

test('names are tidied, and the default departments stand below 班级核心', () => {
  // `learning` comes in below the class and is expected below `core`, whereas `own`, which is no
  // default department, stays where it was. The missing history must not be refused.
  const groups = [group('core', { roles: [' 班长 ', '', '班长'] }), group('learning'), group('own')];
  const found = read({ groups, initialNode: store.initialNode, history: undefined });
  expect(rolesOf(found, 'core')).toEqual(['班长']);
  expect(places(found)).toEqual([
    ['core', 'cadre-initial'],
    ['learning', 'core'],
    ['own', 'cadre-initial'],
  ]);
  // null is a valid state, a chart without a top, and must not be replaced by a default node.
  expect(read({ initialNode: null, groups: [] }).initialNode).toBeNull();
});

test('a chart of the former version gains its hierarchy', () => {
  const legacy = (change: object) => read({ version: undefined, initialNode: undefined, ...change }, true);
  expect(places(legacy({ groups: undefined }))).toEqual(places(store));
  // A department already has the usual id of the initial node, so the new node takes the one with
  // the suffix and the department hangs below it. With both ids taken, as in the next case,
  // migration refuses. The label 班级 stands in for the empty class name.
  expect(legacy({ groups: [group('cadre-initial')] })).toMatchObject({
    initialNode: { id: 'cadre-initial-migrated', label: '班级' },
    groups: [{ id: 'cadre-initial', parentId: 'cadre-initial-migrated' }],
  });
  expect(() => legacy({ groups: [group('cadre-initial'), group('cadre-initial-migrated')] })).toThrow('标识冲突');
  // 班长 already has a department, so just 领读员 is gathered into the new one. That one is called
  // `custom-legacy` because `custom` is in use.
  expect(legacy({ groups: [group('custom', { roles: ['班长'] })], customRoles: ['班长', '领读员'] }).groups[1]).toEqual(
    group('custom-legacy', { label: '自定义岗位', roles: ['领读员'] }),
  );
});

test('the copy in the browser is read in either version, written in the latest, and never repaired', () => {
  const kept = new Map<string, string>();
  // The two storage methods that loading and saving need, over a map that the test can look into.
  // A missing key gives null, as in the browser.
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  };
  // The slash and the Chinese characters make the encoding of the key visible.
  const classId = '初二/3';
  expect(loadCadreStore(storage, classId, '')).toEqual(createDefaultCadreStore(''));
  kept.set(cadreStoreKey(classId, 2), JSON.stringify({ groups: [group('old', { roles: ['班长'] })] }));
  const migrated = loadCadreStore(storage, classId, '初二3班');
  expect(migrated.initialNode?.label).toBe('初二3班');

  saveCadreStore(storage, classId, migrated);
  // The former copy is still in the map. Read with an empty class name, it would be labelled 班级,
  // so getting 初二3班 back shows that the latest version is looked up first.
  expect(loadCadreStore(storage, classId, '')).toEqual(migrated);
  // Written out in full so that a change to the key is noticed: charts saved under the former one
  // would no longer be found.
  expect(kept.has('kelvo.class-cadres.v3:%E5%88%9D%E4%BA%8C%2F3')).toBe(true);
  expect(() => saveCadreStore(storage, '', migrated)).toThrow('请先选择班级');
});

test('positions are added, moved and deleted; whoever holds one keeps it', () => {
  // Plain objects inherit a property of this name, so a lookup without Object.hasOwn would find a
  // function instead of no students. The spaces around it are trimmed.
  const added = addCadreRole(store, 'learning', ' constructor ');
  expect(rolesOf(added, 'learning')).toEqual(['学习委员', '纪律委员', 'constructor']);
  expect(getCadreAssignments(added.assignments, 'constructor')).toEqual([]);
  expect(() => addCadreRole(added, 'core', 'constructor')).toThrow('岗位名称不能为空或重复');
  expect(() => addCadreRole(added, 'cadre-initial', '领读员')).toThrow('请先选择所属部门');

  // A position dropped on itself gives back the very same object, not an equal copy.
  expect(moveCadreRoleWithinGroup(added, 'learning', 'constructor', 'constructor', 'after')).toBe(added);
  const first = moveCadreRoleWithinGroup(added, 'learning', 'constructor', '学习委员', 'before');
  expect(rolesOf(first, 'learning')).toEqual(['constructor', '学习委员', '纪律委员']);
  const moved = moveCadreRoleToGroup(first, 'constructor', 'core');
  expect([rolesOf(moved, 'core'), rolesOf(moved, 'learning')]).toEqual([
    ['班长', '副班长', 'constructor'],
    ['学习委员', '纪律委员'],
  ]);

  const selection = { kind: 'role', nodeId: 'core', role: 'constructor' } as const;
  // The same position with one holder, s1. Deletion is refused while the assignment stands, and
  // goes through for `moved`, where nobody holds it.
  const held = { ...moved, assignments: Object.fromEntries([['constructor', ['s1']]]) };
  expect(() => deleteCadreSelection(held, selection)).toThrow('该岗位已有学生任命，请先解除任命后再删除岗位。');
  expect(deleteCadreSelection(moved, selection)).toMatchObject({ customRoles: [], roleMeta: {} });
  // The reason is returned here as text, whereas deleteCadreSelection throws it. The untouched
  // store never had this position.
  expect(cadreDeleteBlockReason(store, selection)).toBe('岗位已不存在，请重新选择');
});

test('nodes are made, named and removed', () => {
  expect(() => editCadreNode(store, 'child', 'core', '宣传组', 'learning')).toThrow('部门标识重复');
  expect(() => editCadreNode(store, 'initial', null, '班级', 'new')).toThrow('已有初始节点，请使用重命名');
  expect(() => editCadreNode(store, 'rename', 'core', '  ', '')).toThrow('名称不能为空');
  const noted = editCadreNode(store, 'annotation', 'core', ' 每月述职 ', '');
  expect(noted.groups[0]?.annotation).toBe('每月述职');
  // A blank annotation is trimmed to an empty one, which brings back the original store.
  expect(editCadreNode(noted, 'annotation', 'core', ' ', '')).toEqual(store);

  const blocked = '该节点含岗位或下设子部门，请先移出或删除其中的内容。';
  expect(cadreDeleteBlockReason(store, { kind: 'node', id: 'cadre-initial' })).toBe(blocked);
  // With its one department standing alone, the initial node has nothing below it and can be
  // deleted. A new initial node doesn't adopt that department: its parent stays null.
  const alone = read({ groups: [group('a', { parentId: null })] });
  const rootless = deleteCadreSelection(alone, { kind: 'node', id: 'cadre-initial' });
  expect(rootless.initialNode).toBeNull();
  expect(places(editCadreNode(rootless, 'initial', null, '初二3班', 'new'))).toEqual([['a', null]]);
});
