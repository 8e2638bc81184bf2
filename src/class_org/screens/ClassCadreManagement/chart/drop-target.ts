/*
 * Translates a place on the page back into the chart, by the data attributes of the drawn
 * elements. `selectionAt` finds the part an element belongs to, and `dropTargetAt` builds on it to
 * tell where a dragged position may land, with null for nowhere.
 */
import type { CadreSelection, CadreStore } from '../../../model/cadre/cadre-store.ts';
import type { CadreDropTarget } from './CadreChartDrawing.tsx';

/** What an element of the page shows of the chart. */
export function selectionAt(element: Element | null): CadreSelection {
  const nodeId = element?.closest('[data-cadre-node-id]')?.getAttribute('data-cadre-node-id');
  if (!nodeId) return { kind: 'canvas' };
  const role = element?.closest('[data-cadre-role-name]')?.getAttribute('data-cadre-role-name');
  if (role) return { kind: 'role', nodeId, role };
  return element?.closest('[data-cadre-annotation-id]') ? { kind: 'annotation', nodeId } : { kind: 'node', id: nodeId };
}

/** Where a position would go from its department: beside another one there, or into another department. */
export function dropTargetAt(
  element: Element | null,
  x: number,
  dragged: { nodeId: string; role: string },
  { groups }: CadreStore,
): CadreDropTarget | null {
  const selection = selectionAt(element);
  if (selection.kind === 'canvas') return null;
  const nodeId = selection.kind === 'node' ? selection.id : selection.nodeId;
  // Only groups take positions: over the initial node the answer is null.
  if (nodeId !== dragged.nodeId) return groups.some(({ id }) => id === nodeId) ? { kind: 'node', nodeId } : null;
  if (selection.kind !== 'role' || selection.role === dragged.role) return null;
  const card = element?.closest('[data-cadre-role-name]')?.getBoundingClientRect();
  // The middle of the card decides: with left 100 and width 160, x = 179 gives 'before' and 180
  // gives 'after'.
  return { ...selection, side: card && x < card.left + card.width / 2 ? 'before' : 'after' };
}
