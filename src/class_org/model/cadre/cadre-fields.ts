/*
 * Reads and writes single texts of the cadre chart, each addressed by a CadreField: a node's label
 * or annotation, or one text of a role. A field that has the key role takes the role branch in all
 * three functions.
 */
import { type CadreRoleMeta, type CadreStore, getCadreRoleMeta, withEntry } from './cadre-store.ts';
import { editCadreNode } from './edit-cadre-store.ts';

/** A text of the chart that is typed into. */
export type CadreField =
  { nodeId: string; part: 'rename' | 'annotation' } | { role: string; part: keyof CadreRoleMeta };

export const fieldKey = (field: CadreField): string =>
  'role' in field ? `role:${field.role}:${field.part}` : `node:${field.nodeId}:${field.part}`;

export function readField(store: CadreStore, field: CadreField): string {
  if ('role' in field) return getCadreRoleMeta(store.roleMeta, field.role)[field.part];
  // initialNode may be missing, hence one?.id; a node that is not found reads as ''.
  const node = [store.initialNode, ...store.groups].find((one) => one?.id === field.nodeId);
  return (field.part === 'rename' ? node?.label : node?.annotation) ?? '';
}

export function writeField(store: CadreStore, field: CadreField, text: string): CadreStore {
  if (!('role' in field)) return editCadreNode(store, field.part, field.nodeId, text, '');
  // Starts from the role's present texts, so changing one part keeps the others.
  const meta = { ...getCadreRoleMeta(store.roleMeta, field.role), [field.part]: text };
  return { ...store, roleMeta: withEntry(store.roleMeta, field.role, meta) };
}
