import { type KeyboardEvent, useState } from 'react';

const STEPS: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/**
 * The room as one stop of the Tab key, in which the arrow keys lead to the next student in their direction. Whoever can be
 * pressed bears `data-student-cell`.
 */
export function useCellArrows(pressable: readonly { studentId: string }[]) {
  const [lastId, setLastId] = useState<string>();
  const tabStop = pressable.find(({ studentId }) => studentId === lastId) ?? pressable[0];
  return {
    tabStopId: tabStop?.studentId,
    room: {
      onFocus: ({ target }: { target: HTMLElement }) => {
        const { studentCell } = target.dataset;
        if (studentCell) setLastId(studentCell);
      },
      onKeyDown: (event: KeyboardEvent<HTMLElement>) => followArrow(event, '[data-student-cell]'),
    },
  };
}

/** From one of the room's cells to the next in the direction of the arrow key. */
export function followArrow(event: KeyboardEvent<HTMLElement>, cells: string): void {
  const step = STEPS[event.key];
  const from = event.target as HTMLElement;
  if (!step || !from.matches(cells)) return;
  event.preventDefault();
  nextCell([...event.currentTarget.querySelectorAll<HTMLElement>(cells)], from, step)?.focus();
}

function nextCell(cells: HTMLElement[], from: HTMLElement, [x, y]: [number, number]): HTMLElement | undefined {
  const here = centreOf(from);
  let nearest: HTMLElement | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const cell of cells) {
    const there = centreOf(cell);
    const ahead = (there.x - here.x) * x + (there.y - here.y) * y;
    const aside = Math.abs((there.x - here.x) * y) + Math.abs((there.y - here.y) * x);
    // Rather three seats on in the same row than the next one in another.
    const distance = ahead + 4 * aside;
    if (ahead > 1 && distance < least) [nearest, least] = [cell, distance];
  }
  return nearest;
}

function centreOf(cell: HTMLElement) {
  const { left, top, width, height } = cell.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
