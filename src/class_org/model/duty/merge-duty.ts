/*
 * Merges two versions of a duty roster that started from the same one, and compares rosters
 * regardless of order. A grid is first taken apart by `partsOf` into texts, rows and cells keyed
 * by weekday and task, so that two people who edit different cells don't collide. The merge runs
 * on these parts, and `gridOf` puts them together again.
 */
import { isSameValue, mergeChanges } from '#core/merge-changes.ts';
import type { DutyAssignment, DutyLayout, DutyRosterGrid } from '../../contract/duty-roster.ts';
import { dutyInOneLine } from './duty-draft.ts';
import { dutyWeekdayLabel } from './duty-layout.ts';

type Grid = Pick<DutyRosterGrid, 'layout' | 'assignments'> & { name?: string };

interface Cell {
  task: string;
  weekday: number;
  students: Pick<DutyAssignment, 'studentId' | 'note'>[];
  text: string;
}

/** A roster by what a teacher changes at once: each cell, each row, each text. */
interface Parts extends Pick<DutyLayout, 'tasks' | 'rules' | 'remarks'> {
  name: string;
  cells: Record<string, Cell>;
}

function partsOf({ name = '', layout: { cellNotes, ...texts }, assignments }: Grid): Parts {
  const cells = new Map<string, Cell>();
  function cellOf({ task, weekday }: Pick<Cell, 'task' | 'weekday'>) {
    const key = `${weekday} ${task}`;
    const cell = cells.get(key) ?? { task, weekday, students: [], text: '' };
    cells.set(key, cell);
    return cell;
  }
  // An empty note and null become the same, so that the two don't count as a change.
  for (const duty of assignments) cellOf(duty).students.push({ studentId: duty.studentId, note: duty.note || null });
  // A blank text makes no cell. A cell without students and text therefore has no key, just as if
  // it had never been filled.
  for (const note of cellNotes) if (note.text.trim()) cellOf(note).text = note.text;
  return { ...texts, name, cells: Object.fromEntries(cells) };
}

function gridOf({ name, cells, ...texts }: Parts): DutyRosterGrid {
  const all = Object.values(cells);
  // Remaining rows keep their order. A row that was removed but still has a filled cell is added
  // at the end, or the cell would belong to no row of the layout.
  const tasks = [...new Set([...texts.tasks, ...all.map(({ task }) => task)])];
  const cellNotes = all.flatMap(({ task, weekday, text }) => (text ? [{ task, weekday, text }] : []));
  const assignments = all.flatMap(({ task, weekday, students }) =>
    students.map(({ studentId, note }) => ({ studentId, weekday, task, note })),
  );
  return { name, layout: { ...texts, tasks, cellNotes } as DutyLayout, assignments };
}

/** Whether the same stands in both, however it is ordered. Titles don't count: snapshots have none. */
export const isSameDuty = (a: Grid, b: Grid) => isSameValue(partsOf({ ...a, name: '' }), partsOf({ ...b, name: '' }));

const TEXTS = { name: '标题', rules: '值日规章制度', remarks: '备注' } as const;

/**
 * What was changed here since `before`, merged with what a colleague has saved meanwhile. `overlaps` names what both
 * have changed: there the change made here wins.
 */
export function mergeDuty(before: DutyRosterGrid, mine: DutyRosterGrid, theirs: DutyRosterGrid) {
  const [was, here, there] = [partsOf(before), partsOf(mine), partsOf(theirs)];
  // Contested means that all three differ: wang, then chen here and li there. The same change on
  // both sides is no conflict.
  const isContested = <Value>(a: Value, b: Value, c: Value) =>
    !isSameValue(a, b) && !isSameValue(a, c) && !isSameValue(b, c);
  // The keys of all three are needed, since a cell may be missing in any of them; a missing one is
  // compared as undefined.
  const cells = Object.entries({ ...there.cells, ...was.cells, ...here.cells })
    .filter(([key]) => isContested(was.cells[key], here.cells[key], there.cells[key]))
    .map(([, { task, weekday }]) => `${dutyWeekdayLabel(weekday)}${dutyInOneLine(task, '、')}`);
  const texts = (Object.keys(TEXTS) as (keyof typeof TEXTS)[])
    .filter((text) => isContested(was[text], here[text], there[text]))
    .map((text) => TEXTS[text]);
  const merged = mergeChanges<Parts>(was, here, there);
  // If the merge adds nothing to what the colleague saved, that very object is returned, not a
  // rebuilt copy in another order.
  return { grid: isSameValue(merged, there) ? theirs : gridOf(merged), overlaps: [...cells, ...texts] };
}
