import { lettersWide } from '#core/files/letters-wide.ts';
import type { DutyRosterContext, DutyRosterGrid } from '../../contract/duty-roster.ts';
import { dutyDayColumns, dutyNames, isInCell } from './duty-draft.ts';
import { dutyWeekdayLabel } from './duty-layout.ts';

/** A duty roster as it stands on paper: texts alone. */
export interface DutySheet {
  title: string;
  days: string[];
  rows: { task: string; cells: string[] }[];
  rules: string;
  remarks: string;
}

export const DEFAULT_CYCLE_DAYS = 5;

export function buildDutySheet(draft: DutyRosterGrid, context: DutyRosterContext): DutySheet {
  const { layout, assignments, name: title } = draft;
  const nameOf = dutyNames(context);
  const days = dutyDayColumns(draft, context.roster?.cycleDays ?? DEFAULT_CYCLE_DAYS);

  function cellText(task: string, weekday: number): string {
    const isHere = isInCell({ task, weekday });
    const students = assignments
      .filter(isHere)
      .map(({ studentId, note }) => nameOf(studentId) + (note ? `\n（${note}）` : ''));
    return [...students, layout.cellNotes.find(isHere)?.text].filter(Boolean).join('\n');
  }

  return {
    title,
    days: days.map(dutyWeekdayLabel),
    rows: layout.tasks.map((task) => ({ task, cells: days.map((weekday) => cellText(task, weekday)) })),
    rules: layout.rules,
    remarks: layout.remarks,
  };
}

/** How many lines a text takes in a column of `width` Latin letters; a Chinese character is two of them wide. */
export function countWrappedLines(text: string, width: number): number {
  return text.split(/\r\n|\r|\n/).reduce((lines, line) => lines + Math.max(1, Math.ceil(lettersWide(line) / width)), 0);
}
