/*
 * Makes a table one tab stop: of the buttons and links in it, one has tabIndex 0 and the others
 * -1. The control focused last is remembered as row, column and index within its cell, not as an
 * element, so the stop can be found again when the cells are drawn anew. A key press only moves
 * the focus; the focus handler then records the new place. The caller has to put the ref and both
 * handlers on the same table.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';

interface Place {
  row: number;
  column: number;
  index: number;
}

const controlsIn = (element: ParentNode | undefined) => [
  ...(element?.querySelectorAll<HTMLElement>('button, a[href]') ?? []),
];

function placeOf(control: Element): Place | null {
  const cell = control.closest<HTMLTableCellElement>('td, th');
  const row = cell?.parentElement as HTMLTableRowElement | null | undefined;
  return cell && row
    ? { row: row.rowIndex, column: cell.cellIndex, index: controlsIn(cell).indexOf(control as HTMLElement) }
    : null;
}

/** A table whose controls are one stop for the tab key; arrow keys lead from one to the next. */
export function useGridKeys() {
  const table = useRef<HTMLTableElement>(null);
  const last = useRef<Place>({ row: 0, column: 0, index: 0 });

  function controlsAt({ row, column }: Pick<Place, 'row' | 'column'>): HTMLElement[] {
    return controlsIn(table.current?.rows[row]?.cells[column]);
  }

  // At each drawing: what a cell holds may have changed.
  useLayoutEffect(() => {
    const all = controlsIn(table.current ?? undefined);
    const here = controlsAt(last.current);
    // A cell may hold fewer controls than before: index 2 in a cell left with one becomes 0. A
    // cell that is empty or gone yields undefined, and the first control of the table takes over.
    const stop = here[Math.min(last.current.index, here.length - 1)] ?? all[0];
    for (const control of all) control.tabIndex = control === stop ? 0 : -1;
  });

  function onFocus({ target }: { target: Element }) {
    const place = placeOf(target);
    if (!place) return;
    for (const control of controlsIn(table.current ?? undefined)) control.tabIndex = control === target ? 0 : -1;
    last.current = place;
  }

  function onKeyDown(event: KeyboardEvent<HTMLTableElement>) {
    const place = placeOf(event.target as Element);
    const rows = table.current?.rows;
    const cells = place && rows?.[place.row]?.cells;
    if (!place || !rows || !cells) return;
    const inRow = [...cells].flatMap((cell) => controlsIn(cell));
    const at = inRow.indexOf(event.target as HTMLElement);

    // Stays in the column and passes over rows that have no control there, until the table ends.
    function upOrDown(step: 1 | -1): HTMLElement | undefined {
      if (!place || !rows) return;
      for (let row = place.row + step; row >= 0 && row < rows.length; row += step) {
        const controls = controlsAt({ row, column: place.column });
        if (controls.length > 0) return controls[Math.min(place.index, controls.length - 1)];
      }
    }

    const targets: Record<string, () => HTMLElement | undefined> = {
      ArrowLeft: () => inRow[at - 1],
      ArrowRight: () => inRow[at + 1],
      Home: () => inRow[0],
      End: () => inRow.at(-1),
      ArrowUp: () => upOrDown(-1),
      ArrowDown: () => upOrDown(1),
    };
    const target = targets[event.key];
    if (!target) return;
    // Runs before it is known whether there is a target, so at the edge of the table the key
    // doesn't scroll the page either.
    event.preventDefault();
    target()?.focus();
  }

  return { ref: table, onFocus, onKeyDown };
}
