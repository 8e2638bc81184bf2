import type { CadreSelection } from '../../../model/cadre/cadre-store.ts';

/** Menus and dialogs give the focus back to where it was: to a place that somebody else may have taken by then. */
const AFTER_CLOSING_MS = 60;

/** Brings the focus to what has been moved, in the chart that lies on top. */
export function focusInChart(selection: CadreSelection): void {
  if (selection.kind === 'canvas') return;
  const part =
    selection.kind === 'role'
      ? `[data-cadre-role-name="${CSS.escape(selection.role)}"]`
      : `[data-cadre-node-id="${CSS.escape(selection.kind === 'node' ? selection.id : selection.nodeId)}"] > [role=button]`;
  setTimeout(() => [...document.querySelectorAll<SVGElement>(part)].at(-1)?.focus(), AFTER_CLOSING_MS);
}

/** For who was left without focus: a vacant position that opened a dialog is gone once somebody has it. */
export function catchFocusInChart(selection: CadreSelection): void {
  setTimeout(() => document.activeElement === document.body && focusInChart(selection));
}
