/*
 * Turns stored or received data into a chart that has passed validation, or throws. Small readers
 * check one kind of value each and stop at the first wrong type, so nothing is half accepted.
 * Version 3 data brings its own structure, while version 2 groups go through `migrated`, which
 * puts a root above them. The result is validated, and validated again if `withDefaultHierarchy`
 * moves departments.
 */
import { isRecord } from '#core/is-record.ts';
import {
  type CadreAssignments,
  type CadreGroup,
  type CadreHistoryEntry,
  type CadreInitialNode,
  type CadreRoleMeta,
  type CadreSnapshot,
  type CadreStore,
  defaultGroups,
  INITIAL_NODE_ID,
  validateCadreStore,
} from './cadre-store.ts';

/**
 * The root's id when a version 2 department already uses the usual one.
 */
const MIGRATED_ID = 'cadre-initial-migrated';

/** Reads what was stored or received. `isLegacy`: of version 2, which knew no hierarchy. Bad data is refused as it is. */
export function parseCadreStore(text: string, className: string, isLegacy = false): CadreStore {
  // Text that is not JSON fails here with the parser's own error, not with one of the messages
  // below.
  return readCadreStore(JSON.parse(text), className, isLegacy);
}

export function readCadreStore(value: unknown, className: string, isLegacy = false): CadreStore {
  const stored = objectOf(value);
  if (!isLegacy && stored.version !== 3) throw new Error('班干部配置版本无法识别，原数据已保留');
  // Read ahead of the structure, because `migrated` needs the names to find roles without a
  // department.
  const customRoles = namesOf(stored.customRoles ?? []);
  const structure = isLegacy ? migrated(stored.groups, className, customRoles) : readStructure(stored);
  // Missing lists, role details and assignments become empty. A version 3 chart without `groups`
  // is refused, though, and so is one whose `initialNode` is absent rather than null.
  const store: CadreStore = {
    version: 3,
    ...structure,
    customRoles,
    roleMeta: recordOf(stored.roleMeta, readRoleMeta),
    history: listOf(stored.history ?? []).map(readHistoryEntry),
    snapshots: listOf(stored.snapshots ?? []).map(readSnapshot),
    assignments: readAssignments(stored.assignments ?? {}),
  };
  validateCadreStore(store);
  return withDefaultHierarchy(store);
}

function objectOf(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) throw new Error('班干部配置格式无效，原数据已保留');
  return value;
}

function textOf(value: unknown): string {
  if (typeof value !== 'string') throw new Error('班干部配置包含无效文本，原数据已保留');
  return value;
}

function listOf(value: unknown): unknown[] {
  if (!Array.isArray(value)) throw new Error('班干部配置列表无效，原数据已保留');
  return value;
}

/**
 * Trimming comes before the Set, so that names differing only in outer blanks become one: " a",
 * "a" and "" give just "a". The first occurrence sets the order.
 */
const namesOf = (value: unknown): string[] => [
  ...new Set(
    listOf(value)
      .map((name) => textOf(name).trim())
      .filter(Boolean),
  ),
];

const recordOf = <Value>(value: unknown, read: (entry: unknown) => Value): Record<string, Value> =>
  Object.fromEntries(Object.entries(objectOf(value ?? {})).map(([name, entry]) => [name, read(entry)]));

/**
 * `objectOf` sees the value before `recordOf` could replace a missing one by an empty record. That
 * makes assignments obligatory in a snapshot, while the chart's own get their default from the
 * caller.
 */
const readAssignments = (value: unknown): CadreAssignments => recordOf(objectOf(value), namesOf);

type Structure = Pick<CadreStore, 'initialNode' | 'groups'>;

const readStructure = ({ initialNode, groups }: Record<string, unknown>): Structure => ({
  initialNode: initialNode === null ? null : readInitialNode(initialNode),
  groups: listOf(groups).map(readGroup),
});

function readInitialNode(value: unknown): CadreInitialNode {
  const { id, label, annotation } = objectOf(value);
  return { id: textOf(id), label: textOf(label), annotation: textOf(annotation) };
}

function readGroup(value: unknown): CadreGroup {
  const { id, label, roles, parentId, annotation } = objectOf(value);
  return {
    id: textOf(id),
    label: textOf(label).trim(),
    roles: namesOf(roles),
    parentId: parentId === null ? null : textOf(parentId),
    annotation: textOf(annotation),
  };
}

function migrated(stored: unknown, className: string, customRoles: string[]): Structure {
  // Only an absent list brings the default departments; an empty one stays empty.
  let groups = stored === undefined ? defaultGroups() : listOf(stored).map(readLegacyGroup);
  const has = (id: string) => groups.some((group) => group.id === id);
  const initialNode = { id: INITIAL_NODE_ID, label: className || '班级', annotation: '' };
  // Legacy departments are read with `INITIAL_NODE_ID` as their parent. One that has this id
  // itself would be its own parent, so the root takes the other id and all departments are hung
  // under it.
  if (has(INITIAL_NODE_ID)) {
    if (has(MIGRATED_ID)) throw new Error('旧架构节点标识冲突，原数据已保留');
    initialNode.id = MIGRATED_ID;
    groups = groups.map((group) => ({ ...group, parentId: MIGRATED_ID }));
  }
  // Custom roles that stand in no department would not show up in `groups`. They are gathered in
  // one of their own: with "a" placed and custom roles "a" and "b", only "b" goes there.
  const roles = customRoles.filter((role) => !groups.some((group) => group.roles.includes(role)));
  if (roles.length > 0) {
    let id = 'custom';
    // Lengthens the id until it is free: custom, custom-legacy, custom-legacy-legacy.
    while (has(id)) id += '-legacy';
    groups = [...groups, { id, label: '自定义岗位', roles, parentId: initialNode.id, annotation: '' }];
  }
  return { initialNode, groups };
}

function readLegacyGroup(value: unknown): CadreGroup {
  const { id, label, roles } = objectOf(value);
  return {
    id: textOf(id),
    label: textOf(label).trim() || '未命名部门',
    roles: namesOf(roles),
    parentId: INITIAL_NODE_ID,
    annotation: '',
  };
}

function readRoleMeta(value: unknown): CadreRoleMeta {
  const { description, startDate, endDate } = objectOf(value);
  return { description: textOf(description), startDate: textOf(startDate), endDate: textOf(endDate) };
}

function readHistoryEntry(value: unknown): CadreHistoryEntry {
  const { action, id, role, studentId, studentName, at } = objectOf(value);
  // Besides refusing other words, this narrows `action` to the two values that the entry's type
  // allows.
  if (action !== 'appointed' && action !== 'removed') throw new Error('任命历史格式无效，原数据已保留');
  return {
    id: textOf(id),
    role: textOf(role),
    studentId: textOf(studentId),
    studentName: textOf(studentName),
    action,
    at: textOf(at),
  };
}

function readSnapshot(value: unknown): CadreSnapshot {
  const { id, name, createdAt, assignments } = objectOf(value);
  return {
    id: textOf(id),
    name: textOf(name),
    createdAt: textOf(createdAt),
    assignments: readAssignments(assignments),
  };
}

/** Older charts have the default departments beside 班级核心, which leads them. */
function withDefaultHierarchy(store: CadreStore): CadreStore {
  const rootId = store.initialNode?.id;
  const isUnderRoot = ({ parentId }: CadreGroup) => parentId === rootId;
  const led = ['learning', 'service', 'culture'];
  // Nothing moves unless there is a root with `core` directly under it.
  if (!rootId || !store.groups.some((group) => group.id === 'core' && isUnderRoot(group))) return store;
  // Only departments still directly under the root are moved, so one placed elsewhere keeps its
  // parent. A second pass finds none left to move.
  const groups = store.groups.map((group) =>
    led.includes(group.id) && isUnderRoot(group) ? { ...group, parentId: 'core' } : group,
  );
  const arranged = { ...store, groups };
  // The parents have changed since the first validation, so the new tree is checked as well.
  validateCadreStore(arranged);
  return arranged;
}
