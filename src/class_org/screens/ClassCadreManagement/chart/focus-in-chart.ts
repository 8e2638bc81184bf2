import type { CadreSelection } from '../../../model/cadre/cadre-store.ts';

/** Menus and dialogs that close put the focus back where it was. This waits until they have done so. */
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

/** For when nothing has the focus: the button of a vacant position is gone once somebody holds it. */
export function catchFocusInChart(selection: CadreSelection): void {
  setTimeout(() => document.activeElement === document.body && focusInChart(selection));
}
