/*
 * Makes changed copies of a cadre chart and decides which changes are allowed. Edits look up their
 * target by id or name, throw a message when it is missing, build the new store by spreading the
 * old one, and mostly pass it through `checked`. The store given is not mutated, so after an
 * exception the caller still holds a usable chart. Moves that change nothing return the same
 * object. Deletion first asks `cadreDeleteBlockReason`, then hands nodes and annotations on to the
 * ordinary edits.
 */
import {
  type CadreGroup,
  type CadreSelection,
  type CadreStore,
  defaultRoleMeta,
  getCadreAssignments,
  validateCadreStore,
  withEntry,
} from './cadre-store.ts';

// Each edit gives a new store and refuses, in words for the teacher, what would break one.

export type CadreNodeEdit = 'initial' | 'child' | 'independent' | 'rename' | 'annotation';

/**
 * Returns its argument so that it can wrap a return expression. The validator refuses by throwing,
 * so an invalid store doesn't reach the caller.
 */
function checked(store: CadreStore): CadreStore {
  validateCadreStore(store);
  return store;
}

const groupOf = ({ groups }: CadreStore, id: string | null) => groups.find((group) => group.id === id);
/**
 * With no initial node the left side is undefined, which is not equal to a null id. A null
 * selection thus falls through to `groupOf` and finds nothing.
 */
const nodeOf = (store: CadreStore, id: string | null) =>
  store.initialNode?.id === id ? store.initialNode : groupOf(store, id);
const withRoles = (store: CadreStore, change: (group: CadreGroup) => string[]): CadreStore => ({
  ...store,
  groups: store.groups.map((group) => ({ ...group, roles: change(group) })),
});

/** `newId` is that of the node that 'initial', 'child' and 'independent' make. */
export function editCadreNode(
  store: CadreStore,
  kind: CadreNodeEdit,
  nodeId: string | null,
  text: string,
  newId: string,
): CadreStore {
  const written = text.trim();
  // An annotation may be empty: that is how `deleteCadreSelection` clears one.
  if (!written && kind !== 'annotation') throw new Error('名称不能为空');
  const target = nodeOf(store, nodeId);
  if (kind === 'initial') {
    if (store.initialNode) throw new Error('已有初始节点，请使用重命名');
    return checked({ ...store, initialNode: { id: newId, label: written, annotation: '' } });
  }
  if (kind === 'child' || kind === 'independent') {
    if (kind === 'child' && !target) throw new Error('请先选择初始节点或部门');
    // A child of the initial node gets that node's id as `parentId`, although the node is not
    // itself in `groups`. For 'independent' the given `nodeId` plays no part.
    const parentId = kind === 'child' && target ? target.id : null;
    return checked({
      ...store,
      groups: [...store.groups, { id: newId, label: written, roles: [], parentId, annotation: '' }],
    });
  }
  if (!target) throw new Error('请先选择节点');
  const change = kind === 'annotation' ? { annotation: written } : { label: written };
  // `target` is an object out of this very store, so comparing by identity changes exactly one
  // node, be it the initial one or a group.
  return checked({
    ...store,
    initialNode: store.initialNode === target ? { ...store.initialNode, ...change } : store.initialNode,
    groups: store.groups.map((group) => (group === target ? { ...group, ...change } : group)),
  });
}

/**
 * The initial node has no roles and isn't found by `groupOf`, so only its children count.
 */
const holdsSomething = (store: CadreStore, nodeId: string) =>
  store.groups.some(({ parentId }) => parentId === nodeId) || (groupOf(store, nodeId)?.roles.length ?? 0) > 0;

export function removeCadreNode(store: CadreStore, nodeId: string): CadreStore {
  // Without this refusal, children would keep a `parentId` that no longer leads to a node.
  if (holdsSomething(store, nodeId)) throw new Error('请先移出岗位和下设子部门');
  return checked({
    ...store,
    initialNode: store.initialNode?.id === nodeId ? null : store.initialNode,
    groups: store.groups.filter(({ id }) => id !== nodeId),
  });
}

export function addCadreRole(store: CadreStore, groupId: string | null, name: string): CadreStore {
  const role = name.trim();
  // A name must be unique in the whole chart, not just in its department, because `assignments`
  // and `roleMeta` are keyed by the name alone.
  if (!role || store.groups.some(({ roles }) => roles.includes(role))) throw new Error('岗位名称不能为空或重复');
  if (!groupOf(store, groupId)) throw new Error('请先选择所属部门');
  return checked({
    ...withRoles(store, ({ id, roles }) => (id === groupId ? [...roles, role] : roles)),
    customRoles: [...store.customRoles, role],
    roleMeta: withEntry(store.roleMeta, role, defaultRoleMeta(role)),
  });
}

/** To the end of another department. */
export function moveCadreRoleToGroup(store: CadreStore, role: string, targetGroupId: string): CadreStore {
  if (!groupOf(store, targetGroupId) || !store.groups.some(({ roles }) => roles.includes(role))) {
    throw new Error('岗位或目标部门不存在');
  }
  return checked(
    withRoles(store, ({ id, roles }) => {
      // The role is filtered out of every group but the target, so it ends up in one place. If the
      // target has it already, it keeps its position there.
      if (id !== targetGroupId) return roles.filter((name) => name !== role);
      return roles.includes(role) ? roles : [...roles, role];
    }),
  );
}

/** Beside another position of the same department. */
export function moveCadreRoleWithinGroup(
  store: CadreStore,
  groupId: string,
  role: string,
  anchorRole: string,
  side: 'before' | 'after',
): CadreStore {
  const group = groupOf(store, groupId);
  if (!group?.roles.includes(role) || !group.roles.includes(anchorRole)) throw new Error('岗位排序目标不存在');
  // This has to come before the search below: `others` would lack the anchor, and `indexOf` would
  // give -1.
  if (role === anchorRole) return store;
  const others = group.roles.filter((name) => name !== role);
  // The anchor is looked up after the role has been taken out, so the index needs no correction.
  // With A, B, C, moving A after C gives `others` B, C and place 2, hence B, C, A.
  const place = others.indexOf(anchorRole) + (side === 'after' ? 1 : 0);
  const moved = [...others.slice(0, place), role, ...others.slice(place)];
  return checked(withRoles(store, ({ id, roles }) => (id === groupId ? moved : roles)));
}

/** A department changes places with its neighbour under the same parent. */
export function moveCadreGroup(store: CadreStore, groupId: string, direction: 'up' | 'down'): CadreStore {
  const group = groupOf(store, groupId);
  const neighbour = group && siblingsOf(store, group)[direction === 'up' ? 'before' : 'after'];
  // At either end of the siblings, or for an unknown group, the chart stays as it is.
  if (!neighbour) return store;
  // The two trade places in the flat list, and whatever stands between them stays. If P and Q are
  // siblings in P, X, Q, moving P down gives Q, X, P. Children follow through their `parentId`,
  // which isn't touched.
  const swapped = new Map([
    [group, neighbour],
    [neighbour, group],
  ]);
  return { ...store, groups: store.groups.map((one) => swapped.get(one) ?? one) };
}

/** The departments next to this one. */
export function siblingsOf({ groups }: CadreStore, group: CadreGroup): { before?: CadreGroup; after?: CadreGroup } {
  const siblings = groups.filter(({ parentId }) => parentId === group.parentId);
  // `group` must be the object held in this store, since `indexOf` compares identity. At the edges
  // the index runs outside the array and gives undefined.
  const index = siblings.indexOf(group);
  return { before: siblings[index - 1], after: siblings[index + 1] };
}

/** Why the selection can't be deleted; empty when it can. */
export function cadreDeleteBlockReason(store: CadreStore, selection: CadreSelection): string {
  if (selection.kind === 'canvas') return '请先选择要删除的对象';
  if (selection.kind === 'role') {
    if (!groupOf(store, selection.nodeId)?.roles.includes(selection.role)) return '岗位已不存在，请重新选择';
    const isHeld = getCadreAssignments(store.assignments, selection.role).length > 0;
    return isHeld ? '该岗位已有学生任命，请先解除任命后再删除岗位。' : '';
  }
  const node = nodeOf(store, selection.kind === 'node' ? selection.id : selection.nodeId);
  if (!node) return '节点已不存在，请重新选择';
  if (selection.kind === 'annotation') return node.annotation ? '' : '此节点没有注释';
  return holdsSomething(store, node.id) ? '该节点含岗位或下设子部门，请先移出或删除其中的内容。' : '';
}

/** History and snapshots stay. */
export function deleteCadreSelection(store: CadreStore, selection: CadreSelection): CadreStore {
  const reason = cadreDeleteBlockReason(store, selection);
  if (reason) throw new Error(reason);
  if (selection.kind === 'node') return removeCadreNode(store, selection.id);
  if (selection.kind === 'annotation') return editCadreNode(store, 'annotation', selection.nodeId, '', '');
  // The canvas has been refused by the reason above; this check narrows the type to a role.
  if (selection.kind !== 'role') throw new Error('请先选择要删除的对象');
  const { role } = selection;
  // Nobody holds the role at this point, because the reason above refuses one with assignments.
  return checked({
    ...withRoles(store, ({ roles }) => roles.filter((name) => name !== role)),
    customRoles: store.customRoles.filter((name) => name !== role),
    assignments: withEntry(store.assignments, role),
    roleMeta: withEntry(store.roleMeta, role),
  });
}
