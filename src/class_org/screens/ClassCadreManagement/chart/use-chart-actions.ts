/*
 * Carries out what the menu and drag and drop ask of the chart. Moves are written to the store
 * directly through `change`, while the other actions open a dialog of the workspace with the node
 * or position filled in. Menu actions and drops are ignored while the workspace is busy or the
 * term is changing; exporting only needs the drawing to be there.
 */
import { toastError, toastSuccess } from '#core/toasts.tsx';
import type { CadreSelection } from '../../../model/cadre/cadre-store.ts';
import { cadreSelectionNodeId } from '../../../model/cadre/cadre-store.ts';
import {
  moveCadreGroup,
  moveCadreRoleToGroup,
  moveCadreRoleWithinGroup,
} from '../../../model/cadre/edit-cadre-store.ts';
import { useCadreWorkspace } from '../workspace.ts';
import type { CadreDropTarget } from './CadreChartDrawing.tsx';
import type { CadreNodeAction } from './ChartMenuItems.tsx';
import { exportCadreSvg } from './export-chart.ts';
import { focusInChart } from './focus-in-chart.ts';

/** What the chart asks for, by its menu or by a drop. */
export function useChartActions() {
  const workspace = useCadreWorkspace();
  const { currentClass, chart, desk, layout, drawing, isBusy, appointments, change, open, selectNode } = workspace;

  function moveBy(direction: 'up' | 'down', target: CadreSelection) {
    if (target.kind !== 'role') {
      const nodeId = cadreSelectionNodeId(target) ?? '';
      return change((store) => moveCadreGroup(store, nodeId, direction));
    }
    const { nodeId, role } = target;
    const roles = chart.store.groups.find(({ id }) => id === nodeId)?.roles ?? [];
    // Past either end the index finds nothing: moving the first position up reads `roles[-1]`,
    // which is undefined, and the result below is false.
    const neighbour = roles[roles.indexOf(role) + (direction === 'up' ? -1 : 1)];
    const side = direction === 'up' ? 'before' : 'after';
    // Moving by one is placing the position before its upper or after its lower neighbour, the
    // same operation as a drop within the department.
    return neighbour !== undefined && change((store) => moveCadreRoleWithinGroup(store, nodeId, role, neighbour, side));
  }

  return {
    act(action: CadreNodeAction, target: CadreSelection) {
      if (isBusy || appointments.isTermChanging) return;
      const nodeId = cadreSelectionNodeId(target);
      // The node is selected before the action runs, so the page already shows the one that a
      // dialog is about.
      selectNode(nodeId);
      if (action === 'move-up' || action === 'move-down') {
        // The focus follows the moved part only if the change went through.
        if (moveBy(action === 'move-up' ? 'up' : 'down', target)) focusInChart(target);
      } else if (action === 'delete') open('remove', { selection: target });
      else if (action === 'role') open('addRole', { groupId: nodeId ?? '' });
      else if (action === 'role-ownership') {
        open('ownership', { groupId: nodeId ?? '', role: target.kind === 'role' ? target.role : undefined });
      } else if (desk.flush()) open('node', { action, nodeId });
    },

    exportChart() {
      if (!drawing.current) return toastError('架构图尚未就绪');
      exportCadreSvg(drawing.current, layout, `${currentClass.name}-班干部架构.svg`);
      toastSuccess('组织架构已导出');
    },

    moveRole(nodeId: string, role: string, target: CadreDropTarget) {
      if (isBusy || appointments.isTermChanging) return;
      // A 'node' target is another department, a 'role' target a neighbour in the same one, as
      // `dropTargetAt` tells them apart.
      change((store) =>
        target.kind === 'node'
          ? moveCadreRoleToGroup(store, role, target.nodeId)
          : moveCadreRoleWithinGroup(store, nodeId, role, target.role, target.side),
      );
    },
  };
}
