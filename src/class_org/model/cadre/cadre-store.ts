/** The officers of a class: who holds which position, in which department, and for how long. */
export interface CadreStore {
  version: 3;
  /** The class itself, on top of the chart. */
  initialNode: CadreInitialNode | null;
  /** In the order in which they are shown. */
  groups: CadreGroup[];
  /** Positions that the teacher has added. */
  customRoles: string[];
  /** Students by position. */
  assignments: CadreAssignments;
  roleMeta: Record<string, CadreRoleMeta>;
  /** The latest first, as the snapshots. */
  history: CadreHistoryEntry[];
  snapshots: CadreSnapshot[];
}

export interface CadreInitialNode {
  id: string;
  label: string;
  annotation: string;
}

/** A department with its positions, which have no other id than their names. */
export interface CadreGroup {
  id: string;
  label: string;
  roles: string[];
  /** The initial node or another department; null for one that stands alone. */
  parentId: string | null;
  annotation: string;
}

export type CadreAssignments = Record<string, string[]>;

export interface CadreRoleMeta {
  description: string;
  /** Days as 2026-09-01, or empty. */
  startDate: string;
  endDate: string;
}

export interface CadreHistoryEntry {
  id: string;
  role: string;
  studentId: string;
  studentName: string;
  action: 'appointed' | 'removed';
  at: string;
}

export interface CadreSnapshot {
  id: string;
  name: string;
  createdAt: string;
  assignments: CadreAssignments;
}

/** What the chart points at. */
export type CadreSelection =
  | { kind: 'canvas' }
  | { kind: 'node'; id: string }
  | { kind: 'role'; nodeId: string; role: string }
  | { kind: 'annotation'; nodeId: string };

export const MOST_HISTORY_ENTRIES = 100;
export const MOST_SNAPSHOTS = 10;
export const INITIAL_NODE_ID = 'cadre-initial';

export function createDefaultCadreStore(className: string): CadreStore {
  return {
    version: 3,
    initialNode: { id: INITIAL_NODE_ID, label: className || '班级', annotation: '' },
    groups: defaultGroups(),
    customRoles: [],
    assignments: {},
    roleMeta: {},
    history: [],
    snapshots: [],
  };
}

export function defaultGroups(): CadreGroup[] {
  const group = (id: string, label: string, parentId: string, ...roles: string[]) => ({
    id,
    label,
    roles,
    parentId,
    annotation: '',
  });
  return [
    group('core', '班级核心', INITIAL_NODE_ID, '班长', '副班长'),
    group('learning', '学习与纪律', 'core', '学习委员', '纪律委员'),
    group('service', '生活与服务', 'core', '生活委员', '卫生委员', '劳动委员'),
    group('culture', '文体与宣传', 'core', '文娱委员', '体育委员', '宣传委员'),
  ];
}

/** Throws the first thing that is wrong, in words for the teacher. */
export function validateCadreStore({ initialNode, groups }: CadreStore): void {
  const refuse = (message: string) => {
    throw new Error(message);
  };
  if (initialNode && (!initialNode.id || !initialNode.label.trim())) refuse('初始节点名称不能为空');
  const parents = new Map<string, string | null>(initialNode ? [[initialNode.id, null]] : []);
  const roles = new Set<string>();
  for (const group of groups) {
    if (!group.id || parents.has(group.id)) refuse('部门标识重复');
    if (!group.label.trim()) refuse('部门名称不能为空');
    parents.set(group.id, group.parentId);
    for (const role of group.roles) {
      if (!role.trim() || roles.has(role)) refuse('岗位名称不能为空或重复');
      roles.add(role);
    }
  }
  const free = new Set<string>(); // departments whose parents lead to the top, and not round in a circle
  for (const group of groups) {
    if (group.parentId !== null && !parents.has(group.parentId)) refuse('部门的上级节点不存在');
    const walk = new Set<string>();
    for (let id: string | null = group.id; id !== null && !free.has(id); id = parents.get(id) ?? null) {
      if (walk.has(id)) refuse('部门不能形成循环隶属关系');
      walk.add(id);
    }
    for (const id of walk) free.add(id);
  }
}

/** A position may be called `constructor`. */
export const getCadreAssignments = (assignments: CadreAssignments, role: string): string[] =>
  Object.hasOwn(assignments, role) ? (assignments[role] as string[]) : [];

export const getCadreRoleMeta = (roleMeta: CadreStore['roleMeta'], role: string): CadreRoleMeta =>
  Object.hasOwn(roleMeta, role) ? (roleMeta[role] as CadreRoleMeta) : defaultRoleMeta(role);

export const defaultRoleMeta = (role: string): CadreRoleMeta => ({
  description: `${role}负责协助班主任推进班级事务。`,
  startDate: new Date().toISOString().slice(0, 10),
  endDate: '',
});

export function cadreSelectionNodeId(selection: CadreSelection): string | null {
  if (selection.kind === 'canvas') return null;
  return selection.kind === 'node' ? selection.id : selection.nodeId;
}

/** All positions, department by department. */
export const rolesOf = ({ groups }: Pick<CadreStore, 'groups'>): string[] => groups.flatMap(({ roles }) => roles);

/** The record with one entry changed, or without it. */
export function withEntry<Value>(record: Record<string, Value>, key: string, value?: Value): Record<string, Value> {
  const others = Object.entries(record).filter(([name]) => name !== key);
  return Object.fromEntries(value === undefined ? others : [...others, [key, value]]);
}
